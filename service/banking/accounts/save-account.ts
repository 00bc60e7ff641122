/*
 * Creates, changes and removes bank accounts. Creating and changing first take the company-wide
 * hold, then check the number and the ledger account, and write last; without the hold two
 * requests could both find the same number free. Changing and removing also lock the row itself.
 * Both writers read the account again at the end, so that the answer carries the computed
 * balances.
 */
import { and, eq, ne, sql } from 'drizzle-orm'
import type { z } from 'zod'
import type { BankAccount } from '#domain/banking/accounts/account.ts'
import type { BankAccountFormSchema } from '#domain/banking/accounts/account-form.ts'
import { toCents } from '#domain/money.ts'
import { vouchers } from '../../bookkeeping/tables.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound, refuse } from '../../core/refusal.ts'
import { bankAccounts, bankTransactions } from '../tables.ts'
import type { BankAccountRow } from './book-balance.ts'
import { bindAnew, checkLedgerAccount, unclaimedAbove } from './ledger-account.ts'
import { readBankAccount, typedFields } from './read-accounts.ts'

type Form = z.output<typeof BankAccountFormSchema>

const fieldsOf = (form: Form) => ({
  ...typedFields.toRow(form),
  accountNumber: plainAccountNumber(form.account_number),
  accountHolder: form.account_holder?.trim() || null,
  openingDate: form.opening_date || null,
  description: form.description?.trim() || null,
})

/**
 * Full-width digits become ordinary ones and spaces go: “６２２２ ０２００” gives “62220200”. Hyphens
 * stay. Numbers are stored and compared in this form, so a search has to bring its number into it
 * first.
 */
export const plainAccountNumber = (typed: string): string => typed.normalize('NFKC').replace(/\s/g, '')

/** Numbers and ledger accounts are taken one after the other. */
export const holdBankAccounts = (db: Db) => hold(db, 'bank accounts')

export async function createBankAccount(db: Db, workspaceId: string, form: Form, now: Date): Promise<BankAccount> {
  await holdBankAccounts(db)
  // The id exists before the row does because the checks leave out the account's own id. No row
  // has this one yet, so they look at all accounts.
  const id = newId(now.getTime())
  const fields = fieldsOf(form)
  await checkNumber(db, id, fields)
  await checkLedgerAccount(db, id, fields.ledgerAccountId)
  const currentBalance = toCents(form.current_balance || '0')
  await db.insert(bankAccounts).values({
    workspaceId,
    id,
    ...fields,
    currentBalance,
    // The form begins with zero. Nobody has typed a balance then, and every line counts.
    balanceDay: currentBalance === 0n ? null : await companyDay(db, now),
    earlierLedgerAccountIds: await unclaimedAbove(db, { id, ...fields }),
    createdAt: now,
    updatedAt: now,
  })
  return readBankAccount(db, id, now)
}

export async function changeBankAccount(
  db: Db,
  accountId: string,
  form: Form,
  now: Date,
): Promise<{ before: BankAccount; after: BankAccount }> {
  await holdBankAccounts(db)
  const row = await lockBankAccount(db, accountId)
  // Read under the lock and before the update: it serves as the old state for the audit and as the
  // balance to compare with.
  const before = await readBankAccount(db, row.id, now)
  const fields = fieldsOf(form)
  await checkNumber(db, row.id, fields)
  const lines = await linesOf(db, row.id)
  const hasOtherCurrency = fields.currency !== row.currency
  if (hasOtherCurrency && lines.all > 0) {
    throw refuse(409, 'BANK_ACCOUNT_CURRENCY_FIXED', '该账户已有银行流水，不能更改币种；请为其他币种另建账户')
  }
  // Matched lines keep the old ledger account among the earlier ones even where the new one isn't
  // below it.
  const earlier = await bindAnew(db, row, fields.ledgerAccountId, lines.matched > 0)
  const unclaimed = await unclaimedAbove(db, { id: row.id, ...fields })
  // Both lists may name the same account. When a basic account moves from 1002 to 1002.01, each
  // can bring 1002, and the set keeps it once.
  const earlierLedgerAccountIds = [...new Set([...earlier, ...unclaimed])]

  // A missing balance keeps the current one, while an empty field means zero.
  const currentBalance = toCents((form.current_balance ?? before.current_balance) || '0')
  // Compared in cents with the balance as shown, which includes the lines. Sending that back
  // unchanged therefore doesn't count as typing, and the stored balance and its day stay. A new
  // currency sets both afresh even if the figure is the same.
  const isTyped = currentBalance !== toCents(before.current_balance) || hasOtherCurrency
  const changed = {
    ...fields,
    earlierLedgerAccountIds,
    ...(isTyped && { currentBalance, balanceDay: await companyDay(db, now) }),
  }
  await db
    .update(bankAccounts)
    .set({ ...changed, updatedAt: now })
    .where(eq(bankAccounts.id, row.id))
  return { before, after: await readBankAccount(db, row.id, now) }
}

/** Its lines and records go with it. Vouchers made for a line stay, and forget it. */
export async function removeBankAccount(db: Db, accountId: string, now: Date): Promise<BankAccount> {
  const { id } = await lockBankAccount(db, accountId)
  const account = await readBankAccount(db, id, now)
  // Finds the vouchers through the account's lines, so it works only while those exist: the
  // vouchers must be released before the account is deleted.
  const madeForIt = sql`bank_transaction_id in (select id from bank_transactions where bank_account_id = ${id})`
  // Locked in the order of their ids, so that two transactions that lock vouchers this way can't
  // block each other in a circle.
  await db.select({ id: vouchers.id }).from(vouchers).where(madeForIt).orderBy(vouchers.id).for('update')
  await db.update(vouchers).set({ bankTransactionId: null }).where(madeForIt)
  await db.delete(bankAccounts).where(eq(bankAccounts.id, id))
  return account
}

/** Whoever imports, changes or removes holds the account, so that they wait for each other. */
export async function lockBankAccount(db: Db, accountId: string): Promise<BankAccountRow> {
  const id = existingId(accountId, '银行账户')
  const [row] = await db.select().from(bankAccounts).where(eq(bankAccounts.id, id)).for('update')
  if (!row) throw notFound('银行账户')
  return row
}

/**
 * Counting a column skips nulls, so matched covers just the lines that have a journal entry.
 */
async function linesOf(db: Db, id: string): Promise<{ all: number; matched: number }> {
  const [lines] = await db
    .select({
      all: sql<number>`count(*)::int`,
      matched: sql<number>`count(${bankTransactions.matchedJournalEntryId})::int`,
    })
    .from(bankTransactions)
    .where(eq(bankTransactions.bankAccountId, id))
  return lines ?? { all: 0, matched: 0 }
}

/**
 * One number may stand once per currency: a CNY and a USD account can share it, two CNY accounts
 * can't.
 */
async function checkNumber(db: Db, id: string, { accountNumber, currency }: ReturnType<typeof fieldsOf>) {
  const [holder] = await db
    .select({ name: bankAccounts.accountName })
    .from(bankAccounts)
    .where(
      and(eq(bankAccounts.accountNumber, accountNumber), eq(bankAccounts.currency, currency), ne(bankAccounts.id, id)),
    )
  if (!holder) return
  throw refuse(
    409,
    'BANK_ACCOUNT_EXISTS',
    `账号 ${accountNumber} 的 ${currency} 账户已存在（${holder.name}），请核对账号或币种`,
  )
}
