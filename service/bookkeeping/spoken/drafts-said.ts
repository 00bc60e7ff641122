import type { SpokenPayment } from '#domain/agent/conversations/records.ts'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { businessesIn } from '#domain/bookkeeping/spoken/tokens.ts'
import type { Day } from '#domain/dates.ts'
import { currencies, isQuery, type Said } from '../../agent/index.ts'
import { type Line, meansIn, paidBy } from './booking.ts'
import {
  dropped,
  isAnswer,
  isAside,
  isConsent,
  isCorrection,
  isRevision,
  isToldAgain,
  revised,
  type SpokenVoucher,
  spelledOut,
  withAmount,
} from './corrections.ts'
import { amountsIn, withoutAmounts } from './figures.ts'
import { paymentIn } from './payment.ts'
import { saleIn, vouchersIn } from './spoken-vouchers.ts'

export interface Drafts<Its extends object = object> {
  draftSessionId?: string
  /** Another payment, told before this one was complete. */
  interruptedBy?: string
  vouchers: (Omit<SpokenVoucher, 'lines'> & { lines: Its[] })[]
}
type SpokenDrafts = Drafts<Line>
/** As a conversation knows them. */
type KnownDrafts = SpokenDrafts & { lacking?: string[]; hasPlan?: boolean }

const unknownPayment =
  '没有看懂这是哪一类收支，所以没有准备凭证。请写明已经发生的收付和用途，例如“支付办公费 300 元”，或在“新建凭证”页面填写。'

const notPaid = (word: string): string =>
  `“${word}”说明这笔款没有收付，或已经记过，所以没有准备凭证。实际收付以后请再告诉我，例如“今天支付房租 3000 元”。`

/** A total alone doesn't tell how much of it is tax. */
const unknownTax =
  '销售收入要和税额分开记账，只有总额还不能准备凭证。请上传这笔销售的电子发票（XML 文件），或在“新建凭证”页面填写。'

const inOtherMoney = new RegExp(String.raw`${currencies}\s?\d|\d\s?${currencies}`, 'i')
const unknownRate =
  '外币收入要按当天的汇率折算，所以没有准备凭证。请说明折合多少本位币，或在“新建凭证”页面选择币种和汇率后填写。'

const toConfirm = '助手不会替您确认。请核对上面的方案，然后点击“确认记账”；方案已过期或被取代时，请回复“重新生成”。'

/** No account is called by more. */
const longestName = 40
/** "已交税金" names an account, and tells of no payment. */
const isNewMatter = (said: string, today: Day): boolean =>
  isRevision(said) ||
  /^不是/.test(said) ||
  isQuery(said) ||
  (amountsIn(said).length > 0 && paymentIn(said, today) !== undefined) ||
  /流水|余额|明细|报表|利润/.test(said)

const isDivided = ({ accountCode, accountName }: Line) => accountCode === AccountCodes.bank && !accountName

/** Gives a voucher the bank account that is known. */
const paidFrom = (voucher: SpokenVoucher, accountCode: string): SpokenVoucher => {
  const { said, lines } = voucher
  const isUnsaid = said && !said.bank && meansIn(said.text).length === 0
  return {
    ...voucher,
    lines: lines.map((line) => (isDivided(line) ? { ...line, accountCode } : line)),
    ...(isUnsaid && { said: { ...said, bank: accountCode } }),
  }
}

/** Each account finds its part in what was answered. Cash is none of the bank's. */
const withParts = (lines: Line[], said: string): Line[] =>
  paidBy(said, lines).map((line) => ({ ...line, accountName: line.accountName ?? said }))

/** "1002.01" names an account, and no amount, once that is known. */
const withoutCodes = (said: string, vouchers: readonly SpokenVoucher[]): string => {
  const isPriced = vouchers.every(({ lines, said }) => lines.length > 0 || said?.amount)
  return isPriced ? said.replace(/(?<![\d.]|金额[是为:]?\s*)\d{4}(?:\.\d{2,3})*(?![\d.]|\s*[元块年/-])/g, ' ') : said
}

/** Who has said once from which bank account the money goes isn't asked again in this conversation. */
const usualBank = (drafts: Said['drafts']): string | undefined =>
  drafts
    .flatMap(({ vouchers }) => vouchers.flatMap(({ lines }) => lines))
    .findLast(({ accountCode }) => accountCode.startsWith(`${AccountCodes.bank}.`))?.accountCode

