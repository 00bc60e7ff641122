/*
 * Drives the blocker dialog from the outside: each test serves the endpoints it needs, renders the
 * dialog under a faked workspace context, and raises an obstacle through reportActionError as a
 * failed act would. The dialog must be rendered first, because it registers its handler when it
 * mounts. What is checked is the requests sent, the dialog that stands afterwards, and the calls
 * to the mocked switchWorkspace.
 */
import { cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import userEvent from '@testing-library/user-event'
import { MemoryRouter, useLocation } from 'react-router'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { storeWorkspaceId } from '../company/current-id.ts'
import { reportActionError } from '../errors/report.ts'
import { ApiError } from '../request/api-error.ts'
import { json, type SentRequest, serve } from '../testing/service.ts'
import { workspaceStore } from '../workspace/store.ts'
import { WorkspaceContext, type WorkspaceContextValue } from '../workspace/workspace-provider.tsx'
import { BlockerFixDialog } from './blocker-fix-dialog.tsx'

const LOCATION = 'TAX_LOCATION_CONFIRMATION_REQUIRED'
const CITY = 'CITY_MAINTENANCE_TAX_LOCATION_CONFIRMATION_REQUIRED'
const blocker = (code: string, message = '税务所在地尚未确认') => new ApiError(message, { code, status: 409 })

const switchWorkspace = vi.fn()
/**
 * Shows the router's path in the page, so that a test can read where a link has led.
 */
const Address = () => <output>{useLocation().pathname}</output>

/**
 * The fields given here are laid over a record that has only an id. Whatever a test leaves out is
 * undefined, which is how the case without a place is made.
 */
function open(workspace: Record<string, unknown>) {
  const currentWorkspace = { id: 'w1', ...workspace }
  const value = { ...workspaceStore.getState(), currentWorkspace, switchWorkspace, setWorkspaces: vi.fn() }
  render(
    <MemoryRouter>
      <WorkspaceContext value={value as unknown as WorkspaceContextValue}>
        <BlockerFixDialog />
        <Address />
      </WorkspaceContext>
    </MemoryRouter>,
  )
}

const title = async (text: string) => screen.findByRole('alertdialog', { name: text })
const press = async (label: string) => fireEvent.click(await screen.findByRole('button', { name: label }))
/**
 * Waits, since closing follows an asynchronous repair or answer.
 */
const isClosed = () => waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
/**
 * Cuts the workspace prefix, so /api/workspaces/w1/tax-location/confirm is compared as
 * /tax-location/confirm.
 */
const bodies = (sent: SentRequest[]) => sent.map(({ path, body }) => [path.replace('/api/workspaces/w1', ''), body])

beforeEach(() => {
  switchWorkspace.mockClear()
})
afterEach(cleanup)

test('asks on which account something stands, and keeps the answer', async () => {
  const sent = serve({ 'PUT /api/account-choices': () => json({ success: true }) })
  open({})
  storeWorkspaceId('w1')
  const accounts = [{ id: 'a1', code: '2241.02', name: '代收代付' }]
  const question = { role: 'staffInsurance', about: '', accounts }
  const data = { question }
  const undecided = new ApiError('“代扣社保”记入哪个明细科目', { code: 'ACCOUNT_UNDECIDED', status: 409, data })
  reportActionError(undecided, { action: '过账工资单' })
  await title('过账工资单前需要选择科目')
  const user = userEvent.setup()
  await user.click(screen.getByRole('combobox', { name: '明细科目' }))
  await user.click(screen.getByRole('option', { name: '2241.02 代收代付' }))
  await press('记住选择')
  await isClosed()
  expect(sent.map(({ body }) => body)).toEqual([{ role: 'staffInsurance', about: '', account_id: 'a1' }])
})

test('one click confirms the place and repeats the act; the next obstacle stays open', async () => {
  const answer = { confirmation_status: 'confirmed', city_maintenance_tax_location_type: null }
  const sent = serve({
    'POST /api/workspaces/w1/tax-location/confirm': () => json(answer),
    'POST /api/workspaces/w1/tax-location/city-maintenance-tax/confirm': () => json(answer),
  })
  open({ tax_location_label: '杭州市' })
  // The repeated act meets a second obstacle at once. This fails if closing the first dialog also
  // removes the request that the retry has just reported.
  const retry = vi.fn(() => reportActionError(blocker(CITY), { action: '计算增值税' }))
  reportActionError(blocker(LOCATION), { action: '计算增值税', retry })
  await screen.findByText(/税务所在地尚未确认。当前待确认所在地为「杭州市」/)
  await press('一键确认并重新计算增值税')
  await title('计算增值税前需要确认城建税所在地类型')
  expect(retry).toHaveBeenCalledOnce()
  // The mock doesn't change the context, so the second dialog still sees the record given to open,
  // with its place.
  expect(switchWorkspace.mock.calls[0]?.[1]).toMatchObject({ id: 'w1', tax_location_confirmation_status: 'confirmed' })
  await press('确认并重新计算增值税')
  await isClosed()
  // The first confirmation sends no body. In the second, urban is the type preselected when the
  // record names none, and the evidence carries the record's own place.
  expect(bodies(sent)).toEqual([
    ['/tax-location/confirm', undefined],
    [
      '/tax-location/city-maintenance-tax/confirm',
      { location_type: 'urban', evidence: { confirmed_location_label: '杭州市' } },
    ],
  ])
})

test('a failed repair keeps the dialog; without a place there is only the way to the settings', async () => {
  serve({ 'POST /api/workspaces/w1/tax-location/confirm': () => json({ code: 'X', message: '服务繁忙' }, 500) })
  open({ tax_location_label: '杭州市' })
  reportActionError(blocker(LOCATION))
  await press('一键确认税务所在地')
  const failed = await title('需要先确认税务所在地')
  // The busy text goes when the failed request has ended; only then does the check that nothing
  // was switched mean anything.
  await waitFor(() => expect(failed.textContent).not.toContain('处理中'))
  expect(switchWorkspace).not.toHaveBeenCalled()
  await press('暂不处理')
  await isClosed()

  // The first dialog and its handler must be gone before a second is rendered in the same test.
  cleanup()
  open({})
  reportActionError(blocker(LOCATION))
  await press('去工作区设置')
  await isClosed()
  // An output element has the role status by default.
  expect(screen.getByRole('status').textContent).toBe('/settings/workspace/general')
})
