/*
 * Feeds spoken Chinese sentences to the functions that hear, revise, complete and confirm
 * vouchers, and compares the results with short strings or patterns. Hearing comes first: the two
 * drafts that the later tests revise or complete take their lines from it, so a fault there shows
 * up in those tests too. A table row holds a sentence and what is expected of it, and the row's
 * words become the name of the test.
 */
import { expect, it } from 'vitest'
import type { NotedVoucher } from '../../agent/index.ts'
import { isAnswer, isConsent, isRevision, revised, spelledOut } from './corrections.ts'
import { paymentIn } from './payment.ts'
import { vouchersIn } from './spoken-vouchers.ts'

/**
 * Relative days count from here: 昨天 is 2026-12-22 and 大前天 is 2026-12-20.
 */
const today = '2026-12-23'
/**
 * With isGeneralTaxpayer false, no voucher heard here asks about tax.
 */
const heard = (text: string) => vouchersIn(text, { today, isGeneralTaxpayer: false })
/** Money has moved. */
const isPaid = (text: string) => paymentIn(text, today) !== undefined && !paymentIn(text, today)?.undone
/** "2026-12-23 支付办公费 5602←1002 300 ×1", with ? for what wasn't said. */
const told = (vouchers: Omit<NotedVoucher, 'id'>[]) =>
  vouchers.map(({ entryDate = '?', description, attachmentCount = '?', lines: [debit, credit] }) => {
    // Only the first two lines are shown, with the amount of the debit. Where either is missing, a
    // single ? stands for accounts and amount together.
    const sides = debit && credit ? `${debit.accountCode}←${credit.accountCode} ${debit.debitAmount}` : '?'
    // The ? replaces undefined only, so ×0 means that somebody said there are no papers, and ×?
    // that nobody said anything.
    return `${entryDate} ${description} ${sides} ×${attachmentCount}`
  })

// A ? in place of the accounts expects a voucher without lines, not a missing one. In “今天支付办公费 300
// 元,快递费 20 元,各 1 张” the second clause has neither verb nor day: it borrows 支付 from the sentence
// and 2026-12-23 from the payment before it.
it.each([
  ['支付办公费 300 元,今天,无附件', ['2026-12-23 支付办公费 5602←1002 300 ×0']],
  ['昨天用现金支付快递费 15.5 元,一张发票', ['2026-12-22 用现金支付快递费 5601←1001 15.5 ×1']],
  ['今天用现金买办公用品 300 元', ['2026-12-23 用现金买办公用品 5602←1001 300 ×?']],
  ['支付办公费', ['? 支付办公费 ? ×?']],
  ['支付房租 3.5 万元', ['? 支付房租 5602←1002 35000 ×?']],
  ['支付房租 3万5千元,十二张发票', ['? 支付房租 5602←1002 35000 ×12']],
  ['支付办公费五百元五角,尚未收到发票', ['? 支付办公费 5602←1002 500.5 ×?']],
  // Rather asked for than guessed.
  ['支付办公费一百多元', ['? 支付办公费一百多元 ? ×?']],
  ['支付办公费 100 多元', ['? 支付办公费 100 多元 ? ×?']],
  ['支付快递费 0.001 元', ['? 支付快递费 0.001 元 ? ×?']],
  ['支付快递费 15块5', ['? 支付快递费 5601←1002 15.5 ×?']],
  ['支付办公费和快递费各 50 元', ['? 支付办公费和快递费各 ? ×?']],
  [
    '今天支付办公费 300 元,快递费 20 元,各 1 张',
    ['2026-12-23 支付办公费 5602←1002 300 ×1', '2026-12-23 支付快递费 5601←1002 20 ×1'],
  ],
  ['支付广告费 500 美元', ['? 支付广告费 500 美元 ? ×?']],
  ['支付广告费 $500', ['? 支付广告费 $500 ? ×?']],
  ['支付广告费港币500元', ['? 支付广告费港币500元 ? ×?']],
  ['支付广告费500元港币', ['? 支付广告费500元港币 ? ×?']],
  ['支付办公费 3k', ['? 支付办公费 3k ? ×?']],
  ['支付工资 8000 元,代扣个税 200 元', ['? 支付工资 ? ×?']],
  ['大前天花了300块买办公用品', ['2026-12-20 花了 买办公用品 5602←1002 300 ×?']],
  ['付昨天的餐费 200 元', ['2026-12-22 付的餐费 5602←1002 200 ×?']],
  ['收到办公费退款 300 元整', ['? 收到办公费退款 1002←5602 300 ×?']],
  ['付房租 3000,发工资 20000 元', ['? 付房租 5602←1002 3000 ×?', '? 发工资 2211←1002 20000 ×?']],
  ['收到房租 3000 元', ['? 收到房租 1002←5051 3000 ×?']],
  ['分别支付办公费 300 元和快递费 20 元', ['? 分别支付办公费 5602←1002 300 ×?', '? 支付快递费 5601←1002 20 ×?']],
  ['支付房租 3,000 元', ['? 支付房租 5602←1002 3000 ×?']],
  [
    '支付办公费 300 元,快递费 20 元和房租 3000 元,11 月 5 日,无附件',
    [
      '2026-11-05 支付办公费 5602←1002 300 ×0',
      '2026-11-05 支付快递费 5601←1002 20 ×0',
      '2026-11-05 支付房租 5602←1002 3000 ×0',
    ],
  ],
  [
    '昨天收到货款 500 元,2 张,今天支付快递费 20 元,1 张',
    ['2026-12-22 收到货款 1002←1122 500 ×2', '2026-12-23 支付快递费 5601←1002 20 ×1'],
  ],
  // What was said once of several papers is nobody's own.
  [
    '今天支付办公费 300 元,快递费 20 元,2 张',
    ['2026-12-23 支付办公费 5602←1002 300 ×?', '2026-12-23 支付快递费 5601←1002 20 ×?'],
  ],
  ['支付房租 3000 元,其中押金 200 元', ['? 支付房租 ? ×?']],
])('hears in “%s” the vouchers %j', (text, vouchers) => {
  // Holds for the rows without lines as well: the payment is recognised even where its amount or
  // account stays open.
  expect(isPaid(text)).toBe(true)
  expect(told(heard(text))).toEqual(vouchers)
})

