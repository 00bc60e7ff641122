/*
 * Defines the Hong Kong demo by filling the shared market template with its own terms and figures.
 * The modules are built first, because the configuration takes them together with the same words
 * object; both exports are ready once the file is imported.
 */
import type { Cents } from '#domain/money.ts'
import { booksMarketConfig, booksMarketModules, type MarketWords } from './books-market.ts'

/**
 * A thousand dollars is 100,000 cents. Bigint division drops the remainder, so 999,999.99 counts
 * as 999 and never rounds up to a million.
 */
const thousands = (amount: Cents) => Number(amount / 100_000n)

const words: MarketWords = {
  site: 'hk',
  place: 'Hong Kong',
  code: 'HK',
  short: 'HK',
  currency: 'HKD',
  // Below a thousand thousands the amount ends in k, from there on in m: 842,000.00 becomes
  // HK$842k and 2,400,000.00 becomes HK$2.4m.
  money: (amount) => (thousands(amount) < 1000 ? `HK$${thousands(amount)}k` : `HK$${thousands(amount) / 1000}m`),
  workpapersPath: '/hk-profits-tax-workpapers',
  tax: 'profits tax',
  taxly: 'profits-tax',
  taxLabel: 'Profits tax',
  taxMapping: 'Profits-tax mapping',
  openWorkpaper: 'Open workpaper',
  year: { label: 'Basis period', value: '2025/26', close: 'basis-period close' },
  gap: {
    label: 'Offshore claim',
    note: 'offshore claim',
    review: 'Review an offshore-claim evidence gap',
    explain: 'Explain the offshore-claim evidence gap',
    resolve: 'Resolve the offshore-claim source gap',
    attach: 'Attach a missing customer contract',
    needed: 'source needed',
  },
  reviewExpenses: 'Review uncategorised expenses',
  receipts: { label: 'FPS receipts', resolve: (count) => `Resolve ${count} unmatched FPS receipts` },
}

/**
 * From these the template derives a 97.5% match rate, 98.4% evidence coverage and 5 unmatched bank
 * lines.
 */
export const HkDemoModules = booksMarketModules(words, {
  accounts: 3,
  cash: 842_000_00n,
  revenue: 2_400_000_00n,
  accountingProfit: 612_000_00n,
  taxChecks: 12,
  adjustments: 5,
  openAdjustments: 2,
  evidence: 63,
  missing: 1,
  approvals: { given: 1, required: 2 },
  exports: 3,
  auditEvents: 214,
  journalLines: 1286,
  unreviewedLines: 7,
  bankLines: 200,
  unmatchedReceipts: 4,
  bankCharges: 1,
  lastSync: '09:30',
})

export const HkDemoConfig = booksMarketConfig(words, HkDemoModules)
