import { AccountCodes, type ChartRole } from '#domain/bookkeeping/chart-roles.ts'
import type { Day } from '#domain/dates.ts'
import { type Cents, formatPercent, portionOf, toCents, toDecimal } from '#domain/money.ts'
import { countOf, inFigures } from '#domain/numerals.ts'
import { currencies, dayIn, daysIn, isQuery, type NotedVoucher, withoutDays } from '../../agent/index.ts'
import { bookingOf, businessesIn, type Line, linesFor, meansOfPayment, paidBy, settledBy } from './spoken-accounts.ts'

/* What sentences in plain Chinese say of vouchers, by rules. Text comes normalised (NFKC): half-width signs and digits. */

const numeral = String.raw`(\d+|[零一二两三四五六七八九十百]+)`
const place = new RegExp(`第\\s*${numeral}\\s*[张笔个条]`)
const pieces = new RegExp(
  `(?<![\\d零一二两三四五六七八九十百])${numeral}\\s*张(?!数|都|全|凭证)|张数(?:改为|改成|为|是|:)?\\s*${numeral}`,
  'g',
)

export function piecesIn(text: string): number | undefined {
  const told = [...text.replace(place, ' ').matchAll(pieces)].at(-1)
  if (told) return countOf(told[1] ?? told[2] ?? '')
  return /(无|没有|不附|没)附件|没有?(发票|单据)|(^|,)\s*(无|没有?)\s*([,。!]|$)/.test(text) ? 0 : undefined
}

const figure = String.raw`\d[\d,]*(?:\.\d{1,2})?`
const before = String.raw`(?<!${currencies}\s?|负\s?|[\s成为到是]-)(?<![\d,.])`
const priced = new RegExp(String.raw`${before}(${figure})\s*(?:元整?|块|圆)(?!\d|\s?${currencies})`, 'gi')
const bare = new RegExp(
  String.raw`${before}(${figure})(?![\d.]|\s*(?:年|月|日|号|张|%|个|台|人|[多几余百千万亿kw]|元?\s?${currencies}))`,
  'gi',
)

/** Figures with a currency count; only where there are none do others. */
export function amountsIn(text: string): string[] {
  const plain = withoutDays(inFigures(text).replace(place, ' ')).replace(pieces, ' ')
  const named = [...plain.matchAll(priced)]
  const found = named.length > 0 ? named : [...plain.matchAll(bare)]
  return found.map(([, amount = '']) => amount.replaceAll(',', ''))
}

const verb =
  /垫付|垫了|掏了?|支付|付款|(?<![应预未代垫对])付(?!款)了?|收到|报销|缴纳|缴|交(?![通易接货])了?|提现|取现|提取|存入|发放|发(?=.{0,6}(?:工资|薪))了?|转账|花了|花费|购买|买(?![卖家方])了?|打车|加油|吃饭|请客|扣(?=.{0,6}手续费)了?/
/** What hasn't happened is no voucher; that a paper hasn't come yet says nothing of the payment. */
const denied =
  /(?:没有?|未|(?<![分特])别|勿|无需|不(?:用|要|必|能|会|想|需要?)?)(?:再|去|能)?(?:支付|付(?!款项)|花|买|购买|缴|交(?![通易接货])|发(?!票)|报销|提现|存入|记账|收到(?!.{0,6}(?:发票|单|附件)))/
/** "快递费 20 元" is short for having paid it. */
const fee =
  /(?:^|[,。;\s日号天])[\p{Script=Han}]{0,6}(?<![应预未待欠].{0,6})(?:费|房租)用?\s*\d[\d,.]*\s*(?:元|块)\s*(?=$|[,。;])/u
export const isOrder = (text: string): boolean =>
  (verb.test(text) || /记账|记一笔/.test(text) || fee.test(text)) &&
  !isQuery(text) &&
  !denied.test(text) &&
  bookingOf(text) !== undefined

