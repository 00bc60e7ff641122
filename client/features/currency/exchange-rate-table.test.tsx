/*
 * Runs the exchange rate table against a stubbed service and follows three rates through its form.
 * The first is doubted and taken back, the second is saved at once, and the third is doubted but
 * confirmed.
 */
import { screen, waitFor } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { ExchangeRateTable } from './exchange-rate-table.tsx'

/**
 * The rate the typed ones are compared with. The stub lists just this one, even after a save.
 */
const known = {
  id: 'r1',
  rate_date: '2026-12-01',
  base_currency: 'HKD',
  quote_currency: 'USD',
  rate: '0.1282',
  source: 'bank_statement',
  source_reference: '',
}

it('asks before it saves a rate that was typed the other way round', async () => {
  const sent = serve({
    'GET /api/exchange-rates': () => json({ rates: [known] }),
    'POST /api/exchange-rates': () => json(known),
  })
  const company = { jurisdiction_profile: { jurisdiction: 'HK', functional_currency: 'HKD' } }
  const { user } = openScreen(<ExchangeRateTable />, ['fx:view', 'fx:manage'], { company })
  // A function, since requests are added to the list as they are sent.
  const saved = () => sent.filter(({ method }) => method === 'POST').map(({ body }) => body)
  // Until the list has loaded, the form has no known rate to compare with and would save without
  // asking.
  await screen.findByText('0.1282')
  await user.click(screen.getByLabelText('报价币种'))
  await user.click(await screen.findByRole('option', { name: 'USD' }))
  const rate = screen.getByLabelText<HTMLInputElement>('汇率')

  await user.type(rate, '7.8{Enter}')
  // Both rates are shown inverted: 1 / 7.8 = 0.128205 and 1 / 0.1282 = 7.80031.
  expect((await screen.findByRole('alertdialog')).textContent).toMatch(/1 USD = 0.128205 HKD.*1 USD = 7.80031 HKD/)
  await user.click(screen.getByRole('button', { name: '返回修改' }))
  expect(saved()).toEqual([])
  expect(rate.value).toBe('7.8')

  await user.clear(rate)
  await user.type(rate, '0.13{Enter}')
  // 0.13 is about 1.4% above 0.1282, so no question comes; the emptied field shows that the save
  // is done.
  await waitFor(() => expect(rate.value).toBe(''))
  await user.type(rate, '0.2{Enter}')
  await user.click(await screen.findByRole('button', { name: '确认无误并保存' }))
  await waitFor(() => expect(rate.value).toBe(''))
  expect(saved()).toMatchObject([{ rate: '0.13' }, { rate: '0.2' }])
})
