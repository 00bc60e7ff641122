import { screen, waitFor, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import AccountsPage from './accounts-page.tsx'

const cash = {
  id: 'a1',
  code: '1001',
  name: '库存现金',
  account_type: 'asset',
  balance_direction: 'debit',
  level: 1,
  parent_id: null,
  is_active: true,
  is_system: true,
  is_leaf: true,
  description: null,
}

it('saves a form once however often it is sent, and under one key until its content changes', async () => {
  const answers = [json({}, 504), json({ ...cash, name: '备用金' })]
  const sent = serve({
    'GET /api/accounts': () => json([cash]),
    'POST /api/accounts': () => answers.shift() ?? json({}, 500),
  })
  const { user } = openScreen(<AccountsPage />, ['entries:edit'])
  await user.click(await screen.findByRole('button', { name: '创建科目' }))
  const dialog = screen.getByRole('dialog', { name: '创建会计科目' })
  const save = within(dialog).getByRole('button', { name: '创建科目' })

  await user.type(within(dialog).getByRole('textbox', { name: /^科目编码/ }), '140')
  await user.click(save)
  const code = within(dialog).getByRole('textbox', { name: /^科目编码/, description: /科目编码至少4位/ })
  expect(document.activeElement).toBe(code)

  await user.type(code, '9')
  await user.type(within(dialog).getByRole('textbox', { name: /^科目名称/ }), '备用金')
  save.click()
  save.click()
  const writes = () => sent.filter(({ method }) => method === 'POST')
  await waitFor(() => expect(writes()).toHaveLength(1))
  await waitFor(() => expect(save).toHaveProperty('disabled', false))
  await user.click(save)
  await waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  const keys = writes().map(({ headers }) => headers.get('idempotency-key'))
  expect(keys).toEqual([keys[0], keys[0]])
  expect(keys[0]).toBeTruthy()
})

it('asks before it drops what was typed, and closes an untouched form at once', async () => {
  serve({ 'GET /api/accounts': () => json([cash]) })
  const { user } = openScreen(<AccountsPage />, ['entries:edit'])
  const open = async () => user.click(await screen.findByRole('button', { name: '创建科目' }))
  await open()
  await user.keyboard('{Escape}')
  expect(screen.queryByRole('dialog')).toBeNull()

  await open()
  await user.type(screen.getByRole('textbox', { name: /^科目名称/ }), '备用金')
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '继续编辑' }))
  expect(screen.getByRole('textbox', { name: /^科目名称/ })).toHaveProperty('value', '备用金')
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '放弃更改' }))
  expect(screen.queryByRole('dialog')).toBeNull()
})

it('says calmly what a role may not see, and offers a second try after a failure', async () => {
  let isAllowed = false
  const denied = { code: 'FORBIDDEN', reason_code: 'PERMISSION_NOT_GRANTED', message: '没有权限' }
  serve({
    'GET /api/accounts': () => (isAllowed ? json({ code: 'X', message: '科目暂时无法读取' }, 422) : json(denied, 403)),
  })
  const { unmount } = openScreen(<AccountsPage />)
  await screen.findByRole('status', { name: '没有查看会计科目的权限' })
  expect(screen.queryByRole('button', { name: '重试' })).toBeNull()
  unmount()
  isAllowed = true
  openScreen(<AccountsPage />)
  await screen.findByText('科目暂时无法读取')
  screen.getByRole('button', { name: '重试' })
})
