import { screen, waitFor, within } from '@testing-library/react'
import { useLocation } from 'react-router'
import { expect, it } from 'vitest'
import { refresh } from '#client/core/cache/client.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import type { AccountingPeriod, PeriodStatus } from '#domain/period/api.ts'
import { type ClosePreflight, type PeriodEndTaskStatus, periodEndTaskCatalogue } from '#domain/period/closing.ts'
import { periodsOfYear } from '#domain/period/periods.ts'
import PeriodEndPage from './period-end-page.tsx'

const year = (statusOf: (period: AccountingPeriod) => PeriodStatus): AccountingPeriod[] =>
  periodsOfYear(2025, 'general', '2025-12-31').map((period, place) => {
    const row = { ...period, id: `p${place + 1}`, workspace_id: 'w1', closed_at: null, closed_by: null }
    return { ...row, status: statusOf(row) }
  })
const march = year(() => 'open')[2] as AccountingPeriod

const preflightOf = (status: PeriodEndTaskStatus, more: Partial<ClosePreflight> = {}): ClosePreflight => ({
  period: march,
  checks: [{ checkKey: 'unposted_vouchers', message: '凭证均已过账', severity: 'blocker', status: 'pass' }],
  canClose: true,
  tasks: periodEndTaskCatalogue.map(({ id }) => ({ id, status })),
  ...more,
})

const Address = () => <output aria-label="地址">{useLocation().pathname + useLocation().search}</output>

const closer = ['period:view', 'period:close', 'entries:edit', 'entries:view', 'reports:view']

interface Given {
  preflight: () => ClosePreflight
  periods?: AccountingPeriod[]
  permissions?: string[]
  taxpayerType?: string
  path?: string
  answers?: Parameters<typeof serve>[0]
}

function open({
  preflight,
  periods = [march],
  permissions = closer,
  taxpayerType = 'general',
  path = '/',
  answers,
}: Given) {
  const sent = serve({
    'POST /api/period-end/preflight-close': () => json(preflight()),
    'GET /api/accounting-periods': () => json(periods),
    ...answers,
  })
  const company = { tax_filing_period: 'monthly', taxpayer_type: taxpayerType, accounting_standard: 'enterprise' }
  const screen = (
    <>
      <PeriodEndPage />
      <Address />
    </>
  )
  return { ...openScreen(screen, permissions, { company, path }), sent }
}

const card = (name: string) => within(screen.getByRole('region', { name }))
const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })

it('closes the period that the service has judged, and judges the next one', async () => {
  const next = { ...march, id: 'p4', month: 4 }
  let period: AccountingPeriod | null = march
  const { user, sent } = open({
    preflight: () => preflightOf('completed', { period }),
    answers: {
      'POST /api/rpc/close_accounting_period': () => {
        period = period === march ? next : null
        return json({ success: true })
      },
    },
  })
  await screen.findByRole('heading', { name: '当前会计期间：2025年3月' })
  expect(screen.getByTitle(/^结账进度：9\/9 项任务/).textContent).toMatch(/^准备就绪/)
  await user.click(button('关闭会计期间'))
  await screen.findByRole('heading', { name: '当前会计期间：2025年4月' })
  await waitFor(() => expect(button('关闭会计期间').disabled).toBe(false))
  await user.click(button('关闭会计期间'))
  await screen.findByRole('heading', { name: '没有可结账的开放期间', level: 2 })
  expect(sent.find(({ path }) => path.includes('close_accounting'))?.body).toEqual({
    p_workspace_id: 'w1',
    p_period_id: 'p3',
  })
  expect(screen.queryByRole('button', { name: '查看 凭证审核' })).toBeNull()
})

it('stays on the period that a colleague has closed meanwhile, until somebody goes on', async () => {
  const april = { ...march, id: 'p4', month: 4, start_date: '2025-04-01', end_date: '2025-04-30' }
  let period = march
  const { user } = open({ preflight: () => preflightOf('completed', { period }) })
  await screen.findByRole('heading', { name: '当前会计期间：2025年3月' })
  period = april
  await refresh(['close-preflight'])
  await screen.findByText('同事已关闭2025年3月')
  expect(screen.queryByRole('button', { name: '关闭会计期间' })).toBeNull()
  await user.click(button('继续处理2025年4月'))
  await screen.findByRole('heading', { name: '当前会计期间：2025年4月' })
  expect(button('关闭会计期间').disabled).toBe(false)
})

it('asks before it closes a period that still runs', async () => {
  const period = { ...march, id: 'running', end_date: '2999-03-31' }
  const { user, sent } = open({
    preflight: () => preflightOf('completed', { period }),
    answers: { 'POST /api/rpc/close_accounting_period': () => json({ success: true }) },
  })
  const isClosed = () => pathsOf(sent).some((path) => path.endsWith('close_accounting_period'))
  await user.click(await screen.findByRole('button', { name: '关闭会计期间' }))
  const question = within(screen.getByRole('alertdialog', { name: '2025年3月尚未结束' }))
  expect(isClosed()).toBe(false)
  await user.click(question.getByRole('button', { name: '仍要关闭' }))
  expect(isClosed()).toBe(true)
})

