import { and, arrayContains, eq, ne, sql } from 'drizzle-orm'
import { isBankLedgerAccount } from '#domain/banking/accounts/account.ts'
import { accounts, isLeaf } from '../../bookkeeping/tables.ts'
import { logAct } from '../../core/audit/audit.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import { announce, happening } from '../../core/events.ts'
import { refuse } from '../../core/refusal.ts'
import { bankAccounts } from '../tables.ts'
import type { BankAccountRow } from './book-balance.ts'

type Kind = Pick<BankAccountRow, 'id' | 'accountType' | 'currency' | 'ledgerAccountId'>

/** An active leaf below 1002 on which no other bank account's money is booked. Answers with its code. */
export async function checkLedgerAccount(db: Db, id: string, ledgerAccountId: string): Promise<string> {
  // Nobody opens an account below it meanwhile.
  const [account] = await db
    .select({ code: accounts.code, name: accounts.name, isActive: accounts.isActive, is_leaf: isLeaf })
    .from(accounts)
    .where(eq(accounts.id, ledgerAccountId))
    .for('share')
  if (!account) throw refuse(422, 'BANK_LEDGER_ACCOUNT', '所选科目不存在或已被删除，请刷新科目后重新选择')
  const title = `${account.code} ${account.name}`
  if (!account.isActive || !isBankLedgerAccount(account)) {
    throw refuse(422, 'BANK_LEDGER_ACCOUNT', `科目“${title}”不能用于银行账户，请选择 1002 下已启用的末级科目`)
  }
  const [holder] = await db
    .select({ name: bankAccounts.accountName })
    .from(bankAccounts)
    .where(and(ne(bankAccounts.id, id), eq(bankAccounts.ledgerAccountId, ledgerAccountId)))
  if (holder) {
    throw refuse(
      409,
      'BANK_LEDGER_ACCOUNT_TAKEN',
      `科目“${title}”已对应银行账户“${holder.name}”，请选择或新建其他明细科目`,
    )
  }
  await letGo(db, id, ledgerAccountId)
  return account.code
}

/** The money on one of its ledger accounts turned out to be another's. */
export const ledgerAccountLost = happening<{ bankAccountId: string }>()

/** Another bank account that was bound to it before was so by mistake: the money there is none of its own. */
async function letGo(db: Db, id: string, ledgerAccountId: string): Promise<void> {
  const { earlierLedgerAccountIds: earlier } = bankAccounts
  const released = await db
    .update(bankAccounts)
    .set({ earlierLedgerAccountIds: sql`array_remove(${earlier}, ${ledgerAccountId}::uuid)` })
    .where(and(ne(bankAccounts.id, id), arrayContains(earlier, [ledgerAccountId])))
    .returning({ id: bankAccounts.id, name: bankAccounts.accountName })
  for (const account of released) {
    await logAct(db, {
      action: 'update',
      entityType: 'bank_account',
      entityId: account.id,
      entityDescription: account.name,
      oldValues: { ledger_account_id: ledgerAccountId },
    })
    await announce(db, ledgerAccountLost, { bankAccountId: account.id })
  }
}

/**
 * A company begins on 1002 itself, and moves its first account below it when it opens a second: what was booked before
 * stays that account's. So does what its lines are matched with. Otherwise the first choice was a mistake. Answers with
 * the ledger accounts on which its money was booked earlier.
 */
export async function bindAnew(
  db: Db,
  { id, ledgerAccountId: old, earlierLedgerAccountIds: earlier }: BankAccountRow,
  ledgerAccountId: string,
  isMatched: boolean,
): Promise<string[]> {
  if (ledgerAccountId === old) return earlier
  const code = await checkLedgerAccount(db, id, ledgerAccountId)
  const [before] = await db.select({ code: accounts.code }).from(accounts).where(eq(accounts.id, old))
  const isAbove = before !== undefined && code.startsWith(`${before.code}.`)
  return [...earlier, ...(isAbove || isMatched ? [old] : [])].filter((id) => id !== ledgerAccountId)
}

/**
 * A company may divide 1002 before it sets up any bank account here. What was booked above until then is money of the
 * basic account, the first that every company opens, unless another one has it already.
 */
export async function unclaimedAbove(db: Db, { id, accountType, currency, ledgerAccountId }: Kind): Promise<string[]> {
  if (accountType !== 'basic' || currency !== (await bookCurrencyOf(db))) return []
  const { rows } = await db.execute<{ id: string }>(sql`
    select above.id from accounts above join accounts own on own.id = ${ledgerAccountId}
    where own.code like above.code || '.%' and not exists (
      select from bank_accounts other
      where other.id <> ${id} and above.id = any(other.ledger_account_id || other.earlier_ledger_account_ids))`)
  return rows.map((row) => row.id)
}
