import type { Query } from '@tanstack/react-query'
import { screen, waitFor, within } from '@testing-library/react'
import { beforeAll, beforeEach, expect, it } from 'vitest'
import { queryClient } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, type SentRequest, serve } from '#client/core/testing/service.ts'
import { providePages } from '#client/shell/pages.ts'
import { defaultDashboardLayout } from '#domain/dashboard/layout.ts'
import HomePage from './home-page.tsx'

const page = { Page: () => null, load: async () => undefined }
const [today = ''] = new Date(Date.now() + 8 * 3_600_000).toISOString().split('T')
const year = Number(today.slice(0, 4))

beforeAll(() =>
  providePages({
    '/tax-calendar': page,
    '/reports': page,
    '/journal-entries': page,
    '/opening-balances': page,
    '/reconciliation': page,
    '/settings/workspace/:tab': page,
  }),
)
beforeEach(() => {
  localStorage.clear()
  sessionStorage.clear()
})

const kpis = {
  cash: { balance: '80000.00', change_percent: -3, bank_account_id: null, last_entry_date: null },
  revenue: { current: '0.00', change_percent: null },
  expenses: { current: '0.00' },
  profit: { gross: '0.00', net: '0.00', margin_percent: null },
  journal_entries: {
    pending: 2,
    pending_change_percent: -10,
    total_this_month: 0,
    ai_generated: 0,
    ai_percent: 0,
  },
  bank_reconciliation: { unmatched_count: 3 },
  receivables: { balance: '0.00', reverse_balance: '0.00' },
  payables: { balance: '0.00', reverse_balance: '0.00' },
  period: null,
  period_to_close: null,
}
const status = { status: 'exceeded', percentage: 1.37, annual_revenue: '6850000.00', recommendation: '请尽快登记。' }

const noFindings = {
  ...{ has_issues: false, unposted_entries: 0, approved_entries: 0, unmatched_bank_transactions: 0 },
  ...{ reverse_balance_accounts: 0, duplicate_posted_voucher_groups: 0, duplicate_bank_transaction_groups: 0 },
}

const answers = {
  'GET /api/dashboard/layout': () => json({ layout: null }),
  'GET /api/dashboard/templates': () => json({ templates: [] }),
  'POST /api/rpc/get_dashboard_kpis': () => json(kpis),
  'POST /api/rpc/get_daily_revenue_expenses': () => json([]),
  'GET /api/tax-compliance/dashboard': () => json({ warnings: [] }),
  'GET /api/compliance-calendar': () => json({ events: [] }),
  'GET /api/tax-calendar/tasks': () => json({ tasks: [] }),
  'GET /api/accounting-periods': () => json([{ id: 'p', year, month: 1, start_date: today, end_date: today }]),
  'GET /api/finance-data-quality': () =>
    json({ quality: noFindings, links: {}, period: {}, close_readiness: { can_close: true, warnings: [] } }),
  'GET /api/journal-entries': () => json({ status_counts: { draft: 0, pending_review: 0 } }),
  'GET /api/accounts': () => json([{ id: 'a' }]),
  'GET /api/opening-balances': () => json([]),
  'PUT /api/auth/profile/preferences': () => json({ preferences: {} }),
  'GET /api/workspaces/w1/revenue-status': () => json(status),
  'PATCH /api/workspaces/w1/dismiss-alert': () => json({}),
}

const owner = ['reports:view', 'entries:view', 'entries:edit', 'workspace:editsettings', 'dashboard:manage']
const company = {
  taxpayer_type: 'general',
  settings: { setup_completed: true },
  jurisdiction_profile: { jurisdiction: 'CN', functional_currency: 'CNY' },
}

const open = (permissions = owner, more: { answers?: object; company?: object } = {}) => {
  const sent: SentRequest[] = serve({ ...answers, ...more.answers })
  return { ...openScreen(<HomePage />, permissions, { company: { ...company, ...more.company } }), sent }
}

const card = (name: string) => screen.findByRole('region', { name })

it('shows figures only where there are some to compare, and in the words of each card', async () => {
  open()
  expect((await card('现金及等价物')).textContent).toBe('现金及等价物¥8.0万-3.0%较上月变化')
  expect((await card('本月营收')).textContent).toBe('本月营收¥0')
  expect((await card('待审核凭证')).textContent).toBe('待审核凭证2-10.0%本月共 0 笔')
  expect(screen.getByRole('link', { name: /3 条银行流水未匹配/ }).getAttribute('href')).toBe('/reconciliation')
})

it.each([
  ['a bookkeeper without reports', ['entries:view', 'entries:edit'], ['今天要做什么'], ['财务健康', '收支趋势']],
  [
    'a reader',
    ['reports:view'],
    ['财务健康', '智能推荐', '收支趋势'],
    ['今天要做什么', '开始使用 — 设置进度', '自定义'],
  ],
])('%s sees what concerns them, and no failure', async (_, permissions, seen, unseen) => {
  open(permissions)
  for (const text of seen) expect(await screen.findByText(text)).toBeTruthy()
  for (const text of unseen) expect(screen.queryByText(text)).toBeNull()
  expect(screen.queryByRole('alert')).toBeNull()
})

