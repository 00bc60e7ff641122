import { type Cents, convertToBook, parseAmount, sumOf } from '../money.ts'
import { plays } from './chart-roles.ts'

export const VoucherStatusLabels = {
  draft: '草稿',
  pending_review: '待审核',
  approved: '已审核',
  posted: '已过账',
  rejected: '已拒绝',
  voided: '已作废',
} as const
export type VoucherStatus = keyof typeof VoucherStatusLabels

export const VoucherSourceBadges = {
  ai_sentence: { label: '智能记账', byAi: true },
  ocr_invoice: { label: '发票生成', byAi: true },
  ocr_bank: { label: '银行对账', byAi: true },
  manual: { label: '手工录入', byAi: false },
  auto_generated: { label: '期末结转', byAi: false },
  import: { label: '批量导入', byAi: false },
  /** Wages, claims, goods: another record has booked itself. */
  business: { label: '业务单据', byAi: false },
} as const
export type VoucherSource = keyof typeof VoucherSourceBadges
export const VoucherSources = Object.keys(VoucherSourceBadges) as VoucherSource[]

/** Transfers of profit are `closing`: statements of income leave them out. */
export const VoucherTypes = ['general', 'closing', 'opening'] as const
export type VoucherType = (typeof VoucherTypes)[number]

const isRunningProfit = (code: string): boolean => plays({ code }, 'yearProfit')
const isIncome = (code: string): boolean => /^[56]/.test(code)

/** By its accounts: income and costs against the running profit are a transfer, also when a person typed it. */
export const voucherTypeOf = (codes: readonly string[]): VoucherType =>
  codes.some(isRunningProfit) && codes.some(isIncome) && codes.every((code) => isRunningProfit(code) || isIncome(code))
    ? 'closing'
    : 'general'

/** Each step of a voucher's way, from one status to the next. */
export const VoucherSteps = {
  submit: { from: 'draft', to: 'pending_review' },
  approve: { from: 'pending_review', to: 'approved' },
  reject: { from: 'pending_review', to: 'rejected' },
  post: { from: 'approved', to: 'posted' },
  /** Only drafts can be edited, and that is what unposting is for. */
  unpost: { from: 'posted', to: 'draft' },
} as const satisfies Record<string, { from: VoucherStatus; to: VoucherStatus }>
export type VoucherStep = keyof typeof VoucherSteps

export const EditableStatuses: readonly VoucherStatus[] = ['draft', 'rejected']
export const isEditable = (status: VoucherStatus): boolean => EditableStatuses.includes(status)

export const ManualEntryValidationMessages = {
  DESCRIPTION_REQUIRED: '请填写凭证摘要',
  LINES_REQUIRED: '请至少填写两条完整分录行',
  ACCOUNT_REQUIRED: '请选择分录科目',
  NEGATIVE_AMOUNT: '借方和贷方金额不能为负数',
  BOTH_SIDES: '同一行不能同时填写借方和贷方金额',
  RATE_REQUIRED: '请为外币分录选择适用汇率',
  AMOUNT_REQUIRED: '请填写借方或贷方金额',
  NOT_BALANCED: '借贷不平衡：借方合计必须等于贷方合计',
} as const
export type ManualEntryProblemCode = keyof typeof ManualEntryValidationMessages

export interface ManualEntryProblem {
  code: ManualEntryProblemCode
  message: string
  /** Position among the lines that aren't blank. */
  line?: number
}

/** A line as a person types it; what is no amount counts as none. */
export interface TypedLine {
  account_id: string
  debit_amount: string
  credit_amount: string
  /** Empty on lines in the currency of the books. */
  transaction_currency?: string
  transaction_debit?: string
  transaction_credit?: string
  exchange_rate_id?: string
}

/** An account that somebody has chosen by `code` and that has others below it by now; its id goes on with the first. */
export const isDividedSince = (code: string | undefined, present: string): boolean =>
  code !== undefined && code !== '' && present.startsWith(`${code}.`)

const typedAmount = (text: string): Cents => parseAmount(text) ?? 0n

export const debitOf = (line: TypedLine): Cents => typedAmount(line.debit_amount)
export const creditOf = (line: TypedLine): Cents => typedAmount(line.credit_amount)

/** A foreign amount that waits for its rate isn't nothing: dropping the line would lose it. */
export const isBlankEntryLine = (line: TypedLine): boolean =>
  line.account_id.trim() === '' &&
  [line.debit_amount, line.credit_amount, line.transaction_debit, line.transaction_credit].every(
    (amount = '') => typedAmount(amount) === 0n,
  )

/** What a foreign line is worth in the currency of the books. */
export const bookAmountsOf = (line: TypedLine, rate: string): { debit: Cents; credit: Cents } => ({
  debit: convertToBook(typedAmount(line.transaction_debit ?? ''), rate),
  credit: convertToBook(typedAmount(line.transaction_credit ?? ''), rate),
})

export const totalsOf = (lines: readonly TypedLine[]): { debit: Cents; credit: Cents } => ({
  debit: sumOf(lines.map(debitOf)),
  credit: sumOf(lines.map(creditOf)),
})

const problem = (code: ManualEntryProblemCode, line?: number): ManualEntryProblem => ({
  code,
  message: ManualEntryValidationMessages[code],
  ...(line === undefined ? {} : { line }),
})

export function validateManualEntryLine(line: TypedLine, position: number): ManualEntryProblem[] {
  const [debit, credit] = [debitOf(line), creditOf(line)]
  return [
    ...(line.account_id.trim() === '' ? [problem('ACCOUNT_REQUIRED', position)] : []),
    ...(debit < 0n || credit < 0n ? [problem('NEGATIVE_AMOUNT', position)] : []),
    ...(debit > 0n && credit > 0n ? [problem('BOTH_SIDES', position)] : []),
    ...(line.transaction_currency && !line.exchange_rate_id ? [problem('RATE_REQUIRED', position)] : []),
  ]
}

/** The rules of a voucher, for the form and the service alike. */
export function validateManualEntry(description: string, lines: readonly TypedLine[]): ManualEntryProblem[] {
  const problems = description.trim() === '' ? [problem('DESCRIPTION_REQUIRED')] : []
  const filled = lines.filter((line) => !isBlankEntryLine(line))
  if (filled.length < 2) return [...problems, problem('LINES_REQUIRED')]
  const wrongLines = filled.flatMap(validateManualEntryLine)
  if (wrongLines.length > 0) return [...problems, ...wrongLines]
  const { debit, credit } = totalsOf(filled)
  if (debit === 0n && credit === 0n) return [...problems, problem('AMOUNT_REQUIRED')]
  return debit === credit ? problems : [...problems, problem('NOT_BALANCED')]
}