it.each([
  ['a required task is open', preflightOf('in-progress'), '还差 8 项'],
  ['a blocker stands', preflightOf('completed', { canClose: false }), '请先处理关账预检阻断项'],
])('closes nothing while %s', async (_, preflight, reason) => {
  open({ preflight: () => preflight })
  await screen.findByText(reason)
  expect(button('关闭会计期间').disabled).toBe(true)
  expect(screen.queryByText(/可以关账/)).toBeNull()
})

it('remembers a task that somebody goes on with, and leads to the records of that period', async () => {
  const { user, sent } = open({
    preflight: () => preflightOf('in-progress'),
    answers: { 'PUT /api/period-end/tasks/fixed-assets': () => json({ id: 'fixed-assets' }) },
  })
  await user.click(await screen.findByRole('button', { name: '继续 固定资产折旧' }))
  expect(screen.getByLabelText('地址').textContent).toBe(
    '/journal-entries?status=all&start_date=2025-03-01&end_date=2025-03-31',
  )
  expect(pathsOf(sent)).toContain('PUT /api/period-end/tasks/fixed-assets')
})

it('asks whether a period needs none of a task, and shows who said so', async () => {
  const tasks: ClosePreflight['tasks'] = [{ id: 'fixed-assets', status: 'in-progress', none_needed: null }]
  const { user, sent } = open({
    preflight: () => preflightOf('completed', { tasks }),
    answers: {
      'PUT /api/period-end/tasks/fixed-assets/none-needed': () => {
        tasks[0] = {
          id: 'fixed-assets',
          status: 'completed',
          none_needed: { by: '王会计', at: '2025-04-02T02:00:00Z' },
        }
        return json({ id: 'fixed-assets' })
      },
    },
  })
  await user.click(await screen.findByRole('button', { name: '继续 固定资产折旧' }))
  expect(pathsOf(sent).filter((path) => path.startsWith('PUT'))).toEqual([])
  await user.click(button('确认本期无需计提折旧'))
  await screen.findByText(/^王会计于 2025-04-02 .* 确认：本期无需计提折旧$/)
  expect(sent.find(({ path }) => path.endsWith('none-needed'))?.body).toEqual({ period_id: 'p3', is_none_needed: true })
  expect(button('撤回“本期无需计提折旧”').disabled).toBe(false)
})

it('lets nobody close, transfer or open again who may only look', async () => {
  const { user } = open({
    preflight: () => preflightOf('in-progress'),
    periods: year(() => 'closed'),
    permissions: ['period:view', 'reports:view'],
  })
  await screen.findByRole('heading', { name: '当前会计期间：2025年3月' })
  const forbidden = ['关闭会计期间', '损益结转', '执行年度结转'].flatMap((name) =>
    screen.getAllByRole<HTMLButtonElement>('button', { name }),
  )
  expect(forbidden.map(({ disabled }) => disabled)).toEqual([true, true, true, true])
  await user.click(await screen.findByRole('button', { name: '2025年4月 的更多操作' }))
  expect(screen.getAllByRole('menuitem').map(({ textContent }) => textContent)).toEqual(['查看'])
})

it('keeps in sight what a year lacks to be closed', async () => {
  const message = '2025年2月、2025年3月尚未结账；还有损益未结转'
  const { user } = open({
    preflight: () => preflightOf('completed'),
    answers: { 'POST /api/rpc/year_end_closing': () => json({ code: 'YEAR_NOT_READY', message }, 409) },
  })
  await user.click(await screen.findByRole('button', { name: '执行年度结转' }))
  await user.click(screen.getByRole('button', { name: '确认执行' }))
  await card('年度结转').findByText(message)
})

it('leaves months out of the history of a company that closes by the quarter now', async () => {
  open({ preflight: () => preflightOf('completed'), periods: year(() => 'closed'), taxpayerType: 'small_scale' })
  await screen.findByRole('button', { name: '2025年第1季度 的更多操作' })
  expect(screen.getAllByRole('button', { name: /的更多操作$/ })).toHaveLength(5)
})

it('judges the period that its address names', async () => {
  const { sent } = open({ preflight: () => preflightOf('completed'), path: `/period-end?periodId=${march.id}` })
  await screen.findByRole('heading', { name: '当前会计期间：2025年3月' })
  expect(pathsOf(sent)).toContain(`POST /api/period-end/preflight-close?period_id=${march.id}`)
})

it('names the periods that are opened together, and how to correct them', async () => {
  const { user, sent } = open({
    preflight: () => preflightOf('completed'),
    periods: year(({ start_date }) => (start_date < '2025-07-01' ? 'closed' : 'open')),
    answers: {
      'POST /api/rpc/batch_reopen_periods_from': () => json({ success: true, reopened_count: 4, reopened_ids: [] }),
    },
  })
  // Its quarter and year began earlier and open all the same.
  await user.click(await screen.findByRole('button', { name: '2025年5月 的更多操作' }))
  await user.click(screen.getByRole('menuitem', { name: '从此期间回溯' }))
  const dialog = within(screen.getByRole('alertdialog', { name: '确认回溯更正' }))
  expect(
    dialog
      .getAllByRole('listitem')
      .map(({ textContent }) => textContent)
      .slice(0, 4),
  ).toEqual(['2025年度', '2025年第2季度', '2025年5月', '2025年6月'])
  await user.click(dialog.getByRole('button', { name: '确认回溯 4 个期间' }))
  await screen.findByText('企业准则 — 追溯重述法')
  expect(sent.find(({ path }) => path.includes('batch_reopen'))?.body).toMatchObject({ p_from_period_id: 'p5' })
})
