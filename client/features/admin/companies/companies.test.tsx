/*
 * Runs the tenants, workspaces and verifications pages against a faked service, as a super
 * operator with all console codes. Where a test needs a write to show in later reads, the handlers
 * share a local variable: the write changes it and the next read answers from it. The tests then
 * look at both the texts on the screen and the requests that were sent, including their order and
 * bodies.
 */
import { screen, within } from '@testing-library/react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { OperatorContext } from '#client/core/workspace/permissions.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import { ConsoleCodes } from '#domain/admin/codes.ts'
import TenantsPage from './tenants-page.tsx'
import VerificationsPage from './verifications-page.tsx'
import WorkspacesPage from './workspaces-page.tsx'

beforeEach(() => void vi.spyOn(console, 'error').mockImplementation(() => undefined))

/**
 * The extra fields are spread last, so a test can override any default, such as the number of
 * entries or the suspension.
 */
const company = (id: string, more: object = {}) => ({
  id,
  name: `企业${id}`,
  legal_name: null,
  unified_social_credit_code: '91330203MA2J6E8N0W',
  tax_number: null,
  owner_email: `${id}@example.com`,
  owner_name: null,
  taxpayer_type: 'general',
  accounting_standard: null,
  member_count: 2,
  entry_count: 0,
  is_suspended: false,
  created_at: '2026-12-01T00:00:00Z',
  ...more,
})
/**
 * The total stays 3 whatever is deleted, so a number that shrinks on the screen must come from the
 * rows.
 */
const place = { total: 3, page: 1, limit: 20 }

const open = (page: React.ReactNode) =>
  openScreen(
    <OperatorContext value={{ isSuper: true, codes: ConsoleCodes }}>
      {page}
      <Toaster />
    </OperatorContext>,
  )
const press = (name: string | RegExp, role = 'button') => screen.findByRole(role, { name })

it('deletes the ticked tenants one after the other, and names those that stayed', async () => {
  let left = ['a', 'b', 'c']
  // Returns a handler, so the tenant leaves the list only when its request is served, not when the
  // routes are set up.
  const gone = (id: string) => () => {
    left = left.filter((one) => one !== id)
    return json({ id, name: '' })
  }
  const sent = serve({
    'GET /api/admin/tenants': () => json({ ...place, tenants: left.map((id) => company(id)) }),
    'DELETE /api/admin/tenants/a': gone('a'),
    'DELETE /api/admin/tenants/b': () => json({ code: 'HAS_VOUCHERS', message: '该工作区已有凭证' }, 409),
    'DELETE /api/admin/tenants/c': gone('c'),
  })
  const { user } = open(<TenantsPage />)
  // More than one checkbox may carry this name, so all are fetched and the first is used.
  const [all] = await screen.findAllByRole('checkbox', { name: '全选当前页' })
  await user.click(all as Element)
  await user.click(await press('批量删除 (3)'))
  expect(screen.getByText('此操作不可撤销，将删除 3 个租户。只有无凭证的工作区才能删除。')).toBeTruthy()
  await user.click(await press('确认'))
  expect(await screen.findByText('批量删除部分失败：2 成功 / 1 失败：企业b：该工作区已有凭证')).toBeTruthy()
  // The order matters here: c is still asked for after b was refused, so one failure doesn't end
  // the run.
  expect(pathsOf(sent).filter((path) => path.startsWith('DELETE'))).toEqual(
    ['a', 'b', 'c'].map((id) => `DELETE /api/admin/tenants/${id}`),
  )
  // Only b is left to tick, and the selection has been emptied, including the tenant that couldn't
  // be deleted.
  expect(await screen.findByText('已选 0 项 / 可选 1 项')).toBeTruthy()
})

it('shows a suspension at once, and closes the drawer of a tenant that has been deleted', async () => {
  // These two flags are the service's memory: list and detail both answer from them, so they can't
  // contradict each other after a suspension or deletion.
  let isThere = true
  let isSuspended = false
  const row = () => company('a', { is_suspended: isSuspended })
  serve({
    'GET /api/admin/tenants': () => json({ ...place, tenants: isThere ? [row()] : [] }),
    'GET /api/admin/tenants/a': () =>
      isThere
        ? json({ tenant: { ...row(), account_count: 0, updated_at: '2026-12-02T00:00:00Z' } })
        : json({ code: 'NOT_FOUND', message: '租户不存在' }, 404),
    'POST /api/admin/tenants/a/suspend': () => {
      isSuspended = true
      return json({ id: 'a' })
    },
    'DELETE /api/admin/tenants/a': () => {
      // From here on the detail answers 404. If the drawer read it again and reported that, the
      // check for the failure text below would catch it.
      isThere = false
      return json({ id: 'a', name: '企业a' })
    },
  })
  const { user } = open(<TenantsPage />)
  await user.click(await press('企业a'))
  const drawer = await screen.findByRole('dialog')
  await user.click(await within(drawer).findByRole('button', { name: '停用' }))
  expect(screen.getByText('停用后，"企业a" 的所有成员将无法访问。')).toBeTruthy()
  await user.click(await press('确认'))
  await user.click(await within(drawer).findByRole('button', { name: '删除' }))
  await user.click(await press('确认'))
  // Waits until no dialog at all is left, which covers the confirmation as well as the drawer.
  await vi.waitFor(() => expect(screen.queryByRole('dialog')).toBeNull())
  expect(screen.queryByText(/加载租户详情失败/)).toBeNull()
  expect(await screen.findByText('暂无数据')).toBeTruthy()
})

