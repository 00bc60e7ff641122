import { screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { useTaxCalendarTasks, useUpdateTaxCalendarTaskStatus } from './use-tax-calendar.ts'

function Lists({ workspaceId }: { workspaceId?: string }) {
  const lists = [useTaxCalendarTasks(workspaceId), useTaxCalendarTasks(workspaceId, { status: 'pending' })]
  const update = useUpdateTaxCalendarTaskStatus({ failed: '操作失败' })
  return (
    <>
      <output>{lists.map(({ data }) => data?.[0]?.status ?? '无').join()}</output>
      <button type="button" onClick={() => update.mutate({ id: 't1', status: 'done' })}>
        完成
      </button>
    </>
  )
}
const shown = () => screen.getByRole('status').textContent

it('shows a new status in every list at once, and the earlier one when the service refuses', async () => {
  let refuse = () => {}
  const sent = serve({
    'GET /api/tax-calendar/tasks': () => json({ tasks: [{ id: 't1', status: 'pending' }] }),
    'PATCH /api/tax-calendar/tasks/t1': () =>
      new Promise((answer) => {
        refuse = () => answer(json({ code: 'X', message: '没有权限' }, 403))
      }),
  })
  const { user } = openScreen(<Lists workspaceId="w1" />)
  await vi.waitFor(() => expect(shown()).toBe('pending,pending'))
  expect(pathsOf(sent)).toContain('GET /api/tax-calendar/tasks?workspace_id=w1&status=pending')
  await user.click(screen.getByRole('button'))
  await vi.waitFor(() => expect(shown()).toBe('done,done'))
  refuse()
  await vi.waitFor(() => expect(shown()).toBe('pending,pending'))
})

it('asks nothing without a company of the mainland', () => {
  const sent = serve({})
  openScreen(<Lists />)
  expect([shown(), sent]).toEqual(['无,无', []])
})