/** Money moved, but no rule knows for what, or it hasn't moved yet. */
export const isUnknownPayment = (text: string): boolean =>
  (verb.test(text) || /[给买捐付收花交还]/.test(text)) &&
  !/(?:登记|新[增建]|录入).{0,8}合同/.test(text) &&
  !isQuery(text) &&
  !isOrder(text) &&
  amountsIn(text).length > 0

/** Something was sold for money, and nobody in sales was paid. */
export const isSale = (text: string): boolean =>
  /(销售|营业)收入|(销售|卖出?|售出)(?![费部人员佣提家方经合]).*[收存]/.test(text) &&
  !/[付退缴]|报销/.test(text) &&
  !isQuery(text) &&
  amountsIn(text).length > 0

/** A comma inside a figure parts nothing. */
export const clausesOf = (text: string): string[] =>
  text
    .split(/[。;、\n]+|(?<!\d),|,(?!\d{3}(?!\d))/)
    .flatMap((clause) => (amountsIn(clause).length > 1 ? clause.split(/以及|还有|另外|和|及/) : [clause]))
    .map((clause) => clause.trim())
    .filter(Boolean)

/** What is said of several vouchers at once holds for each only if it says so, or is nothing. */
const piecesForEach = (text: string, vouchers: number): number | undefined => {
  const count = piecesIn(text)
  return count === 0 || vouchers <= 1 || /各|每|都|均/.test(text) ? count : undefined
}

type Spoken = Omit<NotedVoucher, 'id'>

/**
 * A sentence may tell of several payments: each clause with an amount is one. What stands between two belongs to the
 * first of them, what stands at the end to all.
 */
export function paymentsIn(text: string): { payments: string[]; ending: string } {
  const clauses = clausesOf(text)
  const hasAmount = (clause: string) => amountsIn(clause).length > 0
  const last = clauses.findLastIndex(hasAmount)
  const payments: string[] = []
  let before = ''
  for (const clause of clauses.slice(0, last + 1)) {
    if (hasAmount(clause)) payments.push(before + clause)
    else if (payments.length > 0) payments.push(`${payments.pop()},${clause}`)
    before = payments.length > 0 ? '' : `${before}${clause},`
  }
  return { payments, ending: clauses.slice(last + 1).join(',') }
}

/** Amounts that belong to another one: none of them is paid for itself. */
export const otherFigures = /代扣|扣除|其中|含税|税额|税率/

/** Nobody can say which of two days it was. */
const onlyDayIn = (text: string, today: Day): Day | undefined => {
  const [day, ...others] = new Set(daysIn(text, today).map(({ start }) => start))
  return others.length > 0 ? undefined : day
}

export function vouchersIn(text: string, today: Day): Spoken[] {
  const { payments, ending } = paymentsIn(text)
  const act = verb.exec(text)?.[0] ?? ''
  const told = payments.map((payment) => (verb.test(payment) ? payment : act + payment))
  const isForEach = (clause: string) => /(?:各|每[人个笔月天])\D{0,3}\d/.test(inFigures(clause).replace(pieces, ' '))
  const isPayment = (clause: string) =>
    !isForEach(clause) &&
    (amountsIn(text).length === 1 || !otherFigures.test(clause)) &&
    linesFor(clause, '1').length > 0
  const isClear = told.every((payment) => amountsIn(payment).length === 1 && isPayment(payment))
  // Of several amounts that aren't all payments none can be the one: the person has to say.
  if (told.length === 0 || !isClear) return [voucherFrom(text, onlyDayIn(text, today), piecesIn(text), [])]
  const unsaid = told.filter((payment) => piecesIn(payment) === undefined).length
  let date: Day | undefined
  return told.map((payment) => {
    const isUnclear = daysIn(payment, today).length > 0 && !onlyDayIn(payment, today)
    date = isUnclear ? undefined : (onlyDayIn(payment, today) ?? onlyDayIn(ending, today) ?? date)
    const own = linesFor(payment, amountsIn(payment)[0] ?? '')
    const lines = meansOfPayment.test(payment) ? own : settledBy(ending, own)
    return voucherFrom(payment, date, piecesIn(payment) ?? piecesForEach(ending, unsaid), lines)
  })
}

