import { type BankAccountType, BankAccountTypes } from './account.ts'

/** What a pasted text says of an account; null for what it doesn't say. */
export interface ParsedBankAccount {
  account_name: string | null
  bank_name: string | null
  account_number: string | null
  account_type: BankAccountType | null
  account_holder: string | null
}

/** A model's answer, whatever it looks like. */
export function normalizeParsedBankAccount(value: unknown): ParsedBankAccount {
  const given = typeof value === 'object' && value !== null && !Array.isArray(value) ? value : {}
  const textOf = (name: keyof ParsedBankAccount): string | null => {
    const text: unknown = Object.hasOwn(given, name) ? given[name as keyof typeof given] : null
    return typeof text === 'string' ? text.trim() || null : null
  }
  const type = textOf('account_type')
  return {
    account_name: textOf('account_name'),
    bank_name: textOf('bank_name'),
    account_number: textOf('account_number'),
    account_type: BankAccountTypes.find((known) => known === type) ?? null,
    account_holder: textOf('account_holder'),
  }
}
