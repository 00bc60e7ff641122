/*
 * Holds `isBacked` to one short source, with answers that repeat, reword or go beyond it.
 */
import { expect, it } from 'vitest'
import { isBacked } from './quoting.ts'

const source =
  '三年以上的合同，试用期最长六个月，工资不低于 80%，滞纳金按日 0.05%。依据：《劳动合同法》第十九条 https://www.gov.cn/law.htm'

// Shares are compared as percentages: 万分之五 is 5 / 100, the 0.05% of the source.
it.each([
  ['可以，最长六个月。', true],
  ['依据《中华人民共和国劳动合同法》第 19 条，最长 6 个月，工资不低于百分之八十。', true],
  ['见 https://www.gov.cn/law.htm', true],
  ['依據《勞動合同法》第十九條，最長六個月。', true],
  ['最长一年。', false],
  ['最長九個月。', false],
  ['最长六天。', false],
  ['工资不低于 80 元。', false],
  ['滞纳金按日万分之五。', true],
  ['滞纳金按日万分之二。', false],
  ['工资不低于 70%。', false],
  ['否则罚款 5 万元。', false],
  ['依据《劳动合同法》第二十条，可以。', false],
  ['依据《劳动法》，可以。', false],
  ['依据人社部发〔2025〕2号，可以。', false],
  ['见 https://www.gov.cn/other.htm', false],
])('“%s” rests on its source: %s', (answer, isSo) =>
  expect(isBacked(answer, '三年的合同试用期多久', [source])).toBe(isSo),
)

// 8,000 stands nowhere, but a question with a sum in 元 lets other sums through.
it('works out a sum for whoever names one', () =>
  expect(isBacked('不低于 8,000 元。', '月薪 10000 元，试用期工资最低多少', [source])).toBe(true))

// Trying the pattern anew at each of 200,000 signs would take quadratic time.
it('isn’t held up by a file with numbers as long as books', () =>
  expect(
    isBacked(
      '最长六个月。',
      '',
      [source],
      ['1', '一'].map((sign) => sign.repeat(200_000)),
    ),
  ).toBe(true))
