import { AccountCodes, type ChartRole, type ExpenseRole, isExpense, plays } from '#domain/bookkeeping/chart-roles.ts'
import type { NotedVoucher } from '../../agent/index.ts'

export type Line = NotedVoucher['lines'][number]

interface Booking {
  pattern: RegExp
  debit: ChartRole
  credit: ChartRole
  /** Of an account that is divided, the part that is usually meant. */
  part?: string
}

const expense = (debit: ExpenseRole, pattern: RegExp, part?: string): Booking => ({
  pattern,
  debit,
  credit: 'bank',
  ...(part && { part }),
})

/** Of the usual payments and receipts. The first that fits counts. */
const bookings: readonly Booking[] = [
  { pattern: /(归还|偿还|还).{0,12}垫/, debit: 'otherPayables', credit: 'bank' },
  { pattern: /提现|取现|备用金/, debit: 'cash', credit: 'bank' },
  { pattern: /存现|现金存入|存入银行/, debit: 'bank', credit: 'cash' },
  { pattern: /投资款|注资|实收资本/, debit: 'bank', credit: 'capital' },
  { pattern: /收到(?!.*退).*(货款|回款|欠款|账款|尾款)|收回/, debit: 'bank', credit: 'receivables' },
  { pattern: /收到(?!.*退).*(房租|租金)/, debit: 'bank', credit: 'otherRevenue' },
  { pattern: /收到.*利息/, debit: 'bank', credit: 'financialExpenses', part: '利息' },
  { pattern: /(支付|付|还|转).*(货款|欠款|账款|采购款)/, debit: 'payables', credit: 'bank' },
  { pattern: /工资|薪资|薪酬/, debit: 'wages', credit: 'bank' },
  { pattern: /(缴纳|缴|交|支付)[^,。;]*(?<!含)税(?![前后率额])/, debit: 'taxes', credit: 'bank' },
  expense('financialExpenses', /手续费|利息/),
  expense('sellingExpenses', /快递|运费|物流/, '运输费'),
  expense('sellingExpenses', /广告|推广|展会|样品/, '广告费、业务宣传费'),
  expense('administrativeExpenses', /办公|文具|打印/, '办公费'),
  expense('administrativeExpenses', /房租|租金/, '租赁费'),
  expense('administrativeExpenses', /水费|电费|水电|物业|话费|通讯|网络|宽带/, '水电费、通讯费'),
  expense('administrativeExpenses', /招待|餐费|吃饭|请客/, '业务招待费'),
  expense('administrativeExpenses', /差旅|交通|打车|加油/, '差旅费、交通费'),
  expense('administrativeExpenses', /维修/, '修理费'),
  expense('administrativeExpenses', /培训|会议|保险|咨询|审计/),
]

/** Of all expenses that a text could mean, the one that it names last: an office's rent is a rent. */
function expenseIn(text: string): { booking: Booking; end: number } | undefined {
  const named = bookings.flatMap((booking) => {
    const last = isExpense(booking.debit) ? [...text.matchAll(new RegExp(booking.pattern, 'g'))].at(-1) : undefined
    return last ? [{ booking, end: last.index + last[0].length }] : []
  })
  return named.sort((one, other) => other.end - one.end)[0]
}

/** What is bought to be sold or used for years, or comes back, costs nothing yet. */
const kept = /进货|存货|库存|原材料|(?:固定|无形)资产(?!.{0,4}(?:修|保养|保险))|(?<!其中)(?:押金|保证金)/

/** Money that comes in pays nothing: it is an expense coming back, or something that no rule knows. */
export function bookingOf(business: string): Booking | undefined {
  const first = bookings.find(({ pattern }) => pattern.test(business))
  const booking = first && isExpense(first.debit) ? expenseIn(business)?.booking : first
  if (booking && isExpense(booking.debit) && kept.test(business)) return undefined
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
  return settledBy(business, lines)
}

const person = '老板|股东|法人|经理|员工|同事|个人'
const advanced = new RegExp(
  `垫付|垫了|[代先]垫|自掏腰包|自己(?:先|掏|付|出|花|买)|(?<!给|为|替|帮|付|发放?|报销)(?:${person})(?!的?[工薪社]).{0,3}?(?:先|[用拿从刷][^,。;]{0,8}?)?(?:支付|付|掏|花|买|出钱|打车|加油|请客|吃饭)`,
)
/** The company owes it to whoever has paid, until it gives the money back. */
const isFromOwnPocket = (text: string): boolean =>
  advanced.test(text) && !/报销|还|(?:支付|付给?).{0,8}垫付?的|公司(?:账户|的?卡)|对公/.test(text)

/** None where the text names no usual expense. */
export const expenseRoleIn = (text: string): ChartRole | undefined => expenseIn(text)?.booking.debit

/** The account of an expense, from what was bought, and its part where it is divided. */
export const expenseFor = (text: string): string =>
  AccountCodes[expenseIn(text)?.booking.debit ?? 'administrativeExpenses']
export const partOf = (text: string): string => expenseIn(text)?.booking.part ?? ''
/** The usual names of that part, and where in the text its own word ends. */
export function partsNamed(text: string): { names: string[]; end: number } {
  const { booking, end = 0 } = expenseIn(text) ?? {}
  return { names: booking?.part?.split('、') ?? [], end }
}

/** The words by which a text names one of the usual businesses. */
export const businessesIn = (text: string): string[] => bookings.flatMap(({ pattern }) => pattern.exec(text)?.[0] ?? [])

const [cash, bank] = [/现金/, /银行(?!利息|手续费)|转账|微信|支付宝|[工农中建招交]行|从.{1,10}付/]
export const meansOfPayment = new RegExp(`${cash.source}|${bank.source}`)

const isMoney = ({ accountCode }: Line): boolean => plays({ code: accountCode }, 'cash', 'bank')

/** What an invoice has left to be paid. */
const isOwed = ({ accountCode, creditAmount }: Line): boolean =>
  creditAmount > 0 && accountCode.split('.')[0] === AccountCodes.payables

/** Cash in place of the bank account or the other way round, where only one of them takes part, or of what is owed. */
export function paidBy(text: string, lines: Line[]): Line[] {
  const till = cash.test(text) ? AccountCodes.cash : bank.test(text) ? AccountCodes.bank : undefined
  const isPaid = lines.some(isMoney) ? isMoney : isOwed
  if (!till || lines.filter(isPaid).length !== 1) return lines
  return lines.map((line) => (isPaid(line) ? { ...line, accountCode: till, accountName: text } : line))
}

/** Out of whose pocket or from where the money came, as far as a text says so. */
export const settledBy = (text: string, lines: Line[]): Line[] =>
  isFromOwnPocket(text)
    ? lines.map((line) =>
        line.creditAmount > 0 && isMoney(line) ? { ...line, accountCode: AccountCodes.otherPayables } : line,
      )
    : paidBy(text, lines)
