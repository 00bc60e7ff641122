import type { SpokenPayment } from '#domain/agent/conversations/records.ts'
import { AccountCodes, type ChartRole, isExpense, plays } from '#domain/bookkeeping/chart-roles.ts'
import { endOf, tokensIn } from '#domain/bookkeeping/spoken/tokens.ts'
import type { Purpose } from '#domain/bookkeeping/spoken/words.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import type { NotedVoucher } from '../../agent/index.ts'
import type { Slot } from '../drafts.ts'
import type { Payment } from './payment.ts'

export type Line = NotedVoucher['lines'][number]

/** On which account a payment is booked, beside the money; nothing where only the person can tell. */
function accountOf({ purposes, way, isRefund }: Payment): Pick<Line, 'accountCode' | 'accountName'> | undefined {
  const [{ code, paid, received, part } = {}, another] = purposes as [Purpose?, Purpose?]
  if (another || !way) return undefined
  if (code) return { accountCode: code }
  const regained = way === 'in' && paid && isExpense(paid) ? paid : undefined
  const role = isRefund ? regained : way === 'in' ? received : paid
  return role && { accountCode: AccountCodes[role], ...(part && isExpense(role) && { accountName: part }) }
}

/** What is still to be told before the words make a voucher. */
export const openIn = (payment: Payment, { amount, tax, asksTax, bank, text }: SpokenPayment): Slot[] => {
  const open: Partial<Record<Slot, boolean>> = {
    amount: !amount,
    business_type: !payment.way,
    tax_amount: asksTax && !(Number(tax) >= 0 && Number(tax) < Number(amount)),
    bank_account: meansIn(text).length > 1 && !isTransfer(payment) && !bank,
    account: payment.way !== undefined && !accountOf(payment),
  }
  return (Object.keys(open) as Slot[]).filter((slot) => open[slot])
}

/** Between the till and the bank: both are named. */
const isTransfer = ({ purposes: [purpose] }: Payment): boolean =>
  purpose?.paid === 'cash' || purpose?.received === 'cash'

export function linesOf(payment: Payment, said: SpokenPayment): Line[] {
  const account = accountOf(payment)
  if (!account || openIn(payment, said).length > 0) return []
  const { amount, tax, text, bank, owedOn } = said
  const total = parseAmount(amount ?? '') ?? 0n
  const deducted = parseAmount(tax ?? '') ?? 0n
  const line = (side: Pick<Line, 'accountCode' | 'accountName'>, debit: bigint, credit: bigint): Line => ({
    ...side,
    debitAmount: Number(toDecimal(debit)),
    creditAmount: Number(toDecimal(credit)),
  })
  const role: ChartRole = payment.isAdvanced && !isTransfer(payment) ? 'otherPayables' : 'bank'
  const money = { accountCode: owedOn ?? AccountCodes[role] }
  const lines =
    payment.way === 'in'
      ? [line(money, total, 0n), line(account, 0n, total)]
      : [
          line(account, total - deducted, 0n),
          ...(deducted > 0n ? [line({ accountCode: AccountCodes.taxes, accountName: '进项税额' }, deducted, 0n)] : []),
          line(money, 0n, total),
        ]
  const means = bank ?? text
  const paid = isTransfer(payment) ? lines : paidBy(means, lines)
  return bank || isTransfer(payment) ? namedAs(means, paid) : paid
}

/** The bank account that a text names, by its code or name. */
const namedAs = (text: string, lines: Line[]): Line[] =>
  lines.map((line) => (line.accountCode === AccountCodes.bank ? { ...line, accountName: text } : line))

/** How something was paid, as far as a text says so. */
export const meansIn = (text: string): ('cash' | 'bank')[] => [
  ...new Set(
    tokensIn(text).flatMap(({ kind, text: word }) =>
      kind === 'cash' || kind === 'bank' ? kind : word === '转账' ? ('bank' as const) : [],
    ),
  ),
]

const isMoney = ({ accountCode }: Line): boolean => plays({ code: accountCode }, 'cash', 'bank')

/** What an invoice has left to be paid. */
const isOwed = ({ accountCode, creditAmount }: Line): boolean =>
  creditAmount > 0 && accountCode.split('.')[0] === AccountCodes.payables

/** Cash in place of the bank account or the other way round, where only one of them takes part, or of what is owed. */
export function paidBy(text: string, lines: Line[]): Line[] {
  const [till] = meansIn(text)
  const isPaid = lines.some(isMoney) ? isMoney : isOwed
  if (!till || lines.filter(isPaid).length !== 1) return lines
  return lines.map((line) => (isPaid(line) ? { ...line, accountCode: AccountCodes[till], accountName: text } : line))
}

/** The expense that a text names last, and where its word ends: an office's rent is a rent. */
function expenseIn(text: string): (Purpose & { end: number }) | undefined {
  const token = tokensIn(text).findLast(({ purpose }) => purpose?.paid && isExpense(purpose.paid))
  return token && { ...token.purpose, end: endOf(token) }
}

/** None where the text names no usual expense. */
export const expenseRoleIn = (text: string): ChartRole | undefined => expenseIn(text)?.paid
/** The account of an expense, from what was bought, and its part where it is divided. */
export const expenseFor = (text: string): string => AccountCodes[expenseRoleIn(text) ?? 'administrativeExpenses']
export const partOf = (text: string): string => expenseIn(text)?.part ?? ''
/** The usual names of that part, and where in the text its own word ends. */
export function partsNamed(text: string): { names: string[]; end: number } {
  const { part, end = 0 } = expenseIn(text) ?? {}
  return { names: part?.split('、') ?? [], end }
}
