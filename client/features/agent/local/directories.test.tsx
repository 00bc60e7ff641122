import { screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { Toaster } from '#client/ui/toaster.tsx'
import { Directories } from './directories.tsx'

it('says that a confirmation has lapsed, and lets the agent do no more than before', async () => {
  const invoke = vi.fn(async (command: string) => {
    if (command === 'local_request_confirmation') return { id: 'c' }
    if (command === 'local_confirm_action') return false
    return { grants: [{ root: '/books', displayName: 'books', capabilities: ['read'] }] }
  })
  window.zelmoraDesktop = { invoke }
  const { user } = openScreen(
    <>
      <Toaster />
      <Directories />
    </>,
  )
  await user.click(await screen.findByRole('switch', { name: '执行命令权限' }))
  await user.click(await screen.findByRole('button', { name: '确认开启' }))
  expect(await screen.findByText('本地操作确认已失效')).toBeTruthy()
  expect(invoke.mock.calls.map(([command]) => command)).not.toContain('local_set_capability')
})
