/*
 * Sorts accounts into those by which a voucher is known to bear output tax, adding advances
 * received and bought things given away to what saleAccounts finds.
 */
import { isBought, isMachine, isStock, NotSoldRoles, plays } from '#domain/bookkeeping/chart-roles.ts'
import type { AccountSums } from '#domain/ledgers/books.ts'
import { idsOf, type TradeAccounts } from '../deals.ts'
import { saleAccounts } from '../sales.ts'

/** Those by which vouchers tell of output tax, which general taxpayers also owe for what never was income. */
export function outputAccounts(sums: readonly AccountSums[]): TradeAccounts {
  const sales = saleAccounts(sums)
  const advances = idsOf(sums.filter((account) => plays(account, 'advancesReceived')))
  const given = sums.filter(
    (account) => isBought(account) && !plays(account, 'receivables', 'prepayments', 'otherReceivables'),
  )
  // Without `beside`, all bought accounts except the three kinds of claims count as given. With
  // it, only machines and stock do, and `leaving` also names them apart, together with the
  // accounts of what was not sold.
  if (!sales.beside) return { ...sales, given: idsOf(given), advances }
  const [machines, stocks] = [isMachine, isStock].map((isOne) => idsOf(given.filter(isOne)))
  const notSold = idsOf(sums.filter((account) => plays(account, ...NotSoldRoles)))
  const leaving = { machines: machines ?? [], stocks: stocks ?? [], notSold }
  return { ...sales, given: [...leaving.machines, ...leaving.stocks], advances, leaving }
}
