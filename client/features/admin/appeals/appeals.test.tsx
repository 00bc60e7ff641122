/*
 * Runs the appeals page against a faked service, from the list through the dialog to the request
 * that is sent. One appeal in each of three states shows which actions are offered, and the second
 * is then rejected, first with a blank reply and then with a real one.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import AdminAppealsPage from './appeals-page.tsx'

// Vitest runs a function returned from beforeEach as a clean-up, and a spy is a function, so void
// keeps it from being returned.
beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

const appeal = (id: string, status: string) => ({
  id,
  status,
  subject: `申诉 ${id}`,
  description: '多扣了 1,200 元',
  appeal_type: 'ocr_error',
  priority: 'high',
  workspace_name: '成都锦里',
  user_name: '罗锦',
  user_email: 'luo@example.com',
  created_at: '2026-12-24T02:00:00Z',
})

it('answers an appeal only with a reply, and offers nothing for decided ones', async () => {
  const appeals = [appeal('a', 'pending'), appeal('b', 'investigating'), appeal('c', 'resolved')]
  // Only one resolved appeal is served, so the 7 looked for on the tab can come from these counts
  // alone.
  const counts = { pending: 1, investigating: 1, resolved: 7, rejected: 0 }
  const sent = serve({
    'GET /api/algorithm-appeals/admin/all': () => json({ appeals, counts, total: 9, page: 1, limit: 50 }),
    'PATCH /api/algorithm-appeals/b/resolve': () => json(appeal('b', 'rejected')),
  })
  const { user } = openScreen(
    <OperatorContext value={{ isSuper: false, codes: ['appeals:manage'] }}>
      <AdminAppealsPage />
      <Toaster />
    </OperatorContext>,
  )
  expect(await screen.findByRole('button', { name: '开始处理 申诉 a' })).toBeTruthy()
  expect(screen.queryByRole('button', { name: /申诉 c/ })).toBeNull()
  expect(screen.getByRole('tab', { name: /已解决/ }).textContent).toContain('7')

  await user.click(screen.getByRole('button', { name: '处理 申诉 b' }))
  const dialog = within(screen.getByRole('dialog'))
  await user.click(dialog.getByRole('radio', { name: '驳回申诉' }))
  // Two spaces count as no reply. They stay in the field, so the next typing is added after them.
  await user.type(dialog.getByRole('textbox', { name: /回复内容/ }), '  ')
  await user.click(dialog.getByRole('button', { name: '提交处理结果' }))
  expect(await screen.findByText('请填写处理结果')).toBeTruthy()
  await user.type(dialog.getByRole('textbox', { name: /回复内容/ }), '算法没有错。')
  await user.click(dialog.getByRole('button', { name: '提交处理结果' }))
  expect(await screen.findByText('申诉已处理')).toBeTruthy()
  const changes = sent.filter(({ method }) => method === 'PATCH')
  // A single request proves that the blank attempt sent nothing. The reply goes out untrimmed, and
  // empty notes leave no key behind.
  expect(changes.map(({ body }) => body)).toEqual([{ status: 'rejected', resolution: '  算法没有错。' }])
})
