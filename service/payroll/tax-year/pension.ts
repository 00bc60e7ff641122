import { type Cents, sumOf, toCents } from '#domain/money.ts'
import type { withheldIncome } from '../tables.ts'

/** What contributions to a personal pension deduct from the wages of their months. */
export const deductedFor = (pensions: readonly Pick<typeof withheldIncome.$inferSelect, 'details'>[]): Cents =>
  sumOf(pensions.map(({ details }) => toCents(String(details.deductible_amount ?? '0'))))
