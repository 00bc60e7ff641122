import { type Cents, formatAmount, formatFigure, parseAmount } from '../money.ts'

/** A line as a form holds it, or as it was saved. */
export interface ClaimLine {
  category_id?: string | null
  expense_date?: string | null
  amount?: string | number | null
  description?: string | null
  attachment_urls?: readonly string[]
}

/** By these words somebody asks for a new claim: what was paid is then no voucher yet. */
export const newClaim =
  /(?:新增|新建|创建|添加|填写?|写|做|录入?|开)(?:一?[张份个笔])?(?:新的)?报销单|(?:我|^|(?<=[,。;\s]))(?:[要想]|申请)报销/

const messages = {
  TITLE_REQUIRED: '请输入报销单标题',
  ITEM_REQUIRED: '请至少填写一项费用',
  ITEM_AMOUNT_INVALID: '请输入有效金额',
  ITEM_CATEGORY_REQUIRED: '请选择费用类别',
  ITEM_DATE_REQUIRED: '请选择费用日期',
} as const
type IssueCode = keyof typeof messages

export interface ExpenseClaimIssue {
  code: IssueCode
  message: string
  /** Where the line stands among all of them, blank ones included. */
  itemIndex?: number
}

const isFilled = (text: unknown): boolean => typeof text === 'string' && text.trim() !== ''

/** What is no amount counts as nothing. */
export const amountOf = ({ amount }: ClaimLine): Cents => parseAmount(String(amount ?? '')) ?? 0n

/** A line that has only its invoice isn't blank: the file would be lost without a word. */
export const isBlankClaimItem = (line: ClaimLine): boolean =>
  !isFilled(line.category_id) && !isFilled(line.description) && amountOf(line) <= 0n && !line.attachment_urls?.length

export const dropBlankClaimItems = <Line extends ClaimLine>(lines: readonly Line[]): Line[] =>
  lines.filter((line) => !isBlankClaimItem(line))

export function validateExpenseClaimItem(line: ClaimLine, itemIndex?: number): ExpenseClaimIssue[] {
  if (isBlankClaimItem(line)) return []
  const codes: IssueCode[] = []
  if (amountOf(line) <= 0n) codes.push('ITEM_AMOUNT_INVALID')
  if (!isFilled(line.category_id)) codes.push('ITEM_CATEGORY_REQUIRED')
  if (!isFilled(line.expense_date)) codes.push('ITEM_DATE_REQUIRED')
  return codes.map((code) => ({ code, message: messages[code], ...(itemIndex !== undefined && { itemIndex }) }))
}

interface WrittenClaim {
  title?: string | null
  items: readonly ClaimLine[]
}

export function validateExpenseClaim({ title, items }: WrittenClaim): ExpenseClaimIssue[] {
  const named: ExpenseClaimIssue[] = isFilled(title)
    ? []
    : [{ code: 'TITLE_REQUIRED', message: messages.TITLE_REQUIRED }]
  if (items.every(isBlankClaimItem)) return [...named, { code: 'ITEM_REQUIRED', message: messages.ITEM_REQUIRED }]
  return [...named, ...items.flatMap(validateExpenseClaimItem)]
}

/** A claim read from papers may lack its currency, which isn't guessed. */
export function formatClaimAmount(value: string | number | null | undefined, currency: string | null = 'CNY'): string {
  const amount = parseAmount(String(value ?? ''))
  if (/^[A-Z]{3}$/.test(currency ?? '')) return amount === undefined ? '—' : formatAmount(amount, currency ?? undefined)
  return `币种待确认 ${amount === undefined ? '—' : formatFigure(amount)}`
}
