/*
 * Checks which amounts `withDoubts` names after an answer, given the texts that were read; the
 * answer itself must stay unchanged in front.
 */
import { expect, it } from 'vitest'
import { withDoubts } from './amounts.ts'

/**
 * An earlier answer vouches for ¥300.00 but not for ¥17.00, which it doubted itself; otherwise
 * repeating a doubtful figure would make it known.
 */
const earlier = '合计 ¥300.00，税额 ¥17.00。\n\n请核对：¥17.00 未出现在账簿数据、附件或您的提问中。'

it.each([
  { answer: '余额 ¥1,234.50', sources: ['{"balance":"1234.50"}'], named: [] },
  { answer: '共 1234.5 元', sources: ['余额是 1,234.50 吗'], named: [] },
  { answer: '借方 -1,234.50', sources: ['1234.50'], named: [] },
  { answer: '借：¥35,000.00', sources: ['房租 3.5 万元'], named: [] },
  { answer: '2026 年 12 月有 15 张凭证，占 3.25%', sources: [], named: [] },
  { answer: '支出 ¥88.00，其中税 8 元', sources: ['88'], named: ['¥8.00'] },
  { answer: '已准备好', plans: ['借：¥99,999.00 1122'], sources: ['付款'], named: ['¥99,999.00'] },
  { answer: '合计 ¥300.00，税额 ¥17.00', sources: [earlier], named: ['¥17.00'] },
])('ends “$answer” with what stands nowhere: $named', ({ answer, plans = [], sources, named }) => {
  const told = withDoubts(answer, plans, sources, false)
  // Without a doubt there is no second part, and the empty default yields no amounts.
  const [, lastLine = ''] = told.split('\n\n请核对：')
  expect(lastLine.match(/¥[\d,.]+/g) ?? []).toEqual(named)
  expect(told.startsWith(answer)).toBe(true)
})
