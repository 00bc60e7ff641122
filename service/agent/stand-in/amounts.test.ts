/*
 * Feeds answers to `withDoubts` together with the texts a model could have read, and compares the
 * amounts that the answer ends up naming as unread. Sources that write the same sum in another way
 * count as having it.
 */
import { expect, it } from 'vitest'
import { withDoubts } from './amounts.ts'

/**
 * An earlier answer that already ends in doubts. Given as a source, it vouches for 300 but not for
 * 17, since figures behind the mark are struck from those before it.
 */
const earlier = '合计 ¥300.00，税额 ¥17.00。\n\n请核对：¥17.00 未出现在账簿数据、附件或您的提问中。'

it.each([
  { answer: '余额 ¥1,234.50', sources: ['{"balance":"1234.50"}'], named: [] },
  { answer: '共 1234.5 元', sources: ['余额是 1,234.50 吗'], named: [] },
  { answer: '借方 -1,234.50', sources: ['1234.50'], named: [] },
  { answer: '借：¥35,000.00', sources: ['房租 3.5 万元'], named: [] },
  { answer: '借：¥35,000.00，贷：¥500.00', sources: ['房租 3万5千元，改成五百'], named: [] },
  { answer: '借：¥300.00 5602.03 办公费，2221.01.02 进项税额', sources: ['300'], named: [] },
  { answer: '余额 5602.03 元，¥1002.01 已付', sources: [], named: ['¥5,602.03', '¥1,002.01'] },
  { answer: '共 3万5千元，五百元', sources: ['35000'], named: ['¥500.00'] },
  { answer: '2026 年 12 月有 15 张凭证，占 3.25%', sources: [], named: [] },
  { answer: '支出 ¥88.00，其中税 8 元', sources: ['88'], named: ['¥8.00'] },
  { answer: '已准备好', plans: ['借：¥99,999.00 1122'], sources: ['付款'], named: ['¥99,999.00'] },
  { answer: '收入 12.3万元，1２３４元', sources: ['收入 123000'], named: ['¥1,234.00'] },
  { answer: '约 5 亿元，即 55 美元或 HK$66', sources: ['5'], named: ['¥500,000,000.00', '55 美元', 'HK$66'] },
  {
    answer: '金额 ¥2,026.00、¥12.00、¥3.00',
    sources: ['今天2026年12月3日，3 张，2026-12-23'],
    named: ['¥2,026.00', '¥12.00', '¥3.00'],
  },
  { answer: '共 ¥300,其中 ¥200', sources: ['"2026-12-23 300.00"', '日用品 200'], named: [] },
  { answer: '合计 ¥300.00，税额 ¥17.00', sources: [earlier], named: ['¥17.00'] },
])('ends “$answer” with what stands nowhere: $named', ({ answer, plans = [], sources, named }) => {
  const told = withDoubts(answer, plans, sources, false)
  // Without doubts there is no such mark, so `lastLine` is undefined and the names come out as an
  // empty list. The mark is the one used without pictures, hence the `false` above.
  const [, lastLine] = told.split('\n\n请核对：')
  expect(lastLine?.split(' 未出现')[0]?.split('、') ?? []).toEqual(named)
  expect(told.startsWith(answer)).toBe(true)
})
