/*
 * Declares how exchange rates are listed, saved and removed over HTTP, and the shape of a rate in
 * the replies. A save takes a `NewExchangeRate`, which has no field for the base currency, and
 * answers with a full `ExchangeRate`, which has one.
 */
import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { Day } from '../inputs.ts'
import { SettlementCurrencyOptions, valuesOf } from '../options.ts'
import { NewExchangeRate } from './inputs.ts'
import type { ExchangeRateSource } from './sources.ts'

export interface ExchangeRate {
  id: string
  rate_date: string
  base_currency: string
  /**
   * `rate` tells how much of this currency one unit of the base currency is: with base CNY, quote
   * USD and 0.125, `otherWayRound` gives 1 USD = 8 CNY.
   */
  quote_currency: string
  /** Exact, without trailing zeros. */
  rate: string
  source: ExchangeRateSource
  source_reference: string
}

/** The currencies for which rates are kept beside the books' own. */
export const quoteCurrenciesFor = (functionalCurrency: string): string[] =>
  valuesOf(SettlementCurrencyOptions).filter((code) => code !== functionalCurrency)

export const exchangeRatesApi = {
  list: endpoint('GET /api/exchange-rates', ['fx:view', 'entries:view'], {
    query: z.object({ workspace_id: z.uuid().optional(), rate_date: Day.optional() }),
    mostRows: 20_000,
    reply: reply<{ rates: ExchangeRate[] }>(),
  }),
  save: endpoint('POST /api/exchange-rates', 'fx:manage', {
    act: ['create', 'exchange_rate'],
    body: NewExchangeRate,
    reply: reply<ExchangeRate>(),
  }),
  remove: endpoint('DELETE /api/exchange-rates/:id', 'fx:manage', {
    act: ['delete', 'exchange_rate'],
    reply: reply<{ success: true }>(),
  }),
}
