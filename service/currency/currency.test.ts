/*
 * Drives the exchange rate routes as the owner of one Hong Kong company. The steps build on each
 * other: what one request saved is what the next clashes with, deletes or lists.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()

it('keeps a rate exactly as it was given, once per day, currency, source and evidence', async () => {
  const owner = await house.owner('HK')
  const save = (change: object) =>
    house.request('POST /api/exchange-rates', owner, {
      rate_date: '2026-12-23',
      quote_currency: 'CNY',
      rate: '0.9123456789',
      source: 'bank_statement',
      ...change,
    })
  const { body: rate } = await save({})
  expect(rate).toMatchObject({ base_currency: 'HKD', quote_currency: 'CNY', rate: '0.9123456789' })
  // The rate itself is no part of the key, so another figure for the same day, currency and source
  // still clashes until a reference sets it apart.
  expect((await save({ rate: '100' })).body.code).toBe('RATE_EXISTS')
  expect((await save({ rate: '100', source_reference: 'B-2' })).body.rate).toBe('100')
  // The third has eleven decimals where the column keeps ten, and HKD is this company's own
  // currency.
  for (const wrong of [{ rate: '0' }, { rate: '-1' }, { rate: '1.12345678901' }, { quote_currency: 'HKD' }]) {
    expect((await save(wrong)).status).toBe(422)
  }
  expect((await house.request(`DELETE /api/exchange-rates/${rate.id}`, owner)).status).toBe(200)
  const left = await house.request('GET /api/exchange-rates?rate_date=2026-12-23', owner)
  expect(left.body.rates).toMatchObject([{ source_reference: 'B-2' }])
})
