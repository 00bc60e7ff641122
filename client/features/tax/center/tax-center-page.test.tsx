import { screen } from '@testing-library/react'
import { useLocation } from 'react-router'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import TaxCenterPage from './tax-center-page.tsx'
// Loaded beforehand, or a busy machine takes longer for them than a test waits.
import '../calculator/tax-calculator-page.tsx'
import '../calendar/calendar-todos.tsx'
import '../returns/tax-filing-forms-page.tsx'

const Address = () => <output aria-label="地址">{useLocation().search}</output>

function open(path: string, jurisdiction = 'CN') {
  serve({
    'GET /api/compliance-calendar': () => json({ events: [] }),
    'GET /api/accounting-periods': () => json([]),
    'GET /api/tax-filing-forms': () => json([]),
    'GET /api/tax-filing-forms/types': () => json({ types: [] }),
  })
  const company = { jurisdiction_profile: { jurisdiction, functional_currency: 'CNY' } }
  const page = (
    <>
      <TaxCenterPage />
      <Address />
    </>
  )
  return openScreen(page, ['tax:view', 'tax:calculate'], { path, company })
}
const address = () => screen.getByLabelText('地址').textContent

it.each([
  ['/tax?from=1', 'CN', '?from=1&tab=calculator', '增值税计算'],
  ['/tax?tab=nonsense', 'CN', '?tab=calculator', '增值税计算'],
  ['/tax?tab=calendar', 'CN', '?tab=calendar', '日历视图'],
  ['/tax?tab=filing&from=1', 'HK', '?tab=calendar&from=1', '日历视图'],
])('opens %s for a company in %s at %s', async (path, jurisdiction, corrected, inside) => {
  open(path, jurisdiction)
  await screen.findByRole('tab', { name: inside })
  await vi.waitFor(() => expect(address()).toBe(corrected))
  expect(screen.queryByRole('tab', { name: '申报表' }) === null).toBe(jurisdiction !== 'CN')
})

it('names the section that is opened', async () => {
  const { user } = open('/tax')
  await user.click(screen.getByRole('tab', { name: '申报表' }))
  await screen.findByRole('region', { name: '生成申报表' })
  expect(address()).toBe('?tab=filing')
})
