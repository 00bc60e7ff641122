import type { Day } from '#domain/dates.ts'
import { countOf } from '#domain/numerals.ts'
import { dayIn, isQuery, type NotedVoucher } from '../../agent/index.ts'
import { meansIn, paidBy } from './booking.ts'
import { amountsIn, piecesForEach, piecesIn, place } from './figures.ts'
import { paymentIn } from './payment.ts'
import { businessesIn } from './tokens.ts'

const change = /改(?:为|成|到|一下)|换成|更正|应该?[为是]|不对|错了/
const again = /重新(?:生成|校验|准备)|再试|重试|继续当前流程/
const withdrawal = /^(?:算了|取消|撤销|作废|不(?:用|要)?记)|去掉|删[除掉]|不要(?:了|第)/
/** "用现金付的" corrects how it was paid. */
const means = /^(?:是|用|从)(?:现金|.{0,6}银行|[工农中建招交]行|转账|微信|支付宝)(?:账户|转账|支付|付)*的?[。!]?$/
export const isRevision = (text: string): boolean =>
  again.test(text) ||
  means.test(text) ||
  (withdrawal.test(text) && !isQuery(text)) ||
  (change.test(text) && (!isQuery(text) || amountsIn(text).length > 0))

const isIncomplete = ({ lines, entryDate, attachmentCount }: NotedVoucher): boolean =>
  lines.length === 0 || !entryDate || attachmentCount === undefined

/** The vouchers of a draft that still lacks something: people may turn to the next payment, and none shall be lost. */
export function unfinished(drafts: readonly NotedVoucher[]): NotedVoucher[] {
  const open = drafts.filter(({ entryNumber }) => !entryNumber)
  return open.some(isIncomplete) ? open : []
}

/** A bare "2" tells the amount only while that is missing, else the papers. */
export const spelledOut = (text: string, drafts: readonly NotedVoucher[]): string => {
  const open = unfinished(drafts)
  const lacksPapers = open.some(({ attachmentCount }) => attachmentCount === undefined)
  return lacksPapers && open.every(({ lines }) => lines.length > 0) ? text.replace(/^\s*(\d+)\s*$/, '$1张') : text
}

/** Nothing is written by a word: the plan says what, and its button does it. */
export const isConsent = (text: string): boolean =>
  /^(?:好的?|可以|确认|同意|没问题|是的?|对的?|行|嗯|记账|入账)(?:了|吧|的|记账|入账|,|。|!)*$/.test(text.trim())

/** Whether this tells what a draft still lacks, rather than of something new. */
export function isAnswer(text: string, drafts: readonly NotedVoucher[], today: Day): boolean {
  const payment = paymentIn(text, today)
  const isNew =
    payment !== undefined &&
    amountsIn(text).length > 0 &&
    payment.purposes.length + payment.unread.length > 0 &&
    !drafts.some((one) => one.lines.length === 0 && isNamed(one, text))
  return drafts.some(isIncomplete) && tells(text, today) && !isNew && !isQuery(text)
}

const tells = (text: string, today: Day): boolean =>
  amountsIn(text).length > 0 || dayIn(text, today) !== undefined || piecesIn(text) !== undefined || summary.test(text)

const summary = /摘要(?:改为|改成|为|是|:)\s*([^;,。\n]+)/

const notUnderstood =
  '没有看懂要修改什么，方案没有变化。请这样写：“改成 500 元”“日期改为 12 月 5 日”“摘要改为购买打印纸”“附件改为 2 张”或“改成现金支付”。其他内容可在确认记账后到凭证管理中修改。'

const dropped = '好的，没有记账。方案仍显示“待确认操作”时，可点击“取消操作”放弃。'

/** The drafts as a later sentence leaves them, or what has to be said more clearly. */
export function revised(drafts: readonly NotedVoucher[], text: string, today: Day): NotedVoucher[] | string {
  const open = drafts.filter(({ entryNumber }) => !entryNumber)
  if (open.length === 0) {
    return `已记入凭证 ${drafts.map(({ entryNumber }) => entryNumber).join('、')}，如需修改请在凭证管理中编辑。`
  }
  const description = summary.exec(text)?.[1]?.trim()
  const said = text.replace(summary, ' ')
  const meant = meantBy(said, drafts, open)
  if (meant.length === 0) return '没有找到这一张凭证，或它已经记账。方案没有变化。'
  if (withdrawal.test(said)) return meant.length < open.length ? open.filter((one) => !meant.includes(one)) : dropped
  if (!tells(text, today) && meansIn(text).length === 0 && !again.test(text)) return notUnderstood
  const amounts = amountsIn(said.split(change).findLast((part) => amountsIn(part).length > 0) ?? '')
  const attachmentCount = piecesForEach(said, meant.length)
  const entryDate = dayIn(said, today)
  if (amounts.length > 1 || ((amounts.length > 0 || description) && meant.length > 1)) {
    return '请说明要修改哪一张，例如“第二张改成 500 元”。'
  }
  return open.map((voucher) => {
    if (!meant.includes(voucher)) return voucher
    const next = {
      ...voucher,
      ...(description && { description }),
      ...(entryDate && { entryDate }),
      ...(attachmentCount !== undefined && { attachmentCount }),
    }
    return withMeans(withAmount(next, amounts[0]), said)
  })
}

function meantBy(text: string, drafts: readonly NotedVoucher[], open: NotedVoucher[]): NotedVoucher[] {
  const counted = place.exec(text)?.[1]
  if (counted) return open.filter((voucher) => voucher === drafts[countOf(counted) - 1])
  const named = open.filter((voucher) => isNamed(voucher, text))
  return named.length > 0 ? named : open
}

const isNamed = ({ description = '' }: NotedVoucher, text: string): boolean =>
  businessesIn(text).some((kind) => description.includes(kind))

export function withAmount(voucher: NotedVoucher, amount: string | undefined): NotedVoucher {
  if (amount === undefined) return voucher
  const { lines, said } = voucher
  if (lines.length === 0 && said) return { ...voucher, said: { ...said, amount } }
  const value = Number(amount)
  const changed = lines.map((line) =>
    line.debitAmount ? { ...line, debitAmount: value } : { ...line, creditAmount: value },
  )
  return { ...voucher, lines: changed }
}

const withMeans = (voucher: NotedVoucher, text: string): NotedVoucher => {
  const { lines, said } = voucher
  const isTold = lines.length === 0 && said && meansIn(text).length > 0
  return isTold ? { ...voucher, said: { ...said, bank: text } } : { ...voucher, lines: paidBy(text, lines) }
}
