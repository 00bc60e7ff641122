/*
 * Checks what was entered for a bank reconciliation and reads the statement's balance as cents.
 * The validator collects codes from one check per topic and joins them with their messages. Its
 * balance check accepts exactly what `parseStatementBalance` can read, so a balance that passes
 * can also be parsed.
 */
import { isDay } from '../../dates.ts'
import { type Cents, parseAmount } from '../../money.ts'

export const ReconciliationInputMessages = {
  BANK_ACCOUNT_REQUIRED: '请选择银行账户',
  PERIOD_REQUIRED: '请输入有效的开始日期和结束日期',
  PERIOD_INVALID: '请输入有效的开始日期和结束日期',
  PERIOD_ORDER: '开始日期不能晚于结束日期',
  BALANCE_REQUIRED: '请输入银行对账单余额',
  BALANCE_INVALID: '请输入有效的银行对账单余额',
} as const
type ReconciliationInputCode = keyof typeof ReconciliationInputMessages

export interface ReconciliationInputError {
  code: ReconciliationInputCode
  message: string
}

interface ReconciliationInput {
  bankAccountId?: string | null | undefined
  periodStart: string
  periodEnd: string
  bankStatementBalance?: string | number | null | undefined
}

/**
 * Matches '1.5e3' and also '1e+21', the form in which String writes very large numbers.
 */
const exponent = /^[+-]?[\d.]+e[+-]?\d+$/i

/** What a person read off the bank's statement; undefined where it is no amount in whole cents. */
export function parseStatementBalance(text: string): Cents | undefined {
  const balance = text.trim()
  // Number spells an exponent out, '1.5e3' as '1500'; other text skips that detour and loses no
  // digits to floating point.
  return parseAmount(exponent.test(balance) ? String(Number(balance)) : balance)
}

/** At most one problem each of the account, the period and the balance, in this order. */
export function validateReconciliationInput(input: ReconciliationInput): ReconciliationInputError[] {
  // `??` keeps a balance of 0, which becomes '0' and passes; null and undefined become '' and end
  // as BALANCE_REQUIRED.
  const codes = [
    input.bankAccountId?.trim() ? undefined : ('BANK_ACCOUNT_REQUIRED' as const),
    periodProblem(input.periodStart.trim(), input.periodEnd.trim()),
    balanceProblem(String(input.bankStatementBalance ?? '')),
  ]
  return codes.flatMap((code) => (code ? { code, message: ReconciliationInputMessages[code] } : []))
}

function periodProblem(start: string, end: string): ReconciliationInputCode | undefined {
  if (!start || !end) return 'PERIOD_REQUIRED'
  if (!isDay(start) || !isDay(end)) return 'PERIOD_INVALID'
  return start > end ? 'PERIOD_ORDER' : undefined
}

function balanceProblem(text: string): ReconciliationInputCode | undefined {
  if (!text.trim()) return 'BALANCE_REQUIRED'
  return parseStatementBalance(text) === undefined ? 'BALANCE_INVALID' : undefined
}
