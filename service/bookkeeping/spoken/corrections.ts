import type { SpokenPayment } from '#domain/agent/conversations/records.ts'
import { AccountCodes, plays } from '#domain/bookkeeping/chart-roles.ts'
import { businessesIn, endOf, isOf, tokensIn } from '#domain/bookkeeping/spoken/tokens.ts'
import type { Day } from '#domain/dates.ts'
import { countOf } from '#domain/numerals.ts'
import { dayIn, isQuery, type NotedVoucher, withoutTimes } from '../../agent/index.ts'
import { type Line, meansIn, paidBy } from './booking.ts'
import { amountsIn, piecesForEach, piecesIn, place, withoutAmounts } from './figures.ts'
import { paymentIn } from './payment.ts'

/** One that is just being said has no id yet. */
export type SpokenVoucher = Omit<NotedVoucher, 'id'> & { id?: string }

const change = /改(?:为|成|到|一下)|换成|更正|应该?[为是]|不对|错了/
const again = /重新(?:生成|校验|准备)|再试|重试|继续当前流程|^(?:继续|切换)[^,。]{0,6}$/
const withdrawal = /^(?:算了|取消|撤销|作废|不(?:用|要)?记)|去掉|删[除掉]|不要(?:了|第)/
/** "用现金付的" corrects how it was paid. */
const means = /^(?:是|用|从)(?:现金|.{0,6}银行|[工农中建招交]行|转账|微信|支付宝)(?:账户|转账|支付|付)*的?[。!]?$/
export const isRevision = (text: string): boolean =>
  again.test(text) ||
  means.test(text) ||
  (withdrawal.test(text) && !isQuery(text)) ||
  (change.test(text) && (!isQuery(text) || amountsIn(text).length > 0))

const correction = /^(?:不是|是(?!的?[,。!]*$)|(?:日期|金额|附件|张数|摘要|用途|科目)(?:应该)?[是为:])/
const longestCorrection = 40
/** "是昨天付的" and "不是办公费，是招待费" speak of the voucher that was shown last. */
export const isCorrection = (text: string): boolean =>
  text.length <= longestCorrection && correction.test(text) && !isQuery(text)

const besides = ['filler', 'papers', 'pays', 'comes', 'without', 'cash', 'bank', 'end'] as const
/** "昨天付的" and "附件 2 张" tell nothing new, but when or how it was paid, and with which papers. */
export function isAside(text: string, today: Day): boolean {
  const isHow = /[付收交买]的[。!]?$/.test(text) && (dayIn(text, today) !== undefined || meansIn(text).length > 0)
  const isPlain =
    text.length <= longestCorrection && !isQuery(text) && !/凭证/.test(text) && amountsIn(text).length === 0
  const tokens = tokensIn(withoutTimes(withoutAmounts(text)))
  return isPlain && (isHow || piecesIn(text) !== undefined) && tokens.every((token) => isOf(token, ...besides))
}

const isIncomplete = ({ lines, entryDate, attachmentCount }: SpokenVoucher): boolean =>
  lines.length === 0 || !entryDate || attachmentCount === undefined

/** The vouchers of a draft that still lacks something. */
function unfinished(drafts: readonly SpokenVoucher[]): SpokenVoucher[] {
  const open = drafts.filter(({ entryNumber }) => !entryNumber)
  return open.some(isIncomplete) ? open : []
}

/** A bare "2" tells the amount only while that is missing, else the papers. */
export const spelledOut = (text: string, drafts: readonly SpokenVoucher[]): string => {
  const open = unfinished(drafts)
  const lacksPapers = open.some(({ attachmentCount }) => attachmentCount === undefined)
  return lacksPapers && open.every(({ lines }) => lines.length > 0) ? text.replace(/^\s*(\d+)\s*$/, '$1张') : text
}

/** Nothing is written by a word: the plan says what, and its button does it. */
export const isConsent = (text: string): boolean =>
  /^(?:好的?|可以|确认|同意|没问题|是的?|对的?|行|嗯|记账|入账)(?:了|吧|的|记账|入账|,|。|!)*$/.test(text.trim())

/** A voucher without lines, whose purpose is told again: with an amount that it lacks, or with one for each purpose. */
export const isToldAgain = (voucher: SpokenVoucher, text: string): boolean =>
  voucher.lines.length === 0 && isNamed(voucher, text)

/** Whether this tells what a draft still lacks, rather than of something new. */
export function isAnswer(text: string, drafts: readonly SpokenVoucher[], today: Day): boolean {
  const payment = paymentIn(text, today)
  const amounts = amountsIn(text).length
  const isNew =
    payment !== undefined &&
    amounts > 0 &&
    payment.purposes.length + payment.unread.length > 0 &&
    !(amounts === 1 && drafts.some((one) => isToldAgain(one, text)))
  return drafts.some(isIncomplete) && tells(text, today) && !isNew && !isQuery(text)
}

