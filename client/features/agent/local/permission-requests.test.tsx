import { screen, waitFor } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { PermissionRequests } from './permission-requests.tsx'

/** The person's agent waits for a command and for something that nobody knows. */
function open(isStillOpen: boolean) {
  const waiting = [
    { id: 'act', permission: 'bash', patterns: ['ls'] },
    { id: 'odd', permission: 'dance', patterns: [] },
  ]
  const invoke = vi.fn(async (command: string) => {
    if (command === 'opencode_permissions') return waiting
    if (command === 'local_request_confirmation') return { id: 'c' }
    return command === 'local_approve_action' ? isStillOpen : null
  })
  window.zelmoraDesktop = { invoke }
  const { user } = openScreen(<PermissionRequests directory="/books" />)
  const sent = () => invoke.mock.calls.filter(([command]) => command !== 'opencode_permissions')
  return { user, sent }
}

it('lets an act through once, after the application has confirmed it for that act', async () => {
  const { user, sent } = open(true)
  const [allow] = await screen.findAllByRole('button', { name: '允许一次' })
  await user.click(allow as HTMLElement)
  await waitFor(() => expect(sent()).toHaveLength(3))
  const reason = '允许 OpenCode 一次性执行 bash'
  expect(sent()).toEqual([
    ['local_request_confirmation', { path: '/books', capability: 'execute', reason, operation: 'act' }],
    ['local_approve_action', { id: 'c', approved: true }],
    ['opencode_permission_reply', expect.objectContaining({ requestId: 'act', reply: 'once', confirmationId: 'c' })],
  ])
})

it('lets nothing through whose confirmation has lapsed, or of which nobody knows what it is', async () => {
  const { user, sent } = open(false)
  const buttons = await screen.findAllByRole('button', { name: '允许一次' })
  for (const button of buttons) await user.click(button)
  await waitFor(() => expect(sent()).toHaveLength(2))
  expect(sent().map(([command]) => command)).not.toContain('opencode_permission_reply')
  const [, refuse] = screen.getAllByRole('button', { name: '拒绝' })
  await user.click(refuse as HTMLElement)
  await waitFor(() => expect(sent().at(-1)?.[0]).toBe('opencode_permission_reply'))
})