/** A sale of which only the amount with tax is told, at the company's usual rate. */
export function saleIn(text: string, today: Day, rate: number): Spoken | undefined {
  const [amount, ...others] = amountsIn(text)
  if (!amount || others.length > 0 || /不含税|税率|\d\s*%|免税|出口/.test(text)) return undefined
  const total = toCents(amount)
  const net = portionOf(total, '1', (1 + rate).toFixed(4))
  const line = (role: ChartRole, debit: Cents, credit: Cents, accountName?: string) => ({
    accountCode: AccountCodes[role],
    ...(accountName && { accountName }),
    debitAmount: Number(toDecimal(debit)),
    creditAmount: Number(toDecimal(credit)),
  })
  const lines = [
    line(/收到|[收存]入|已[收存]|现金/.test(text) ? 'bank' : 'receivables', total, 0n),
    line('revenue', 0n, net),
    ...(total > net ? [line('taxes', 0n, total - net, '销项税额')] : []),
  ]
  const voucher = voucherFrom(text, onlyDayIn(text, today), piecesIn(text), paidBy(text, lines))
  return { ...voucher, description: `${voucher.description}（含增值税 ${formatPercent(rate)}）` }
}

const voucherFrom = (text: string, entryDate: Day | undefined, attachmentCount: number | undefined, lines: Line[]) => ({
  description: descriptionIn(text),
  ...(entryDate && { entryDate }),
  ...(attachmentCount !== undefined && { attachmentCount }),
  lines,
})

export function withoutAmounts(text: string): string {
  const said = inFigures(text)
  const amounts = said.search(priced) >= 0 ? priced : bare
  return withoutDays(said).replace(place, ' ').replace(pieces, ' ').replace(amounts, ' ')
}

/** The first clause, without what the voucher says in fields of its own. */
function descriptionIn(text: string): string {
  return (
    withoutAmounts(text)
      .replace(/\s+的/g, '的')
      .split(/[,。;\n]+|\s{2,}/)
      .map((clause) => clause.trim())
      .find(Boolean)
      ?.slice(0, 100) ?? '日常收支'
  )
}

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

/** What is left of a sentence when it only tells an amount, a day or how something was paid: nothing. */
const namesBusiness = (text: string): boolean =>
  withoutAmounts(text)
    .replace(verb, '')
    .replace(meansOfPayment, '')
    .replace(/金额|发票|附件|无|没有|一?共|[是为用从的了,。:;!\s]/g, '').length > 1

/** Whether this tells what a draft still lacks, rather than of something new. */
export function isAnswer(text: string, drafts: readonly NotedVoucher[], today: Day): boolean {
  const hasAmount = amountsIn(text).length > 0
  const isNew =
    (isOrder(text) || (isUnknownPayment(text) && namesBusiness(text))) &&
    hasAmount &&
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
  if (!tells(text, today) && !meansOfPayment.test(text) && !again.test(text)) return notUnderstood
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
    return { ...next, lines: paidBy(said, linesWith(next, amounts[0])) }
  })
}

function meantBy(text: string, drafts: readonly NotedVoucher[], open: NotedVoucher[]): NotedVoucher[] {
  const counted = place.exec(text)?.[1]
  if (counted) return open.filter((voucher) => voucher === drafts[countOf(counted) - 1])
  const named = open.filter((voucher) => isNamed(voucher, text))
  return named.length > 0 ? named : open
}

function isNamed({ description = '' }: NotedVoucher, text: string): boolean {
  const business = description.replace(verb, '').trim()
  return (
    (business.length > 1 && text.includes(business)) || businessesIn(text).some((kind) => description.includes(kind))
  )
}

export function linesWith({ description = '', lines }: NotedVoucher, amount: string | undefined): Line[] {
  if (amount === undefined) return lines
  if (lines.length === 0) return linesFor(description, amount)
  const value = Number(amount)
  return lines.map((line) => (line.debitAmount ? { ...line, debitAmount: value } : { ...line, creditAmount: value }))
}
