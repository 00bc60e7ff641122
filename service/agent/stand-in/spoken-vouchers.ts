import { AccountCodes, type ChartRole, type ExpenseRole, isExpense, plays } from '#domain/bookkeeping/chart-roles.ts'
import type { Day } from '#domain/dates.ts'
import type { NotedVoucher } from './draft-notes.ts'
import { countOf, inFigures } from './numerals.ts'
import { currencies } from './spoken-currency.ts'
import { dayIn, dayPattern } from './spoken-days.ts'

/* What sentences in plain Chinese say of vouchers, by rules. Text comes normalised (NFKC): half-width signs and digits. */

type Line = NotedVoucher['lines'][number]

interface Booking {
  debit: ChartRole
  credit: ChartRole
  /** Of an account that is divided, the part that is usually meant. */
  part?: string
}

const expense = (debit: ExpenseRole, pattern: RegExp, part?: string) => ({
  pattern,
  debit,
  credit: 'bank' as const,
  ...(part && { part }),
})

/** What the usual payments and receipts are booked as. The first that fits counts. */
const bookings: ({ pattern: RegExp } & Booking)[] = [
  { pattern: /提现|取现|备用金/, debit: 'cash', credit: 'bank' },
  { pattern: /存现|现金存入|存入银行/, debit: 'bank', credit: 'cash' },
  { pattern: /投资款|注资|实收资本/, debit: 'bank', credit: 'capital' },
  { pattern: /收到.*(货款|回款|欠款|账款)|收回/, debit: 'bank', credit: 'receivables' },
  { pattern: /收到(?!.*退).*(房租|租金)/, debit: 'bank', credit: 'otherRevenue' },
  { pattern: /收到.*利息/, debit: 'bank', credit: 'financialExpenses', part: '利息' },
  { pattern: /(支付|付|还|转).*(货款|欠款|账款|采购款)/, debit: 'payables', credit: 'bank' },
  { pattern: /工资|薪资|薪酬/, debit: 'wages', credit: 'bank' },
  { pattern: /(缴纳|缴|交|支付).*税/, debit: 'taxes', credit: 'bank' },
  expense('financialExpenses', /手续费|利息/),
  expense('sellingExpenses', /快递|运费|物流/, '运输费'),
  expense('sellingExpenses', /广告|推广|展会|样品/, '广告费、业务宣传费'),
  expense('administrativeExpenses', /办公|文具|打印/, '办公费'),
  expense('administrativeExpenses', /房租|租金/, '租赁费'),
  expense('administrativeExpenses', /水费|电费|水电|物业|话费|通讯|网络/, '水电费、通讯费'),
  expense('administrativeExpenses', /招待|餐费|吃饭|请客/, '业务招待费'),
  expense('administrativeExpenses', /差旅|交通|打车|加油/, '差旅费、交通费'),
  expense('administrativeExpenses', /维修/, '修理费'),
  expense('administrativeExpenses', /培训|会议|保险|咨询|审计/),
]

/** Money that comes in pays nothing: it is an expense coming back, or something that no rule knows. */
function bookingOf(business: string): Booking | undefined {
  const booking = bookings.find(({ pattern }) => pattern.test(business))
  const comesIn = /收到/.test(business) && !/付|报销|缴/.test(business)
  if (!booking || !comesIn || booking.debit === 'bank') return booking
  return /退/.test(business) && isExpense(booking.debit)
    ? { ...booking, debit: booking.credit, credit: booking.debit }
    : undefined
}

export function linesFor(business: string, amount: string): Line[] {
  const booking = bookingOf(business)
  if (!booking) return []
  const { debit, credit, part } = booking
  const named = (role: ChartRole) => ({
    accountCode: AccountCodes[role],
    ...(part && isExpense(role) && { accountName: part }),
  })
  const lines = [
    { ...named(debit), debitAmount: Number(amount), creditAmount: 0 },
    { ...named(credit), debitAmount: 0, creditAmount: Number(amount) },
  ]
  return paidBy(business, lines)
}

const expenseOf = (text: string): Booking | undefined =>
  bookings.find(({ pattern, debit }) => isExpense(debit) && pattern.test(text))

/** The account of an expense, from what was bought, and its part where it is divided. */
export const expenseFor = (text: string): string => AccountCodes[expenseOf(text)?.debit ?? 'administrativeExpenses']
export const partOf = (text: string): string => expenseOf(text)?.part ?? ''

const [cash, bank] = [/现金/, /银行|转账|微信|支付宝/]
const payment = new RegExp(`${cash.source}|${bank.source}`)

/** Cash in place of the bank account or the other way round, where only one of them takes part. */
function paidBy(text: string, lines: Line[]): Line[] {
  const till = cash.test(text) ? AccountCodes.cash : bank.test(text) ? AccountCodes.bank : undefined
  const isMoney = ({ accountCode }: Line) => plays({ code: accountCode }, 'cash', 'bank')
  if (!till || lines.filter(isMoney).length !== 1) return lines
  return lines.map((line) => (isMoney(line) ? { ...line, accountCode: till, accountName: text } : line))
}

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
  const plain = inFigures(text).replace(place, ' ').replace(dayPattern, ' ').replace(pieces, ' ')
  const named = [...plain.matchAll(priced)]
  const found = named.length > 0 ? named : [...plain.matchAll(bare)]
  return found.map(([, amount = '']) => amount.replaceAll(',', ''))
}

