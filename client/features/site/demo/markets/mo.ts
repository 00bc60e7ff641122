/*
 * Fills in the Macau edition of the demo: a table of wording and a set of figures go through
 * booksMarketModules to become the pages, and those pages go with the same wording into
 * booksMarketConfig to become the shell. The modules must exist before the config, which is built
 * from them.
 */
import { formatCount } from '#domain/money.ts'
import { booksMarketConfig, booksMarketModules, type MarketWords } from './books-market.ts'

const words: MarketWords = {
  site: 'mo',
  place: 'Macau',
  code: 'MO',
  short: 'Macau',
  currency: 'MOP',
  // Amounts are bigint hundredths of a pataca, so dividing by 100_000n leaves whole thousands:
  // 516_000_00n gives 516 and reads MOP 516k. Bigint division drops the remainder, so 516_999_99n
  // reads the same.
  money: (amount) => `MOP ${formatCount(amount / 100_000n)}k`,
  workpapersPath: '/mo-complementary-tax-workpapers',
  tax: 'complementary tax',
  taxly: 'complementary-tax',
  taxLabel: 'Complementary tax',
  taxMapping: 'M/1 mapping',
  openWorkpaper: 'Open M/1 workpaper',
  year: { label: 'Fiscal year', value: '2025', close: 'fiscal-year close' },
  gap: {
    label: 'M/1 schedule',
    note: 'M/1 attachment',
    review: 'Review an M/1 attachment gap',
    explain: 'Explain the M/1 attachment gap',
    resolve: 'Resolve the M/1 schedule gap',
    attach: 'Attach a missing M/1 schedule',
    needed: 'attachment needed',
  },
  reviewExpenses: 'Review supplier expense lines',
  receipts: { label: 'Receipts', resolve: (count) => `Resolve ${count} unmatched receipts` },
}

export const MoDemoModules = booksMarketModules(words, {
  accounts: 2,
  cash: 516_000_00n,
  revenue: 938_000_00n,
  accountingProfit: 274_000_00n,
  taxChecks: 9,
  adjustments: 4,
  openAdjustments: 2,
  evidence: 47,
  missing: 1,
  approvals: { given: 1, required: 2 },
  exports: 2,
  auditEvents: 158,
  journalLines: 864,
  unreviewedLines: 5,
  bankLines: 125,
  unmatchedReceipts: 2,
  bankCharges: 1,
  lastSync: '10:15',
})

export const MoDemoConfig = booksMarketConfig(words, MoDemoModules)