type Facts = NonNullable<Said['form']>

/** Whether money came or went, in a word that was asked for. */
const wayIn = (word = ''): SpokenPayment['way'] =>
  /收|进/.test(word) ? 'in' : /[付支花出]|报销/.test(word) ? 'out' : undefined

/** Words that make no voucher yet, with what was told beside them. */
const withFacts = (said: SpokenPayment, facts: Facts): SpokenPayment => ({
  ...said,
  amount: facts.amount ?? said.amount,
  way: wayIn(facts.business_type) ?? said.way,
  account: facts.account ?? said.account,
  bank: facts.bank_account ?? facts.payment_method ?? said.bank,
  tax: facts.tax_amount ?? said.tax,
})

/** What a form says of a draft needs no understanding: each fact bears its name. */
function filled(vouchers: readonly SpokenVoucher[], form: Facts): SpokenVoucher[] {
  const { entry_date: entryDate, description, attachment_count: count, amount } = form
  const parts = [form.payment_method, form.bank_account, form.account].filter(Boolean).join(' ')
  const open = vouchers.filter(({ entryNumber }) => !entryNumber)
  const isOne = open.length === 1
  return open.map((voucher) => {
    const { lines, said } = isOne ? withAmount(voucher, amount) : voucher
    return {
      ...voucher,
      ...(entryDate && (isOne || !voucher.entryDate) && { entryDate }),
      ...(description && (isOne || !voucher.description) && { description }),
      ...(count && (isOne || voucher.attachmentCount === undefined) && { attachmentCount: Number(count) }),
      lines: parts ? withParts(lines, parts) : lines,
      ...(said && { said: withFacts(said, form) }),
    }
  })
}

/** New vouchers, or those of an earlier answer as they stand after what was said now. */
export function draftsFrom(heard: Said, besides: string): Drafts | string | undefined {
  const drafts = draftsSaid(heard, heard.sentence.text.replace(besides, ''))
  const bank = usualBank(heard.drafts)
  if (!drafts || typeof drafts === 'string' || !bank) return drafts
  return { ...drafts, vouchers: drafts.vouchers.map((one) => paidFrom(one, bank)) }
}

/** "更正" and "确认" are said of a filed return too, whatever draft is open. */
const aboutReturn =
  /更正任务|(?:报税|申报|年报|汇算清缴)[^,。;]*更正|更正[^,。;]*(?:报税|申报|年报|汇算清缴)|(?:绑定|确认|空白).{0,6}底稿|底稿.{0,6}(?:绑定|确认)/

/** What is meant of the vouchers at hand: an answer, a correction, or other ones. */
function draftsSaid(heard: Said, text: string): SpokenDrafts | string | undefined {
  const { facts, isAwaited, form } = heard
  if (aboutReturn.test(text)) return undefined
  const draft = draftAtHand(heard)
  const open = draft?.vouchers.filter(({ entryNumber }) => !entryNumber) ?? []
  if (!draft || (form && open.length === 0)) return withNew({ vouchers: [] }, [], heard, text)
  if (form) return { ...draft, vouchers: filled(draft.vouchers, form) }
  const said = spelledOut(text, draft.vouchers)
  const asked = isAwaited ? (draft.lacking ?? []).filter((slot) => partSlots.has(slot)) : []
  const isTax = asked.includes('tax_amount') && withoutTax.test(said)
  const isPart = asked.length > 0 && said.length <= longestName && (isTax || !isNewMatter(said, facts.today))
  const isMeant =
    isRevision(said) ||
    isCorrection(said) ||
    isAnswer(said, draft.vouchers, facts.today) ||
    (open.length > 0 && isAside(said, facts.today))
  if (isPart || isMeant) {
    const vouchers = isPart
      ? answered(draft.vouchers, asked, said, facts.today)
      : revised(draft.vouchers, said, facts.today)
    return typeof vouchers === 'string' ? vouchers : { ...draft, vouchers }
  }
  const left = draft.hasPlan || heard.told.includes(dropped) ? [] : open
  if (open.length > 0 && isConsent(said)) return left.length > 0 ? draft : toConfirm
  return withNew(draft, left, heard, said)
}

/** Who doesn't know the tax hasn't said that there is none. */
const withoutTax = /普票|普通|不是专票|不抵扣|不能抵扣|^\s*(?:没有|无|0)(?!附件|单据|找到|看到)/

