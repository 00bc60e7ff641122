import { eq } from 'drizzle-orm'
import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import type { AutoBankAccount } from '#domain/workspaces/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { openSubAccount } from '../../bookkeeping/index.ts'
import { accounts } from '../../bookkeeping/tables.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { bankAccounts } from '../tables.ts'
import { unclaimedAbove } from './ledger-account.ts'
import { holdBankAccounts, plainAccountNumber } from './save-account.ts'

/** Company accounts have 9 to 32 digits, which are never all the same. */
const looksRight = (number: string): boolean => /^\d{9,32}$/.test(number) && !/^(\d)\1+$/.test(number)

/**
 * Opens the company's basic account in the books when its number is entered in the profile: once per number, with a
 * ledger account of its own.
 */
export async function openBasicAccount(db: Db, company: Workspace, now: Date): Promise<AutoBankAccount | undefined> {
  const number = plainAccountNumber(company.invoice_bank_account ?? '').replaceAll('-', '')
  if (!number) return undefined
  if (!looksRight(number)) return { created: false, skipped_reason: 'invalid_account_number' }
  await holdBankAccounts(db)
  const known = await db.select({ number: bankAccounts.accountNumber }).from(bankAccounts)
  if (known.some((account) => account.number === number)) return { created: false, skipped_reason: 'already_exists' }
  const bankName = company.invoice_bank_name ?? '基本户'
  await moveBelow(db, company.id)
  const ledgerAccountId = await openSubAccount(db, company.id, AccountCodes.bank, `${bankName}（${number.slice(-4)}）`)
  if (!ledgerAccountId) return { created: false, skipped_reason: 'no_ledger_account' }
  const account = {
    id: newId(now.getTime()),
    accountType: 'basic',
    currency: company.jurisdiction_profile.functional_currency,
    ledgerAccountId,
  } as const
  await db.insert(bankAccounts).values({
    workspaceId: company.id,
    ...account,
    accountName: company.legal_name ?? company.name,
    bankName,
    accountNumber: number,
    earlierLedgerAccountIds: await unclaimedAbove(db, account),
    accountHolder: company.legal_name,
    createdAt: now,
    updatedAt: now,
  })
  await logAct(db, {
    action: 'create',
    entityType: 'bank_account',
    entityId: account.id,
    entityDescription: company.legal_name ?? company.name,
  })
  return { created: true }
}

/** An account that is booked on 1002 itself gets one of its own below it, or the next one would take over its money. */
async function moveBelow(db: Db, workspaceId: string): Promise<void> {
  const [holder] = await db
    .select({ name: bankAccounts.accountName })
    .from(bankAccounts)
    .innerJoin(accounts, eq(accounts.id, bankAccounts.ledgerAccountId))
    .where(eq(accounts.code, AccountCodes.bank))
  if (holder) await openSubAccount(db, workspaceId, AccountCodes.bank, holder.name)
}