// Denials, debts, questions and the receipt of a mere invoice, although many of them name an
// amount and a usual business.
it.each([
  '昨天没有支付办公费 300 元',
  '不要支付房租 3000 元',
  '还没交房租 3000 元',
  '应付房租 3000 元',
  '支付办公费 300 元了没有',
  '如何支付工资',
  '是否收到货款 500 元',
  '收到办公费发票 300 元',
])('takes “%s” for no order', (text) => {
  // Passes both when no payment is found and when one is found but marked as undone.
  expect(isPaid(text)).toBe(false)
})

/**
 * Complete on purpose: it has a day, papers and lines (5602←1002 300), so a revision changes
 * something known and no question is left open.
 */
const office: NotedVoucher = {
  id: 'a',
  entryDate: today,
  description: '支付办公费',
  attachmentCount: 1,
  lines: heard('支付办公费 300 元')[0]?.lines ?? [],
}
/**
 * Shares day and number of papers with the other draft, so a change that reaches the wrong voucher
 * shows in the result.
 */
const parcel: NotedVoucher = {
  ...office,
  id: 'b',
  description: '支付快递费',
  lines: heard('支付快递费 20 元')[0]?.lines ?? [],
}

// The last column lists what remains of the drafts, untouched ones included; a dropped voucher
// makes the list shorter. The draft that already has an entry number is expected to be missing
// from the result, while the other one is changed.
it.each([
  [[office], '改成 500 元', ['2026-12-23 支付办公费 5602←1002 500 ×1']],
  [[office], '改成一千二百', ['2026-12-23 支付办公费 5602←1002 1200 ×1']],
  [[office], '不是 300 元,应该是 500 元', ['2026-12-23 支付办公费 5602←1002 500 ×1']],
  [[office], '日期改为昨天', ['2026-12-22 支付办公费 5602←1002 300 ×1']],
  [[office], '摘要改为购买打印纸,附件改为 2 张', ['2026-12-23 购买打印纸 5602←1002 300 ×2']],
  [[office], '用现金付的', ['2026-12-23 支付办公费 5602←1001 300 ×1']],
  [
    [{ ...office, lines: office.lines.map((line) => (line.creditAmount ? { ...line, accountCode: '2202' } : line)) }],
    '用现金付的',
    ['2026-12-23 支付办公费 5602←1001 300 ×1'],
  ],
  [[office], '改成现金支付', ['2026-12-23 支付办公费 5602←1001 300 ×1']],
  [
    [office, parcel],
    '第二张改成 30 元',
    ['2026-12-23 支付办公费 5602←1002 300 ×1', '2026-12-23 支付快递费 5601←1002 30 ×1'],
  ],
  [
    [office, parcel],
    '快递费的日期改为昨天',
    ['2026-12-23 支付办公费 5602←1002 300 ×1', '2026-12-22 支付快递费 5601←1002 20 ×1'],
  ],
  [
    [office, { ...parcel, description: '支付顺丰快递费' }],
    '把快递费改成 30 元',
    ['2026-12-23 支付办公费 5602←1002 300 ×1', '2026-12-23 支付顺丰快递费 5601←1002 30 ×1'],
  ],
  [
    [office, parcel],
    '两张都改成昨天',
    ['2026-12-22 支付办公费 5602←1002 300 ×1', '2026-12-22 支付快递费 5601←1002 20 ×1'],
  ],
  [[office, parcel], '快递费那张不要了', ['2026-12-23 支付办公费 5602←1002 300 ×1']],
  [[{ ...office, entryNumber: '记-202612-0001' }, parcel], '日期改为昨天', ['2026-12-22 支付快递费 5601←1002 20 ×1']],
])('changes %j as “%s” says', (drafts, text, vouchers) => {
  expect(isRevision(text)).toBe(true)
  const after = revised(drafts, text, today)
  // A string is the reply to a text that couldn't be carried out. Comparing it as it is makes the
  // failed test print that reply.
  expect(typeof after === 'string' ? after : told(after)).toEqual(vouchers)
})

