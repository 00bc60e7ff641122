import { plays } from '../../bookkeeping/chart-roles.ts'
import type { JurisdictionCode } from '../../jurisdictions/index.ts'
import type { Option } from '../../options.ts'

export const BankAccountTypes = ['basic', 'general', 'special', 'temporary'] as const
export type BankAccountType = (typeof BankAccountTypes)[number]

export interface BankAccount {
  id: string
  account_name: string
  bank_name: string
  account_number: string
  account_type: BankAccountType
  currency: string
  /** A leaf below 1002 that is this account's alone. */
  ledger_account_id: string
  /** As it was typed, moved on by the lines imported since. */
  current_balance: string
  /** What the books say that it holds today, in its own currency. */
  book_balance: string
  account_holder: string | null
  opening_date: string | null
  description: string | null
  /** When a bank statement was last imported. */
  last_sync_at: string | null
  is_active: boolean
  unmatched_count: number
}

const mainland = ['基本户', '一般户', '专用户', '临时户'] as const
const elsewhere = ['主要运营账户', '一般运营账户', '专用账户', '临时账户'] as const

/** A workspace without a jurisdiction is one of the mainland. */
export const bankAccountTypeOptions = (jurisdiction: JurisdictionCode = 'CN'): Option<BankAccountType>[] =>
  BankAccountTypes.map((value, index) => ({
    value,
    label: (jurisdiction === 'CN' ? mainland : elsewhere)[index] ?? value,
  }))

/** Whether a bank account can stand on it: 1002 itself, while nothing is below it, or a leaf of its branch. */
export const isBankLedgerAccount = ({ code, is_leaf }: { code: string; is_leaf?: boolean | undefined }): boolean =>
  plays({ code: code.trim() }, 'bank') && is_leaf !== false
