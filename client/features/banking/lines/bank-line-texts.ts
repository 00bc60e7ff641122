import { momentText } from '#client/ui/moment.tsx'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import type { BankTransaction } from '#domain/banking/lines/api.ts'
import { formatBankAmount } from '../bank-data.ts'

/** How lines of bank statements are written, on screens and in files. */
export const bankLineTexts = (accounts: readonly BankAccount[] = []) => {
  const accountOf = (line: BankTransaction) => accounts.find(({ id }) => id === line.bank_account_id)
  const amount = (line: BankTransaction) =>
    formatBankAmount(line.amount, line.currency || accountOf(line)?.currency || 'CNY')
  return {
    account: (line: BankTransaction) => accountOf(line)?.account_name ?? '未知账户',
    day: (line: BankTransaction) => momentText(line.transaction_date.slice(0, 10), 'day'),
    amount,
    signedAmount: (line: BankTransaction) => `${line.transaction_type === 'debit' ? '-' : '+'}${amount(line)}`,
  }
}
export type BankLineTexts = ReturnType<typeof bankLineTexts>