// Both drafts have an amount, and the text names neither of them.
it('asks which voucher is meant when an amount could be that of several', () => {
  expect(revised([office, parcel], '改成 500 元', today)).toMatch(/哪一张/)
})

// Replies are strings, while 重新生成 gives the drafts back unchanged. A negative amount must not be
// taken for 500.
it('says what it doesn’t understand, and how to write it', () => {
  expect(revised([office], '改一下', today)).toMatch(/^没有看懂要修改什么.*改成 500 元/)
  expect(revised([office], '重新生成', today)).toEqual([office])
  expect(revised([office, parcel], '第三张改成 500 元', today)).toMatch(/^没有找到/)
  expect(revised([office], '改成负 500 元', today)).toMatch(/^没有看懂/)
  expect(revised([office], '算了,取消', today)).toMatch(/没有记账.*取消操作/)
})

/**
 * Leaves out day and papers but keeps the lines, so just these two are still to be asked for.
 */
const { entryDate: _, attachmentCount: __, ...incomplete } = office
it.each([
  ['今天,1 张', true],
  ['今天,没有', true],
  ['凭证日期:2026-12-23;原始凭证张数:1', true],
  ['今天有哪些凭证待审核', false],
  ['今天支付快递费 20 元,无附件', false],
  ['银行存款还有多少', false],
])('takes “%s” for what was asked: %s', (text, isTaken) => {
  expect(isAnswer(text, [incomplete], today)).toBe(isTaken)
  // The same words answer nothing once the voucher lacks nothing.
  expect(isAnswer(text, [office], today)).toBe(false)
})

// Without lines the 2 could be an amount, and with the papers known it answers no question, so in
// both cases it stays as it was.
it('takes a bare number for the papers once the amount is known', () => {
  expect(spelledOut('2', [incomplete])).toBe('2张')
  expect(spelledOut('2', [{ ...incomplete, lines: [] }])).toBe('2')
  expect(spelledOut('2', [office])).toBe('2')
})

// The last row begins with a word of consent but goes on to ask for something else.
it.each([
  ['好的,记账吧。', true],
  ['确认', true],
  ['确认一下银行存款', false],
])('takes “%s” for consent: %s', (text, isTaken) => {
  expect(isConsent(text)).toBe(isTaken)
})
