/*
 * Fills a company in a temporary database and reads it back through the service's own functions,
 * since the sample writes its rows directly into the tables. It compares the count, the statuses,
 * the numbering and the balance of debit and credit with what the service reports.
 */
import { expect, it } from 'vitest'
import { levelOfAccount } from '#domain/bookkeeping/accounts.ts'
import { sumOf, toCents } from '#domain/money.ts'
import { previewNextNumber } from '#service/bookkeeping/numbers.ts'
import { listVouchers } from '#service/bookkeeping/read-vouchers.ts'
import { readSettings } from '#service/core/settings.ts'
import { accountBalances } from '#service/ledgers/balances.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { openProductDatabase } from '../product-database.ts'
import { ensurePerson, fillWorkspace } from './fill.ts'

it('fills a company whose books the service reads like those that people keep', async () => {
  const folder = temporaryFolder('sample')
  const database = await openProductDatabase(readSettings({ DATA_DIR: folder.path }))
  try {
    const { id: userId } = await ensurePerson(database, { email: 'sample@example.com', password: 'long enough' })
    const now = new Date('2027-01-05T04:00:00Z')
    const workspaceId = await fillWorkspace(database, userId, { name: '样例公司', vouchers: 500 }, now)
    await database.transact({ userId, workspaceId }, async (db) => {
      const { total, status_counts, entries } = await listVouchers(db, { page: 1, page_size: 1 })
      expect(total).toBe(500)
      // The smallest of the three being above zero means that each status occurs.
      expect(Math.min(status_counts.draft, status_counts.pending_review, status_counts.approved)).toBeGreaterThan(0)
      // The first entry listed has to be the latest of January. If its number ends in 0042, the
      // service must offer 0043 next, which shows that the stored counter agrees with the
      // vouchers.
      const serial = Number(entries[0]?.entry_number.slice(-4))
      expect(await previewNextNumber(db, '2027-01-05')).toBe(`记-202701-${String(serial + 1).padStart(4, '0')}`)

      const balances = (await accountBalances(db, {})).filter(({ account_code }) => levelOfAccount(account_code) === 0)
      const sum = (side: 'total_debit' | 'total_credit') => sumOf(balances.map((account) => toCents(account[side])))
      expect(sum('total_debit')).toBeGreaterThan(0n)
      expect(sum('total_debit')).toBe(sum('total_credit'))
    })
  } finally {
    // The database is closed before its folder goes, also when an expectation fails.
    await database.close()
    folder.remove()
  }
})
