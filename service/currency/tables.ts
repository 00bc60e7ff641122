import { sql } from 'drizzle-orm'
import { check, date, numeric, pgTable, primaryKey, text, uniqueIndex, uuid } from 'drizzle-orm/pg-core'
import type { ExchangeRateSource } from '#domain/currency/sources.ts'
import { createdAt, person, workspaceId } from '../core/tables.ts'

/** How many units of the quote currency one unit of the books' currency buys on a day. */
export const exchangeRates = pgTable(
  'exchange_rates',
  {
    workspaceId: workspaceId(),
    id: uuid().notNull(),
    rateDate: date().notNull(),
    baseCurrency: text().notNull(),
    quoteCurrency: text().notNull(),
    rate: numeric({ precision: 20, scale: 10 }).notNull(),
    source: text().$type<ExchangeRateSource>().notNull(),
    sourceReference: text().notNull().default(''),
    createdBy: person(),
    createdAt: createdAt(),
  },
  (table) => [
    primaryKey({ columns: [table.workspaceId, table.id] }),
    uniqueIndex('exchange_rates_once').on(
      table.workspaceId,
      table.rateDate,
      table.quoteCurrency,
      table.source,
      table.sourceReference,
    ),
    check('exchange_rates_positive', sql`${table.rate} > 0`),
  ],
)