const tells = (text: string, today: Day): boolean =>
  amountsIn(text).length > 0 || dayIn(text, today) !== undefined || piecesIn(text) !== undefined || summary.test(text)

const summary = /摘要(?:改为|改成|为|是|:)\s*([^;,。\n]+)/

const accountMeant = /科目(?:应该?)?(?:[改换]?[成为到]|是|:)\s*(?!对的|正确|没错)([^,。;\n]+)/

const notUnderstood =
  '没有看懂要修改什么，方案没有变化。请这样写：“改成 500 元”“日期改为 12 月 5 日”“摘要改为购买打印纸”“附件改为 2 张”“改成现金支付”或“不是办公费，是招待费”。其他内容可在确认记账后到凭证管理中修改。'

const tellAgain =
  '这张凭证有税额或几个科目，不能只改一处，方案没有变化。请重新说明整笔业务，例如“今天销售收入 1130 元，已存入银行”，或在确认记账后到凭证管理中修改。'

export const dropped = '好的，没有记账。方案仍显示“待确认操作”时，可点击“取消操作”放弃。'

/** "不是现金，是银行" */
const denied = /不是[^,。;是]*/g

/** The drafts as a later sentence leaves them, or what has to be said more clearly. */
export function revised(drafts: readonly SpokenVoucher[], text: string, today: Day): SpokenVoucher[] | string {
  const open = drafts.filter(({ entryNumber }) => !entryNumber)
  if (open.length === 0) {
    return `已记入凭证 ${drafts.map(({ entryNumber }) => entryNumber).join('、')}，如需修改请在凭证管理中编辑。`
  }
  const description = summary.exec(text)?.[1]?.trim()
  const account = accountMeant.exec(text)?.[1]
  const said = text.replace(summary, ' ').replace(accountMeant, ' ')
  const meant = meantBy(said, drafts, open)
  if (meant.length === 0) return '没有找到这一张凭证，或它已经记账。方案没有变化。'
  if (withdrawal.test(said)) return meant.length < open.length ? open.filter((one) => !meant.includes(one)) : dropped
  const affirmed = said.replace(denied, ' ')
  const isTold = account || tells(text.replace(denied, ' '), today) || meansIn(affirmed).length > 0 || again.test(text)
  const business = again.test(text) ? undefined : businessMeant(said)
  if (!isTold && !business) return notUnderstood
  const amounts = amountsIn(affirmed.split(change).findLast((part) => amountsIn(part).length > 0) ?? '')
  // What only some of them lack is told of these.
  const without = (field: 'entryDate' | 'attachmentCount') => {
    const lacking = meant.filter((voucher) => voucher[field] === undefined)
    return lacking.length > 0 ? lacking : meant
  }
  const [undated, uncounted] = [without('entryDate'), without('attachmentCount')]
  const attachmentCount = piecesForEach(said, uncounted.length)
  const entryDate = dayIn(affirmed, today)
  const isOther = amounts.length > 0 || account || business
  if (amounts.length > 1 || ((isOther || description) && meant.length > 1)) {
    return '请说明要修改哪一张，例如“第二张改成 500 元”。'
  }
  const isTangled = (voucher: SpokenVoucher) => voucher.lines.length > (account || business ? 0 : 2) && !toldBy(voucher)
  if (isOther && meant.some(isTangled)) return tellAgain
  return open.map((voucher) => {
    if (!meant.includes(voucher)) return voucher
    const next = {
      ...voucher,
      ...(description && { description }),
      ...(entryDate && undated.includes(voucher) && { entryDate }),
      ...(attachmentCount !== undefined && uncounted.includes(voucher) && { attachmentCount }),
    }
    const paid = withMeans(withAmount(next, amounts[0]), affirmed)
    const booked = account ? withAccount(paid, account) : paid
    return business ? withBusiness(booked, business) : booked
  })
}

/** For what or by whom it was paid instead, behind the last "是" or "改成". */
function businessMeant(text: string): string | undefined {
  const plain = withoutTimes(withoutAmounts(text)).trim()
  const [, meant = ''] = /(?:(?<!不)是|[改换]成|改为|应该?为)([^,。;是]+)[。!]?$/.exec(plain) ?? []
  const isMeant = tokensIn(meant).some(({ kind }) => ['purpose', 'unknown', 'staff', 'advances'].includes(kind))
  return isMeant && !/\d/.test(meant) ? meant.trim() : undefined
}

