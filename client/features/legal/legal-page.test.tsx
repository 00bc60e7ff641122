/*
 * Renders the legal page beside a printout of its query string, and checks which tabs a set of
 * permissions shows, which one opens first and what a change of tab does to the address.
 */
import { screen } from '@testing-library/react'
import { useLocation } from 'react-router'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { serve } from '#client/core/testing/service.ts'
import LegalPage from './legal-page.tsx'

/**
 * Makes the query visible as text, so the tests can read the address from the screen.
 */
const Address = () => <output>{useLocation().search}</output>
const page = (
  <>
    <LegalPage />
    <Address />
  </>
)
const tabsShown = () => screen.getAllByRole('tab').map(({ textContent }) => textContent)

// The tab in the address exists for no one here, so the first permitted one opens while the
// address stays as it was.
it.each([
  [['contracts:view', 'demand_letter:manage'], '合同生成', ['合同生成', '合同审查', '合同台账', '催款函', '经营合规']],
  [['contracts:review'], '合同审查', ['合同审查', '合同台账', '经营合规']],
  [['ai:use'], '经营合规', ['经营合规']],
])('offers whoever holds %j what they may use, and opens “%s”', (permissions, first, tabs) => {
  serve({})
  openScreen(page, permissions, { path: '/legal?tab=xyz' })
  expect([screen.getByRole('tab', { selected: true }).textContent, tabsShown()]).toEqual([first, tabs])
  expect(screen.getByText('?tab=xyz')).toBeTruthy()
})

it('leaves behind what belongs to the tab that is left', async () => {
  serve({})
  const { user } = openScreen(page, ['contracts:view'], { path: '/legal?tab=contracts&contractId=a' })
  // The contractId belongs to the ledger, so it has to be gone from the query once another tab is
  // chosen.
  await user.click(screen.getByRole('tab', { name: '合同审查' }))
  expect(screen.getByText('?tab=review')).toBeTruthy()
  expect(screen.getAllByText('AI 生成')).not.toEqual([])
})