const verb =
  /支付|付款|(?<![应预未代垫对])付(?!款)了?|收到|报销|缴纳|缴|交(?![通易接货])了?|提现|提取|存入|发放|发(?=.{0,6}(?:工资|薪))了?|转账|花了|花费|买了|购买|打车|加油|吃饭|请客/
/** What hasn't happened is no voucher; that a paper hasn't come yet says nothing of the payment. */
const denied =
  /(?:没有?|未|(?<![分特])别|勿|无需|不(?:用|要|必|能|会|想|需要?)?)(?:再|去|能)?(?:支付|付(?!款项)|花|买|购买|缴|交(?![通易接货])|发(?!票)|报销|提现|存入|记账|收到(?!.{0,6}(?:发票|单|附件)))/
export const isQuery = (text: string) =>
  /多少|余额|查|哪|吗|\?|是否|是不是|有没有|了没|怎么|怎样|如何|为什么|为何|什么时候/.test(text)
export const isOrder = (text: string): boolean =>
  (verb.test(text) || /记账|记一笔/.test(text)) && !isQuery(text) && !denied.test(text) && bookingOf(text) !== undefined

/** A comma inside a figure parts nothing. */
const clausesOf = (text: string): string[] =>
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
export function vouchersIn(text: string, today: Day): Spoken[] {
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
  const ending = clauses.slice(last + 1).join(',')
  const act = verb.exec(text)?.[0] ?? ''
  const told = payments.map((payment) => (verb.test(payment) ? payment : act + payment))
  const isForEach = (clause: string) => /(?:各|每[人个笔月天])\D{0,3}\d/.test(inFigures(clause).replace(pieces, ' '))
  const isPayment = (clause: string) =>
    !isForEach(clause) && !/代扣|扣除|其中/.test(clause) && linesFor(clause, '1').length > 0
  const isClear = told.every((payment) => amountsIn(payment).length === 1 && isPayment(payment))
  // Of several amounts that aren't all payments none can be the one: the person has to say.
  if (told.length === 0 || !isClear) return [voucherFrom(text, dayIn(text, today), piecesIn(text), [])]
  const unsaid = told.filter((payment) => piecesIn(payment) === undefined).length
  let date: Day | undefined
  return told.map((payment) => {
    date = dayIn(payment, today) ?? dayIn(ending, today) ?? date
    const lines = linesFor(payment, amountsIn(payment)[0] ?? '')
    return voucherFrom(payment, date, piecesIn(payment) ?? piecesForEach(ending, unsaid), lines)
  })
}

const voucherFrom = (text: string, entryDate: Day | undefined, attachmentCount: number | undefined, lines: Line[]) => ({
  description: descriptionIn(text),
  ...(entryDate && { entryDate }),
  ...(attachmentCount !== undefined && { attachmentCount }),
  lines,
})

/** The first clause, without what the voucher says in fields of its own. */
function descriptionIn(text: string): string {
  const said = inFigures(text)
  const amounts = said.search(priced) >= 0 ? priced : bare
  const clauses = said
    .replace(dayPattern, ' ')
    .replace(pieces, ' ')
    .replace(amounts, ' ')
    .replace(/今天|今日|当天|昨天|大?前天/g, ' ')
    .split(/[,。;\n]+|\s{2,}/)
  return (
    clauses
      .map((clause) => clause.trim())
      .find(Boolean)
      ?.slice(0, 100) ?? '日常收支'
  )
}

const change = /改(?:为|成|到|一下)|换成|更正|应该?[为是]|不对|错了/
const again = /重新(?:生成|校验|准备)|再试|重试|继续当前记账/
const withdrawal = /^(?:算了|取消|撤销|作废|不(?:用|要)?记)|去掉|删[除掉]|不要(?:了|第)/
/** "用现金付的" corrects how it was paid. */
const means = /^(?:是|用|从)(?:现金|.{0,6}银行|转账|微信|支付宝)(?:账户|转账|支付|付)*的?[。!]?$/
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
  const hasAmount = amountsIn(text).length > 0
  const isNew = isOrder(text) && hasAmount && !drafts.some((one) => one.lines.length === 0 && isNamed(one, text))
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
  if (!tells(text, today) && !payment.test(text) && !again.test(text)) return notUnderstood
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
  const kinds = bookings.flatMap(({ pattern }) => pattern.exec(text)?.[0] ?? [])
  return (business.length > 1 && text.includes(business)) || kinds.some((kind) => description.includes(kind))
}

function linesWith({ description = '', lines }: NotedVoucher, amount: string | undefined): Line[] {
  if (amount === undefined) return lines
  if (lines.length === 0) return linesFor(description, amount)
  const value = Number(amount)
  return lines.map((line) => (line.debitAmount ? { ...line, debitAmount: value } : { ...line, creditAmount: value }))
}
