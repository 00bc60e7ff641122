/*
 * Checks which questions count as ones of law.
 */
import { expect, it } from 'vitest'
import { asksOfLaw } from './of-law.ts'

// 加班费怎么做账 names a matter of law and asks, yet 做账 makes it one for the books.
it.each([
  ['如何注册商标', true],
  ['企业所得税税率是多少', true],
  ['个人所得税起征点', true],
  ['年会的餐费能不能抵扣进项税', true],
  ['员工迟到可以罚款吗', true],
  ['上个月罚款支出多少', false],
  ['本月加班费多少', false],
  ['员工加班情况怎么样', false],
  ['支付赔偿款 500 元', false],
  ['怎么新增科目', false],
  ['加班费怎么做账', false],
  ['合同什么时候到期', false],
  ['你好', false],
])('“%s” asks what the law says: %s', (question, isSo) => expect(asksOfLaw(question)).toBe(isSo))
