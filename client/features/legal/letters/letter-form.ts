import type { Day } from '#domain/dates.ts'
import type { DemandLetterForm } from '#domain/legal/letters/inputs.ts'
import { interestOn, shareOfPercent } from '#domain/legal/letters/interest.ts'
import type { DeliveryMethod, LetterNumber } from '#domain/legal/letters/kinds.ts'
import { type Cents, parseAmount, toDecimal } from '#domain/money.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** What the wizard's fields hold. */
export interface LetterValues {
  debtor_name: string
  debtor_legal_rep: string
  debtor_address: string
  principal: string
  debt_reason: string
  contract_number: string
  invoice_number: string
  due_date: string
  /** Of the last instalment of the same debt, where a contract tells it. */
  last_due_date: string
  interest_start_date: string
  /** In per cent. */
  interest_rate: string
  interest: string
  letter_number: LetterNumber
  payment_due_date: string
  creditor_bank: string
  creditor_account: string
  creditor_account_name: string
  delivery_method: DeliveryMethod
}

export const emptyLetter = (company: Workspace | null): LetterValues => ({
  debtor_name: '',
  debtor_legal_rep: '',
  debtor_address: '',
  principal: '',
  debt_reason: '',
  contract_number: '',
  invoice_number: '',
  due_date: '',
  last_due_date: '',
  interest_start_date: '',
  interest_rate: '',
  interest: '',
  letter_number: 1,
  payment_due_date: '',
  creditor_bank: company?.invoice_bank_name ?? '',
  creditor_account: company?.invoice_bank_account ?? '',
  creditor_account_name: company?.name ?? '',
  delivery_method: 'ems',
})

const debtOf = ({ principal, interest_rate, interest_start_date }: LetterValues) => ({
  principal: parseAmount(principal),
  interest_rate: interest_rate ? shareOfPercent(interest_rate) : undefined,
  interest_start_date: interest_start_date || undefined,
})

export const estimateOf = (values: LetterValues, today: Day): Cents => interestOn(debtOf(values), today)

/** What is typed counts, else what the rate gives until today. */
export const interestOf = (values: LetterValues, today: Day): Cents =>
  parseAmount(values.interest) ?? estimateOf(values, today)

/** As it is sent, without what was left empty. The interest is fixed here, so that letter and record agree. */
export function letterBody(values: LetterValues, today: Day) {
  const { letter_number, ...texts } = values
  const sent = { ...texts, interest_rate: debtOf(values).interest_rate, interest: toDecimal(interestOf(values, today)) }
  const filled = Object.fromEntries(Object.entries(sent).filter(([, text]) => text))
  return { ...filled, letter_number } as typeof sent & { letter_number: LetterNumber }
}

/** For the paper that fills while one types. */
export const unfinishedLetter = (values: LetterValues): DemandLetterForm => ({
  ...values,
  ...debtOf(values),
  debtor_name: values.debtor_name || '________________',
  debt_reason: values.debt_reason || '________',
  principal: parseAmount(values.principal),
  interest: parseAmount(values.interest),
  payment_due_date: values.payment_due_date || undefined,
  due_date: values.due_date || undefined,
  last_due_date: values.last_due_date || undefined,
})

/** A rate as it may be typed, key by key. */
export const isRateText = (text: string): boolean => /^\d*\.?\d*$/.test(text)