/** A short answer names what was asked for, and may tell the day and the papers beside it. */
function answered(vouchers: SpokenVoucher[], asked: readonly string[], said: string, today: Day) {
  const rest = asked.includes('tax_amount') ? withoutAmounts(said) : withoutCodes(said, vouchers)
  const told = isAnswer(rest, vouchers, today) ? revised(vouchers, rest, today) : vouchers
  if (typeof told === 'string') return told
  const { tax_amount: isTaxAsked, ...parts } = Object.fromEntries(asked.map((slot) => [slot, said]))
  const [tax = withoutTax.test(said) ? '0' : undefined] = amountsIn(said)
  const facts = { ...parts, ...(isTaxAsked && tax && { tax_amount: tax }) }
  return filled(asked.includes('account') ? told.map((voucher) => describedBy(voucher, said)) : told, facts)
}

/** "付", and later "是房租" */
function describedBy(voucher: SpokenVoucher, said: string): SpokenVoucher {
  const { description = '' } = voucher
  const [purpose = ''] = said.replace(/^是/, '').split(/[,。;]/)
  const isNew = businessesIn(description).length === 0 && businessesIn(purpose).length > 0
  return isNew ? { ...voucher, description: description + purpose } : voucher
}

/** Other vouchers, beside those that are `left` unfinished. */
function withNew(
  draft: SpokenDrafts,
  left: readonly SpokenVoucher[],
  { facts, isAwaited }: Said,
  said: string,
): SpokenDrafts | string | undefined {
  const vouchers = newVouchers(said, facts)
  if (!Array.isArray(vouchers)) return vouchers
  if (left.length === 0) return { vouchers }
  const replaced = left.find((one) => isToldAgain(one, said))
  const others = left.filter((one) => one !== replaced).map(toldOnce)
  if (replaced) return { ...draft, vouchers: [...others, ...vouchers.map((one) => instead(one, replaced))] }
  // Nobody has dropped what was asked about a moment ago; of what lies further back they may have lost sight.
  if (isAwaited) return { ...draft, vouchers: [...others, ...vouchers] }
  return { ...draft, vouchers: others, interruptedBy: vouchers.map(({ description }) => description).join('、') }
}

/** The newest one, with what was said before somebody chose to go on with it. */
function draftAtHand({ drafts, interrupting, facts }: Said): KnownDrafts | undefined {
  const draft = drafts.at(-1)
  const vouchers = interrupting ? newVouchers(interrupting, facts) : undefined
  if (!Array.isArray(vouchers)) return draft
  return { ...draft, vouchers: [...(draft?.vouchers ?? []), ...vouchers] }
}

/** Its strange words haven't been accepted by speaking of something else. */
const toldOnce = (voucher: SpokenVoucher): SpokenVoucher =>
  voucher.said ? { ...voucher, said: { ...voucher.said, isAsked: false } } : voucher

/** What was said of both purposes together holds for each: the day, and how they were paid. */
const instead = (voucher: SpokenVoucher, { entryDate, said }: SpokenVoucher): SpokenVoucher => ({
  ...(entryDate && { entryDate }),
  ...voucher,
  lines: paidBy(said?.text ?? '', voucher.lines),
})

/** Slots that a single word answers. */
const partSlots = new Set(['bank_account', 'account', 'business_type', 'tax_amount'])

/** Reading more at once would hold up everybody else. */
const mostAtOnce = 50
const tooMany = `一次最多说明 ${mostAtOnce} 笔收付，请分几次发送，或在“新建凭证”页面填写。`

function newVouchers(said: string, facts: Said['facts']): SpokenVoucher[] | string | undefined {
  const { today, jurisdiction, vatRate } = facts
  const payment = isQuery(said) ? undefined : paymentIn(said, today)
  if (!payment) return undefined
  if (amountsIn(said).length > mostAtOnce) return tooMany
  // Without an amount it may speak of something else: 应收账款明细.
  if (payment.undone) return amountsIn(said).length > 0 ? notPaid(payment.undone) : undefined
  if (payment.isSale && payment.way === 'in') {
    const isMainland = jurisdiction === 'CN'
    const sale = isMainland && vatRate === undefined ? undefined : saleIn(said, today, vatRate)
    if (sale) return [sale]
    if (isMainland) return unknownTax
    return inOtherMoney.test(said) ? unknownRate : unknownPayment
  }
  if (payment.purposes.length === 0 && amountsIn(said).length === 0) return undefined
  return vouchersIn(said, facts)
}
