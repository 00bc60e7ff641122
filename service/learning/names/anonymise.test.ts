/*
 * Compares the whole text left by `anonymise`, with 张三 as the one known name, so wording that must
 * stay is checked too.
 */
import { expect, it } from 'vitest'
import { anonymise } from './anonymise.ts'

it.each([
  ['支付张三 3月房租 12,000.00元', '支付…月房租 …元'],
  ['收到上海恒通贸易有限公司货款', '…货款'],
  ['Paid Acme Trading Ltd. for INV-2026/07', '… for …'],
  ['退押金三千五百元，联系 li@example.com', '退押金…元，联系 …'],
  ['支付３月份、第四季度及十二月的５笔运费，共叁仟元', '支付…月份、第…季度及…月的…笔运费，共…元'],
  ['张 三报销百分之五十的话费', '…报销百分之…的话费'],
  ['支付展会布置费给上海恒通贸易有限公司', '支付展会布置费给…'],
  ['计提折旧', '计提折旧'],
])('hides who and how much in %s', (description, left) => {
  expect(anonymise(description, ['张三'])).toBe(left)
})

// At most 80 characters before 公司 are hidden, hence the remaining 甲.
it('gets through a text without any gap', () => expect(anonymise(`${'甲'.repeat(300_000)}公司`, [])).toMatch(/^甲+…$/))
