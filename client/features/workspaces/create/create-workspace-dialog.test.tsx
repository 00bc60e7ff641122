// @vitest-environment-options { "url": "https://hk.example.com/workspace/select" }
import { screen } from '@testing-library/react'
import { expect, test, vi } from 'vitest'
import { json, serve } from '#client/core/testing/service.ts'

// Set before the dynamic imports below, so that modules reading the variable while they load
// already see it. Static imports would be hoisted above this line and run first.
vi.stubEnv('VITE_PRODUCT_DOMAIN', 'example.com')
const { openScreen } = await import('#client/core/testing/open-screen.tsx')
const { CreateWorkspaceDialog } = await import('./create-workspace-dialog.tsx')

test('a company that begins on the site for Hong Kong is one of Hong Kong', async () => {
  const sent = serve({ 'POST /api/workspaces': () => json({ workspace: { id: 'w2', name: '港岛贸易' } }) })
  const onSuccess = vi.fn()
  const { user } = openScreen(<CreateWorkspaceDialog open onOpenChange={vi.fn()} onSuccess={onSuccess} />)
  expect(screen.getByRole('combobox', { name: '注册司法辖区' }).textContent).toBe('中国香港')
  await user.type(screen.getByLabelText(/工作区名称/), '港岛贸易')
  await user.click(screen.getByRole('button', { name: '创建并进入工作区' }))
  await vi.waitFor(() => expect(onSuccess).toHaveBeenCalled())
  // Nobody picked a jurisdiction in this test, so HK and HKD can only come from the draft that the
  // dialog starts with.
  expect(sent[0]?.body).toMatchObject({
    company_type: 'hk_private_limited',
    jurisdiction_profile: { jurisdiction: 'HK', functional_currency: 'HKD' },
  })
})

test('a company whose answer was lost isn’t founded a second time', async () => {
  let isReached = false
  const sent = serve({
    'POST /api/workspaces': () => {
      if (isReached) return json({ workspace: { id: 'w2', name: '港岛贸易' } })
      // Fails the way fetch does when the network breaks: the request has been recorded, but the
      // client gets no answer.
      throw new TypeError('Failed to fetch')
    },
  })
  const onSuccess = vi.fn()
  const { user } = openScreen(<CreateWorkspaceDialog open onOpenChange={vi.fn()} onSuccess={onSuccess} />)
  await user.type(screen.getByLabelText(/工作区名称/), '港岛贸易')
  const create = () => user.click(screen.getByRole('button', { name: '创建并进入工作区' }))
  const founded = () => sent.filter(({ path }) => path === '/api/workspaces')
  await create()
  await vi.waitFor(() => expect(founded()).toHaveLength(1))
  isReached = true
  // The button is disabled while the first attempt is pending, and a click then does nothing.
  // Clicking inside waitFor repeats the attempt until one gets through.
  await vi.waitFor(async () => {
    await create()
    expect(onSuccess).toHaveBeenCalled()
  })
  const [first, second] = founded().map(({ headers }) => headers.get('idempotency-key'))
  // Without this check, two missing keys would both be null and pass the comparison below.
  expect(first).toBeTruthy()
  expect(second).toBe(first)
})
