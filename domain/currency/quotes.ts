import { type Day, daysBetween } from '../dates.ts'
import type { ExchangeRate } from './api.ts'

const asPrice = new Intl.NumberFormat('en', { maximumSignificantDigits: 6, useGrouping: false })

type Quote = Pick<ExchangeRate, 'base_currency' | 'quote_currency' | 'rate'>

/** The rate as people quote it, so that nobody takes it for its own reverse. */
export const otherWayRound = ({ base_currency: base, quote_currency: quote, rate }: Quote): string =>
  `1 ${quote} = ${asPrice.format(1 / Number(rate))} ${base}`

/** What a new rate is held against: the known one of the nearest day. */
export function nearestRate(rates: readonly ExchangeRate[], currency: string, day: Day): ExchangeRate | undefined {
  const away = (rate: ExchangeRate) => Math.abs(daysBetween(rate.rate_date, day))
  return rates.filter((rate) => rate.quote_currency === currency).sort((a, b) => away(a) - away(b))[0]
}

/** Rates hardly ever move so far between two days, but every reversed one does. */
export const isUnlikelyAfter = (rate: string, last: string): boolean => Math.abs(Number(rate) / Number(last) - 1) > 0.1
