import { screen, waitFor, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import AuditLogsPage from './audit-logs-page.tsx'
import AuditSnapshotsPage from './audit-snapshots-page.tsx'

const saved = vi.hoisted(() => vi.fn())
vi.mock('#client/core/files/download.ts', () => ({ downloadBlob: saved }))

const textOf = (file: Blob) =>
  new Promise((resolve) => {
    const reader = new FileReader()
    reader.onload = () => resolve(reader.result)
    reader.readAsText(file)
  })

const entry = {
  id: 'e1',
  created_at: '2026-12-23T04:00:00Z',
  action: 'close',
  entity_type: 'period',
  entity_description: '=2026年1月',
  user_name: null,
  user_email: null,
  status: 'failed',
  old_values: null,
  new_values: null,
  changed_fields: ['status'],
  metadata: null,
  affected_rows: 1,
  error_message: 'PERIOD_NOT_READY: 还有未过账的凭证',
}
const run = '01a2a4ca-c4a6-7dba-a56e-d4a485f29f49'
const event = { id: 'v1', occurred_at: entry.created_at, site_key: 'hk', action: 'accounts.query', decision: 'deny' }

const answers = {
  'GET /api/audit-logs': ({ path }: { path: string }) => json(path.includes('count=true') ? { count: 140 } : [entry]),
  'GET /api/audit-logs/export': () => json({ message: '服务繁忙' }, 413),
  'GET /api/audit-logs/agent-events': ({ path }: { path: string }) =>
    json({
      items: [{ ...event, id: path }],
      pagination: { next_cursor: path.includes('cursor') ? null : 'next' },
    }),
}

it('shows an act with its details, and saves the rows at hand with a warning where the export fails', async () => {
  serve(answers)
  const { user } = openScreen(<AuditLogsPage />, ['audit:view'])
  await user.click(await screen.findByText('结账'))
  const details = within(await screen.findByRole('dialog', { name: '操作日志详情' }))
  for (const text of ['系统', '会计期间', entry.error_message, '变更前后的值只对有权查看此类记录的成员显示。']) {
    expect(details.getByText(text)).toBeTruthy()
  }
  await user.keyboard('{Escape}')
  await user.click(screen.getByRole('button', { name: '导出日志' }))
  await waitFor(() => expect(saved).toHaveBeenCalled())
  const [file, name] = saved.mock.lastCall ?? []
  expect(name).toMatch(/^audit-logs-\d{4}-\d\d-\d\d\.csv$/)
  expect(await textOf(file)).toContain('结账,会计期间,\t=2026年1月,')
})

it('shows what the assistant did in the run of the address, and older events on request', async () => {
  const sent = serve(answers)
  const { user } = openScreen(<AuditLogsPage />, ['audit:view'], { path: `/audit-logs?view=agent&run=${run}` })
  expect(await screen.findByText(`当前 Run：${run}`)).toBeTruthy()
  await user.click(await screen.findByRole('button', { name: '加载更早证据' }))
  await waitFor(() => expect(screen.getAllByText('accounts.query')).toHaveLength(2))
  expect(screen.queryByRole('button', { name: '加载更早证据' })).toBeNull()
  expect(pathsOf(sent).at(-1)).toContain(`run=${run}`)
  await user.click(screen.getByRole('tab', { name: '业务操作' }))
  expect(await screen.findByText('操作记录')).toBeTruthy()
})

it('keeps the trail of the assistant to those who audit', async () => {
  serve(answers)
  openScreen(<AuditLogsPage />, [], { path: '/audit-logs?view=agent' })
  expect(await screen.findByText('操作记录')).toBeTruthy()
  expect(screen.queryByRole('tab', { name: 'AI 助手与页面助手' })).toBeNull()
})

const snapshot = { id: 's1', status: 'sealed', created_at: entry.created_at, manifest_hash: 'abcdef0123456789' }
const file = { fileType: 'accounts', storageKey: 'snapshots/s2/accounts.csv', sha256: '', size: 1 }
const made = { ...snapshot, id: 's2', manifest: { tables: { accounts: { rowCount: 88 } }, files: [file] } }

it('seals the books, shows what is in the snapshot and opens its files', async () => {
  let isMade = false
  const sent = serve({
    'GET /api/accounting-periods': () => json([]),
    'GET /api/audit-snapshots': () => json(isMade ? [made, snapshot] : []),
    'GET /api/audit-snapshots/s2': () => json(made),
    'GET /api/audit-snapshots/s2/files/accounts.csv': () => new Response('编码'),
    'POST /api/audit-snapshots': () => {
      isMade = true
      return json(made)
    },
  })
  const { user } = openScreen(<AuditSnapshotsPage />, ['audit:view', 'audit:snapshot', 'entries:view'])
  expect(await screen.findByText('暂无快照')).toBeTruthy()
  expect(screen.queryByText('快照详情')).toBeNull()
  await user.click(screen.getByRole('button', { name: '创建快照' }))
  expect(await screen.findByText('88')).toBeTruthy()
  expect(screen.getByText(made.manifest_hash)).toBeTruthy()
  await user.click(screen.getByRole('button', { name: '下载 会计科目' }))
  await waitFor(() => expect(saved).toHaveBeenLastCalledWith(expect.anything(), 'accounts.csv'))
  expect(pathsOf(sent)).toContain('GET /api/audit-snapshots/s2/files/accounts.csv')
})
