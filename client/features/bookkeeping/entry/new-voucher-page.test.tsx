/*
 * Drives the page for a new voucher as a user would, by label, keyboard and click, against a
 * stubbed accounts service. Each test serves its own chart of accounts, opens the page with the
 * right to edit entries and reads back field values or messages. Permissions, the chart and the
 * moment of its arrival are changed under an open form, to see what becomes of typed input.
 */
import { screen, waitFor } from '@testing-library/react'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { refresh } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { useWorkspace, WorkspaceContext } from '#client/core/workspace/workspace-provider.tsx'
import ManualJournalEntryPage from './new-voucher-page.tsx'

/**
 * Puts a second workspace context around the page, whose member loses all permissions at a click.
 * The page keeps its place in the tree, so React keeps its state and only the permissions differ.
 */
function Withdrawing() {
  const workspace = useWorkspace()
  const [isWithdrawn, setWithdrawn] = useState(false)
  const currentMember = isWithdrawn ? { ...workspace.currentMember, permissions: [] } : workspace.currentMember
  return (
    <WorkspaceContext value={{ ...workspace, currentMember } as typeof workspace}>
      <button type="button" onClick={() => setWithdrawn(true)}>
        收回权限
      </button>
      <ManualJournalEntryPage />
    </WorkspaceContext>
  )
}

it('keeps a typed voucher when the right to save it is withdrawn', async () => {
  serve({ 'GET /api/accounts': () => json([]) })
  const { user } = openScreen(<Withdrawing />, ['entries:edit'])
  await user.type(await screen.findByLabelText('摘要'), '差旅费')
  await user.click(screen.getByText('收回权限'))
  await screen.findByText('没有新建凭证的权限')
  expect(screen.getByLabelText<HTMLInputElement>('摘要').value).toBe('差旅费')
})

it('asks for a part when a colleague divides the account that was chosen', async () => {
  const bank = { id: 'a', code: '1002', name: '银行存款', parent_id: null, is_leaf: true, is_active: true }
  // The handler reads this variable at each request, so assigning a new chart changes the next
  // answer.
  let chart = [bank]
  serve({ 'GET /api/accounts': () => json(chart) })
  const { user } = openScreen(<ManualJournalEntryPage />, ['entries:edit'])
  const field = await screen.findByLabelText<HTMLInputElement>('第 1 行科目')
  await user.type(field, '1002{Enter}')
  expect(field.value).toBe('1002 银行存款')
  // Id `a` still names an open leaf, but now it is 1002.01, while code 1002 has moved to the new
  // parent `b`. A form that went by the id alone would silently book to the part.
  chart = [
    { ...bank, id: 'b', is_leaf: false },
    { ...bank, code: '1002.01', name: '工商银行', parent_id: 'b' as never },
  ]
  await refresh(['accounts'])
  await screen.findByText('科目 1002 已细分，请选择明细科目。')
  expect(field.value).toBe('')
  await user.type(field, '工商{Enter}')
  expect(field.value).toBe('1002.01 工商银行')
  expect(screen.queryByText(/已细分/)).toBeNull()
})

it('tells whoever saves by keyboard that the sides differ', async () => {
  const account = { parent_id: null, is_leaf: true, is_active: true }
  const chart = [
    { ...account, id: 'a', code: '1002', name: '银行存款' },
    { ...account, id: 'b', code: '5602', name: '管理费用' },
  ]
  serve({ 'GET /api/accounts': () => json(chart) })
  const { user } = openScreen(<ManualJournalEntryPage />, ['entries:edit'])
  await user.type(await screen.findByLabelText('摘要'), '差旅费')
  await user.type(screen.getByLabelText('第 1 行科目'), '5602{Enter}')
  await user.type(screen.getByLabelText(/第 1 行借方金额/), '100')
  await user.type(screen.getByLabelText('第 2 行科目'), '1002{Enter}')
  await user.type(screen.getByLabelText(/第 2 行贷方金额/), '90{Control>}{Enter}{/Control}')
  expect(screen.getByRole('alert').textContent).toBe('借贷不平衡：借方合计必须等于贷方合计')
})

it('takes accounts that are typed before the chart is there, and keeps in sight what names none', async () => {
  const account = { id: 'a', code: '5602', name: '管理费用', parent_id: null, is_leaf: true, is_active: true }
  // Replaced at once, as a promise runs its executor synchronously; the empty function only gives
  // the variable a value to start with.
  let arrive = () => {}
  const arrived = new Promise<void>((resolve) => {
    arrive = resolve
  })
  serve({ 'GET /api/accounts': () => arrived.then(() => json([account])) })
  const { user } = openScreen(<ManualJournalEntryPage />, ['entries:edit'])
  const [first, second] = await screen.findAllByLabelText<HTMLInputElement>(/第 \d 行科目/)
  // Enter leads from the account to the description and on to the debit amount, so 100 lands there
  // while the chart is still on its way.
  await user.type(first as HTMLElement, '5602{Enter}差旅{Enter}100')
  await user.type(second as HTMLElement, '9999{Enter}')
  arrive()
  await waitFor(() => expect(first?.value).toBe('5602 管理费用'))
  expect(screen.getByLabelText<HTMLInputElement>(/第 1 行借方金额/).value).toBe('100.00')
  expect(second?.value).toBe('9999')
})
