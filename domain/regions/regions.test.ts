/*
 * Checks the lookups by region code and by credit code against the real catalogue.
 */
import { expect, test } from 'vitest'
import { regionLabel, regionOfUscc } from './index.ts'

test.each([
  ['CN', '全国'],
  ['CN-BJ', '北京市'],
  ['CN-HLJ', '黑龙江省'],
  ['CN-ZJ-HZ', '浙江省杭州市'],
  ['CN-GD-SZ', '广东省深圳市'],
  ['CN-XX', 'CN-XX'],
  ['', ''],
])('the region %j reads “%s”', (code, label) => expect(regionLabel(code)).toBe(label))

// The third to eighth characters decide: 330106 begins with 3301, a city, but 330206 only with 33.
// 99 belongs to no row.
test.each([
  ['91330106MA2B0XXX0X', 'CN-ZJ-HZ', 'city'],
  ['91330206MA2B0XXX0X', 'CN-ZJ', 'province'],
  ['91310230MA2B0XXX0X', 'CN-SH', 'province'],
  ['91310115MA2B0XXX0X', 'CN-SH', 'city'],
  ['91990115MA2B0XXX0X', undefined, undefined],
  ['', undefined, undefined],
])('the credit code %j lies in %s (%s)', (uscc, code, level) => {
  const region = regionOfUscc(uscc)
  // Shanghai's two rows share a code, so only the level tells them apart.
  expect([region?.code, region?.level]).toEqual([code, level])
})
