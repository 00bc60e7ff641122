import { screen, waitFor } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import type { LocalCapability } from '#domain/agent/local/local-policy.ts'
import { LocalPermissionSelect } from './local-permission-select.tsx'

/** An application with one folder, which refuses the command that the test names. */
let granted: LocalCapability[] = []
let refused = ''
const sent: string[] = []
const select = () => screen.findByRole('combobox', { name: '选择本地权限级别' })

beforeEach(() => {
  sent.length = 0
  refused = ''
  window.zelmoraDesktop = {
    invoke: async (command, { capability, enabled } = {}) => {
      const said = [command.replace('local_', ''), capability, enabled].filter((part) => part !== undefined).join(' ')
      if (command !== 'local_policy_status') sent.push(said)
      if (said === refused) throw new Error('目录可能已被移动')
      if (command === 'local_request_confirmation') return { id: 'c' }
      if (command === 'local_confirm_action') return true
      if (enabled === true) granted = [...granted, capability as LocalCapability]
      if (enabled === false) granted = granted.filter((one) => one !== capability)
      return { grants: [{ root: '/books', displayName: 'books', capabilities: granted }] }
    },
  }
})

async function choose(level: string) {
  const { user } = openScreen(<LocalPermissionSelect />)
  await user.click(await select())
  await user.click(await screen.findByRole('option', { name: new RegExp(`^${level}`) }))
  return user
}

it('asks only for what reaches further, and takes the rest away without a question', async () => {
  granted = ['read', 'network']
  const user = await choose('工作区内修改')
  expect(sent).toEqual(['request_confirmation write'])
  expect(await screen.findByRole('alertdialog')).toHaveProperty('textContent', expect.stringContaining('「/books」'))
  await user.click(screen.getByRole('button', { name: '确认开启' }))
  await waitFor(async () => expect((await select()).textContent).toBe('工作区内修改'))
  expect(sent.slice(1)).toEqual(['confirm_action', 'set_capability write true', 'set_capability network false'])
})

it('shows how far the agent may go by now when a change stops half way', async () => {
  granted = ['read']
  refused = 'set_capability network true'
  const user = await choose('完全权限')
  await user.click(await screen.findByRole('button', { name: '确认开启' }))
  expect((await screen.findByRole('alert')).textContent).toBe('目录可能已被移动')
  expect((await select()).textContent).toBe('完全权限')
  expect(granted).toEqual(['read', 'write', 'execute'])
})

it('asks nothing further when one of several confirmations can’t be had', async () => {
  granted = ['read']
  refused = 'request_confirmation execute'
  await choose('完全权限')
  await screen.findByRole('alert')
  expect(sent).toEqual(['request_confirmation write', 'request_confirmation execute'])
  expect(screen.queryByRole('alertdialog')).toBeNull()
})

it('shows nothing where no folder is open to the agent', async () => {
  const invoke = vi.fn(async () => ({ grants: [] }))
  window.zelmoraDesktop = { invoke }
  const { container } = openScreen(<LocalPermissionSelect />)
  await waitFor(() => expect(invoke).toHaveBeenCalled())
  expect(container.textContent).toBe('')
})