it('says how many vouchers go with a workspace before it deletes it', async () => {
  const sent = serve({
    'GET /api/admin/workspaces': () => json({ ...place, workspaces: [company('a', { entry_count: 12 })] }),
    'DELETE /api/admin/workspaces/a': () => json({ id: 'a', name: '企业a' }),
  })
  const { user } = open(<WorkspacesPage />)
  await user.click(await press(/更多操作/))
  await user.click(await press('删除工作区', 'menuitem'))
  // The 12 is the entry count of the served row, so the warning is told before any deletion is
  // asked for.
  expect(screen.getByText(/合同、员工等 12 条凭证记录）将被永久删除。/)).toBeTruthy()
  await user.click(await press('确认永久删除'))
  expect(await screen.findByText('工作区「企业a」已删除，所有数据已清除。')).toBeTruthy()
  expect(pathsOf(sent)).toContain('DELETE /api/admin/workspaces/a')
})

const asked = {
  id: 'r',
  workspace_id: 'a',
  workspace_name: '企业a',
  legal_name: '宁波海泊有限公司',
  unified_social_credit_code: '91330203MA2J6E8N0W',
  status: 'pending',
  created_at: '2026-12-01T00:00:00Z',
  license_file_url: '/uploads/a.pdf',
  license_original_file_name: '营业执照.pdf',
  license_mime_type: 'application/pdf',
  license_size_bytes: 1536,
  note: null,
  decided_at: null,
  decision_note: null,
  verified_with_code: ['海泊商贸'],
}
/**
 * One request is served but 120 are counted, which lets the test tell the size of the whole queue
 * from the number of rows shown.
 */
const queue = () => json({ requests: [asked], count: 120, status: 'pending' })

it('compares a licence with name and code, and sends a trimmed reason', async () => {
  const sent = serve({
    'GET /api/admin/workspace-verifications': queue,
    'POST /api/admin/workspace-verifications/r/decision': () => json({ id: 'r', status: 'rejected' }),
  })
  const { user } = open(<VerificationsPage />)
  expect(await screen.findByText('宁波海泊有限公司')).toBeTruthy()
  // 1536 bytes are 1.5 KB, shown rounded up to 2.
  expect(screen.getByText('2 KB · application/pdf')).toBeTruthy()
  expect(screen.getByText('海泊商贸')).toBeTruthy()
  expect(screen.getByText('共 120 条（最多显示 50 条，按提交时间倒序）')).toBeTruthy()
  await user.click(await press('驳回'))
  const reason = await screen.findByRole('textbox')
  await user.type(reason, '  ')
  // Spaces alone are no reason: the button stays disabled, and the counter below still says 0
  // after two of them.
  expect((await press('确认驳回')).matches(':disabled')).toBe(true)
  expect(screen.getByText('0/500 · 必填')).toBeTruthy()
  await user.type(reason, '模糊 ')
  await user.click(await press('确认驳回'))
  expect(await screen.findByText('已驳回，理由会展示给申请方')).toBeTruthy()
  // Two spaces, the word and one more space were typed; only the word is sent.
  expect(sent.find(({ method }) => method === 'POST')?.body).toEqual({ decision: 'reject', note: '模糊' })
})

it('warns when somebody else has decided, and opens the licence in a window of the click', async () => {
  // The opener starts out as the real window, so finding null there later proves that the page cut
  // the tie itself.
  const target = { opener: window, location: { replace: vi.fn() }, close: vi.fn() }
  const windows = vi.spyOn(window, 'open').mockReturnValue(target as unknown as Window)
  const sent = serve({
    'GET /api/admin/workspace-verifications': queue,
    'GET /api/admin/workspace-verifications/r/access-url': () => json({ url: 'https://files.example/a' }),
    'POST /api/admin/workspace-verifications/r/decision': () =>
      json({ code: 'WORKSPACE_VERIFICATION_REQUEST_ALREADY_DECIDED', message: '已被处理' }, 409),
  })
  const { user } = open(<VerificationsPage />)
  await user.click(await press('查看营业执照（5 分钟有效）'))
  // The window has to open within the click, since browsers may block one that opens after an
  // awaited answer. The address is put into it once it arrives.
  expect(windows).toHaveBeenCalled()
  await vi.waitFor(() => expect(target.location.replace).toHaveBeenCalledWith('https://files.example/a'))
  expect(target.opener).toBeNull()
  // Counts the reads of the pending queue so far. The number is taken before the click, so a rise
  // afterwards shows that the refused decision led to a new read.
  const reads = () => sent.filter(({ path }) => path.includes('status=pending')).length
  const before = reads()
  await user.click(await press('通过'))
  expect(await screen.findByText('这条申请已被其他管理员处理，队列已刷新')).toBeTruthy()
  await vi.waitFor(() => expect(reads()).toBeGreaterThan(before))
  // A conflict must not also be reported as a success.
  expect(screen.queryByText('已通过，该工作区认证生效')).toBeNull()
})
