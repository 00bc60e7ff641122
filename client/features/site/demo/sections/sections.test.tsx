/*
 * Checks the two sections through what a visitor can find on the screen, by role, name and text.
 * The first test follows the copy button through a success, a change of command and a refused
 * write; the second checks the request link, the anchor id and the language marks.
 */
import { screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { EnterpriseIntegrationSection } from './enterprise-integration-section.tsx'
import { ProductEntryPointsSection } from './product-entry-points-section.tsx'

// The section draws the terminal only when `npmPackage` is set, so the test supplies one and keeps
// the other settings as they are.
vi.mock('#client/core/settings.ts', async (original) => ({
  ...(await original<object>()),
  npmPackage: '@example/zelmora',
}))

it('copies the command that is shown, and says so until another one is', async () => {
  const { user } = openScreen(<ProductEntryPointsSection locale="en-US" />)
  const write = vi.spyOn(navigator.clipboard, 'writeText')
  const copy = screen.getByRole('button', { name: 'Copy current CLI command' })
  await user.click(screen.getByRole('button', { name: 'View ledger' }))
  // `getByText` throws when nothing matches, so this line is a check without an `expect`.
  screen.getByText(/48 entries · 3 pending review/)
  await user.click(copy)
  expect(write).toHaveBeenCalledWith('zelm ledger list --period 2026-08')
  await vi.waitFor(() => expect(copy.textContent).toBe('Copied'))
  await user.click(screen.getByRole('button', { name: 'Export report' }))
  expect(copy.textContent).toBe('Copy')
  // From here the clipboard refuses, and the button must not claim a copy that did not happen.
  write.mockRejectedValue(new Error('denied'))
  await user.click(copy)
  expect(copy.textContent).toBe('Copy')
})

it('leads from the connections that are made to order to the form that orders them', () => {
  openScreen(<EnterpriseIntegrationSection locale="en-US" />)
  const section = screen.getByRole('region', { name: '企业连接能力' })
  expect(section.id).toBe('integrations')
  expect(screen.getByRole('link', { name: 'Tell us what you need' }).getAttribute('href')).toBe('/request')
  expect(screen.getByText('集成监控').lang).toBe('zh-CN')
})
