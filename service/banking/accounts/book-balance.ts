import type { Day } from '#domain/dates.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import { ownBalancesOn } from '../../ledgers/index.ts'
import type { bankAccounts } from '../tables.ts'

export type BankAccountRow = typeof bankAccounts.$inferSelect

type Booked = Pick<BankAccountRow, 'currency' | 'ledgerAccountId' | 'earlierLedgerAccountIds' | 'openingBalance'>

const ledgerAccountsOf = ({ ledgerAccountId, earlierLedgerAccountIds }: Booked): string[] => [
  ledgerAccountId,
  ...earlierLedgerAccountIds,
]

/** What the books say that bank accounts held at the end of a day, each in its own currency, in the order given. */
export async function bookBalancesOn(db: Db, accounts: readonly Booked[], day: Day): Promise<Cents[]> {
  const bookCurrency = await bookCurrencyOf(db)
  const isForeign = ({ currency }: Booked) => currency !== bookCurrency
  const foreign = accounts.filter(isForeign).flatMap(ledgerAccountsOf)
  const balances = await ownBalancesOn(db, accounts.flatMap(ledgerAccountsOf), foreign, day)
  return accounts.map((account) => {
    const booked = ledgerAccountsOf(account).map((id) => {
      const own = balances.get(id)
      return (isForeign(account) ? own?.currencies[account.currency] : own?.balance) ?? 0n
    })
    return sumOf(booked) + (isForeign(account) ? account.openingBalance : 0n)
  })
}

export async function bookBalanceOn(db: Db, account: Booked, day: Day): Promise<Cents> {
  const [balance = 0n] = await bookBalancesOn(db, [account], day)
  return balance
}
