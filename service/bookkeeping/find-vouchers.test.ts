/*
 * Checks how vouchers are found, first the reading of number fragments alone, then the whole
 * search through the API of an opened house. The steps of the second test build on each other:
 * what is written stays in the books and can turn up in later searches, so their order matters.
 */
import { expect, it } from 'vitest'
import { openHouse, voucherOf } from '../testing/house.ts'
import { beginningsWith } from './find-vouchers.ts'

// “174” may be a whole serial or one without its zeros, hence two beginnings; padding “0174”
// changes nothing, so it gives one. “2026” is part of the month's own beginning and means all its
// numbers, while “11-” doesn't end that beginning.
it.each([
  ['记-202612-0174', ['记-202612-0174']],
  ['202612-01', ['记-202612-01', '记-202612-0001']],
  ['174', ['记-202612-174', '记-202612-0174']],
  ['12-0174', ['记-202612-0174']],
  ['0174', ['记-202612-0174']],
  ['2026', ['记-202612-']],
  ['11-0174', []],
  ['办公', []],
])('of the numbers of December those meant by “%s” begin with %j', (text, beginnings) =>
  expect(beginningsWith(text, '2026-12')).toEqual(beginnings),
)

it('finds vouchers by any part of their summary or number, also after it was changed', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  // Gives back the body of the answer even when the voucher is refused, which the check of the
  // empty summary needs.
  const write = async (description: string, date: string) => {
    const voucher = await voucherOf(
      house,
      owner,
      [
        ['1122', '1.00', ''],
        ['5001', '', '1.00'],
      ],
      date,
    )
    return (await house.request('POST /api/journal-entries', owner, { ...voucher, description })).body
  }
  const rent = await write('支付仓库房租 Q4', '2026-10-08')
  await write('支付快递费', '2026-12-08')
  const find = async (search: string, more = '') => {
    const at = `GET /api/journal-entries?search=${encodeURIComponent(search)}${more}`
    return (await house.request(at, owner)).body.entries.map(({ description }: { description: string }) => description)
  }
  expect(await find('房租')).toEqual(['支付仓库房租 Q4'])
  expect(await find('q4')).toEqual(['支付仓库房租 Q4'])
  expect(await find('支付')).toEqual(['支付快递费', '支付仓库房租 Q4'])
  expect(await find('付', '&end_date=2026-11-30')).toEqual(['支付仓库房租 Q4'])
  // Serials start again in each month: with its month the number means one voucher, without it
  // both.
  expect(await find('10-0001')).toEqual(['支付仓库房租 Q4'])
  expect(await find('0001')).toEqual(['支付快递费', '支付仓库房租 Q4'])
  await write('Ａ公司 CAFÉ', '2026-09-08')
  for (const text of ['Ａ公司', 'CAFÉ', 'É', 'caf']) expect(await find(text)).toEqual(['Ａ公司 CAFÉ'])
  // Both letters occur in the books, but nowhere side by side.
  expect(await find('房费')).toEqual([])
  // An emoji that was cut in two on its way, and a zero byte.
  expect((await write('打车 \ud83d 报\0销', '2026-12-08')).description).toBe('打车 � 报销')
  // The zero byte is dropped from the search as it was from the summary.
  expect(await find('打\0车')).toEqual(['打车 � 报销'])
  // Characters that nobody can see don't make a summary.
  expect(await write('\u200b\u2060', '2026-12-08')).toMatchObject({ message: '请填写凭证摘要' })
  const changed = { date: '2026-11-01', description: '改为办公用品', lines: [], updated_at: rent.updated_at }
  const { lines } = await voucherOf(house, owner, [
    ['1122', '1.00', ''],
    ['5001', '', '1.00'],
  ])
  await house.request(`PUT /api/journal-entries/${rent.id}`, owner, { ...changed, lines })
  // The old words must stop finding the voucher, not only the new ones start to.
  expect([await find('办公'), await find('房租')]).toEqual([['改为办公用品'], []])
})