it('never passes a failure off as nothing', async () => {
  let isReached = false
  const kpisOrNot = () => (isReached ? json(kpis) : json({ error: 'x' }, 400))
  const { user } = open(owner, { answers: { 'POST /api/rpc/get_dashboard_kpis': kpisOrNot } })
  const failure = await screen.findByRole('alert', { name: '财务概览加载失败' })
  expect(screen.queryByText('财务健康')).toBeNull()
  isReached = true
  await user.click(within(failure).getByRole('button', { name: '重试' }))
  await card('现金及等价物')
})

it('shows what is known when one answer does not come', async () => {
  open(owner, { answers: { 'GET /api/tax-compliance/dashboard': () => new Promise(() => undefined) } })
  await card('现金及等价物')
})

it('goes on showing the last days when they cannot be read by themselves', async () => {
  const { user } = open(owner, {
    answers: {
      'POST /api/rpc/get_daily_revenue_expenses': ({ body }: SentRequest) =>
        (body as { p_days: number }).p_days === 30 ? json([]) : json({ error: 'x' }, 400),
    },
  })
  await user.click(await screen.findByRole('radio', { name: '最近7天' }))
  const hasFailed = ({ state }: Query) => state.status === 'error'
  await waitFor(() => expect(queryClient.getQueryCache().findAll({ predicate: hasFailed })).toHaveLength(1))
  expect(screen.getByRole('radio', { name: '最近7天' }).getAttribute('aria-checked')).toBe('true')
})

it('leads a company without old books to what completes its checklist', async () => {
  const { unmount } = open([...owner, 'workspace:viewsettings'])
  const way = await screen.findByRole('link', { name: /没有旧账/ })
  expect(way.getAttribute('href')).toBe('/settings/workspace/general')
  unmount()
  open(owner, { company: { established_date: `${year}-01-08` } })
  await card('现金及等价物')
  expect(screen.queryByText('开始使用 — 设置进度')).toBeNull()
})

it('asks nothing for a checklist that was dismissed', async () => {
  const { user, unmount } = open()
  await user.click(await screen.findByRole('button', { name: '忽略引导清单' }))
  expect(screen.queryByText('开始使用 — 设置进度')).toBeNull()
  unmount()
  const { sent } = open()
  await card('现金及等价物')
  expect(pathsOf(sent).filter((path) => /accounts|opening-balances/.test(path))).toEqual([])
})

it('leads a small company over the limit, and lets it read the last step though its alert is gone', async () => {
  const { user, sent } = open(owner, {
    company: { taxpayer_type: 'small_scale' },
    answers: {
      'PATCH /api/workspaces/w1': () => json({ id: 'w1', ...company }),
      'GET /api/workspaces': () => json([]),
    },
  })
  await user.click(await screen.findByRole('button', { name: '查看详情' }))
  await user.click(await screen.findByRole('button', { name: '下一步' }))
  await user.click(screen.getByRole('button', { name: '下一步' }))
  await user.click(screen.getByRole('button', { name: '确认转换' }))
  expect(await screen.findByText('转换成功')).toBeTruthy()
  expect(sent.find(({ method, path }) => method === 'PATCH' && path === '/api/workspaces/w1')?.body).toEqual({
    taxpayer_type: 'general',
    tax_filing_period: 'monthly',
    annual_revenue_threshold_status: 'converted',
  })
})

it('arranges the page by keyboard and saves what was arranged', async () => {
  let saved: object[] | null = null
  const { user, sent } = open(owner, {
    answers: {
      'GET /api/dashboard/layout': () => json({ layout: saved }),
      'PUT /api/dashboard/layout': () => json({}),
    },
  })
  const customize = await screen.findByRole('button', { name: '自定义' })
  // Meanwhile in another window.
  saved = defaultDashboardLayout.map((entry) => ({ ...entry, visible: entry.id !== 'expenses' }))
  await user.click(customize)
  const save = await screen.findByRole<HTMLButtonElement>('button', { name: '保存布局' })
  expect(save.disabled).toBe(true)
  screen.getByRole('button', { name: '上移本月营收' }).focus()
  await user.keyboard('{Enter}')
  // At the top there is no further way up.
  expect(document.activeElement?.getAttribute('aria-label')).toBe('下移本月营收')
  expect(screen.getByText('本月营收：第 1 项，共 8 项')).toBeTruthy()
  await user.click(save)
  await waitFor(() => expect(screen.queryByRole('button', { name: '保存布局' })).toBeNull())
  const titles = within(await screen.findByRole('group', { name: '核心指标' })).getAllByRole('heading')
  expect(titles.slice(0, 3).map(({ textContent }) => textContent)).toEqual(['本月营收', '现金及等价物', '毛利润'])
  expect(pathsOf(sent).filter((path) => path === 'GET /api/dashboard/layout')).toHaveLength(2)
})
