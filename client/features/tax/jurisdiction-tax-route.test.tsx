import { screen } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import JurisdictionTaxRoute from './jurisdiction-tax-route.tsx'
// Loaded beforehand, or a busy machine takes longer for them than a test waits.
import './calculator/tax-calculator-page.tsx'
import './calendar/calendar-todos.tsx'

const open = (jurisdiction_profile: object) => {
  const sent = serve({
    'GET /api/compliance-calendar': () => json({ events: [] }),
    'GET /api/accounting-periods': () => json([]),
  })
  openScreen(<JurisdictionTaxRoute />, ['tax:view', 'tax:calculate', 'tax:manage'], {
    path: '/tax-calculator',
    company: { jurisdiction_profile },
  })
  return sent
}

it('opens the tool for a company without a jurisdiction', async () => {
  open({})
  // The tool loads when it is first opened, which takes a busy machine more than a second.
  await screen.findByRole('tab', { name: '增值税计算' })
})

it.each([
  ['HK', '香港利得税工作底稿'],
  ['US', undefined],
])('shows its calendar to a company in %s, and asks for no mainland filings', async (jurisdiction, workpapers) => {
  const sent = open({ jurisdiction, functional_currency: 'HKD' })
  await screen.findByRole('tab', { name: '日历视图' })
  expect(screen.queryByRole('link', { name: /工作底稿/ })?.textContent).toBe(workpapers)
  expect(pathsOf(sent).filter((path) => path.includes('tax-calendar'))).toEqual([])
})
