/*
 * Answers the calls that list, save and remove exchange rates, all from one table. Rows go out
 * through toRate, and save and remove also record what they did. Neither looks first whether a
 * rate is doubled or in use: the database decides, even between two requests at once, and its
 * objection is turned into a 409.
 */
import { desc, eq } from 'drizzle-orm'
import { type ExchangeRate, exchangeRatesApi } from '#domain/currency/api.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { clashesWith, isStillUsed } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { existingId, notFound, refuse } from '../core/refusal.ts'
import { exchangeRates } from './tables.ts'

const rateFields = fields('id rate_date base_currency quote_currency source source_reference')

/**
 * The column pads to ten decimals, so 100 is read as 100.0000000000 and goes out as 100. The
 * pattern relies on that scale: on a bare 100 it would strip the zeros and leave 1.
 */
const toRate = (row: typeof exchangeRates.$inferSelect): ExchangeRate => ({
  ...rateFields.toPayload(row),
  rate: row.rate.replace(/\.?0+$/, ''),
})

const describe = ({ rate_date, base_currency, quote_currency }: ExchangeRate) =>
  `${rate_date} ${base_currency}/${quote_currency}`

export const currencyRoutes = serve(exchangeRatesApi, {
  list: async ({ db, query }) => {
    const rows = await db
      .select()
      .from(exchangeRates)
      .where(query.rate_date ? eq(exchangeRates.rateDate, query.rate_date) : undefined)
      .orderBy(desc(exchangeRates.rateDate), exchangeRates.quoteCurrency, desc(exchangeRates.id))
      .limit(exchangeRatesApi.list.mostRows + 1)
    return { rates: rows.map(toRate) }
  },
  save: async ({ db, member, user, body, now, record }) => {
    const { workspaceId } = member
    const baseCurrency = await bookCurrencyOf(db)
    if (body.quote_currency === baseCurrency) throw refuse(422, 'VALIDATION_ERROR', '报价币种不能与本位币相同')
    // A missing reference becomes empty text, not null. Postgres takes nulls in a unique index as
    // distinct, so with null the same rate could be saved twice.
    const values = {
      workspaceId,
      id: newId(now.getTime()),
      rateDate: body.rate_date,
      baseCurrency,
      quoteCurrency: body.quote_currency,
      rate: body.rate,
      source: body.source,
      sourceReference: body.source_reference ?? '',
      createdBy: user.id,
      createdAt: now,
    }
    try {
      const [row] = await db.insert(exchangeRates).values(values).returning()
      if (!row) throw new Error('the new rate is not visible')
      const rate = toRate(row)
      record({
        action: 'create',
        entityType: 'exchange_rate',
        entityId: rate.id,
        entityDescription: describe(rate),
        newValues: { rate: rate.rate, source: rate.source },
      })
      return rate
    } catch (error) {
      // Only a clash on this one index means a doubled rate; other errors go on as they came.
      if (!clashesWith(error, 'exchange_rates_once')) throw error
      throw refuse(409, 'RATE_EXISTS', '该日期、币种和来源的汇率已存在，请先删除原汇率或填写不同的来源凭据')
    }
  },
  remove: async ({ db, params, record }) => {
    const id = existingId(params.id, '汇率')
    try {
      const [gone] = await db.delete(exchangeRates).where(eq(exchangeRates.id, id)).returning()
      // The delete returns the rows it removed, so none means that no such rate was found, and
      // nothing is recorded.
      if (!gone) throw notFound('汇率')
      record({
        action: 'delete',
        entityType: 'exchange_rate',
        entityId: id,
        entityDescription: describe(toRate(gone)),
      })
      return { success: true as const }
    } catch (error) {
      if (!isStillUsed(error)) throw error
      throw refuse(409, 'RATE_IN_USE', '该汇率已用于凭证，作为凭据保留，不能删除')
    }
  },
})