const toldAgain = (voucher: SpokenVoucher): SpokenPayment | undefined =>
  (voucher.lines.length === 0 && voucher.said) || toldBy(voucher)

function withAccount(voucher: SpokenVoucher, account: string): SpokenVoucher {
  const told = toldAgain(voucher)
  return told ? { ...voucher, lines: [], said: { ...told, account } } : voucher
}

/** Told once more with the other purpose or payer, so that it is booked as if it had been said so. */
function withBusiness(voucher: SpokenVoucher, business: string): SpokenVoucher {
  const told = toldAgain(voucher)
  if (!told) return voucher
  const isPurpose = tokensIn(business).every(({ kind }) => !['staff', 'advances'].includes(kind))
  const said = isPurpose
    ? { ...told, text: withPurpose(told.text, business), account: undefined }
    : { ...told, text: `${told.text},${business}`, owedOn: undefined }
  return {
    ...voucher,
    ...(voucher.description && isPurpose && { description: withPurpose(voucher.description, business) }),
    lines: [],
    said: { ...said, isAsked: false },
  }
}

/** "付办公费" becomes "付招待费"; in brackets stands somebody's name. */
function withPurpose(text: string, purpose: string): string {
  const named = tokensIn(text.replace(/（.*/s, '')).filter((token) => token.purpose)
  const [first, last] = [named[0], named.at(-1)]
  if (!first || !last) return text + purpose
  const rest = text.slice(endOf(last)).replace(/^(?:费用?|用品|款)+/, '')
  return text.slice(0, first.start) + purpose + rest
}

/** A voucher in words, with how it was paid; none where a sentence can't tell all of its lines. */
function toldBy({ lines }: SpokenVoucher): SpokenPayment | undefined {
  const money = lines.find(({ accountCode }) => plays({ code: accountCode }, 'cash', 'bank'))
  const isOwed = ({ accountCode, creditAmount }: Line) =>
    creditAmount > 0 && plays({ code: accountCode }, 'payables', 'otherPayables')
  const total = money ?? lines.find(isOwed)
  const tax = lines.find(
    ({ accountCode, debitAmount }) => lines.length > 2 && debitAmount > 0 && plays({ code: accountCode }, 'taxes'),
  )
  const [purpose, ...others] = lines.filter((line) => line !== total && line !== tax)
  if (!total || !purpose || others.length > 0 || plays({ code: purpose.accountCode }, 'revenue', 'cash', 'bank')) {
    return undefined
  }
  // Interest stands among the expenses too when it is received.
  const isRefund =
    purpose.creditAmount > 0 && plays({ code: purpose.accountCode }, 'sellingExpenses', 'administrativeExpenses')
  return {
    text: isRefund ? '收到退款' : total.debitAmount > 0 ? '收到' : '付款',
    amount: String(total.debitAmount || total.creditAmount),
    account: purpose.accountCode,
    ...(money
      ? { bank: money.accountCode === AccountCodes.cash ? '现金' : money.accountCode }
      : { owedOn: total.accountCode }),
    ...(tax && { asksTax: true, tax: String(tax.debitAmount) }),
  }
}

function meantBy(text: string, drafts: readonly SpokenVoucher[], open: SpokenVoucher[]): SpokenVoucher[] {
  const counted = place.exec(text)?.[1]
  if (counted) return open.filter((voucher) => voucher === drafts[countOf(counted) - 1])
  const named = open.filter((voucher) => isNamed(voucher, text))
  return named.length > 0 ? named : open
}

const isNamed = ({ description = '' }: SpokenVoucher, text: string): boolean =>
  businessesIn(text).some((kind) => description.includes(kind))

export function withAmount(voucher: SpokenVoucher, amount: string | undefined): SpokenVoucher {
  if (amount === undefined) return voucher
  const { lines, said } = voucher
  if (lines.length === 0 && said) return { ...voucher, said: { ...said, amount } }
  if (lines.length > 2) {
    const told = toldBy(voucher)
    // How much of it is tax has to be told anew.
    return told ? { ...voucher, lines: [], said: { ...told, amount, tax: undefined } } : voucher
  }
  const value = Number(amount)
  const changed = lines.map((line) =>
    line.debitAmount ? { ...line, debitAmount: value } : { ...line, creditAmount: value },
  )
  return { ...voucher, lines: changed }
}

const withMeans = (voucher: SpokenVoucher, text: string): SpokenVoucher => {
  const { lines, said } = voucher
  const isTold = lines.length === 0 && said && meansIn(text).length > 0
  return isTold ? { ...voucher, said: { ...said, bank: text } } : { ...voucher, lines: paidBy(text, lines) }
}
