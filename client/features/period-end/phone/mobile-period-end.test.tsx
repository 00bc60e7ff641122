import { screen, within } from '@testing-library/react'
import { useLocation } from 'react-router'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { type ClosePreflight, type PeriodEndTaskId, periodEndTaskCatalogue } from '#domain/period/closing.ts'
import MobilePeriodEndChecklist from './mobile-period-end.tsx'

const period = {
  id: 'p1',
  workspace_id: 'w1',
  ...{ year: 2026, month: 11, quarter: null, status: 'open', start_date: '2026-11-01', end_date: '2026-11-30' },
} as unknown as ClosePreflight['period']

const Address = () => <output aria-label="地址">{useLocation().pathname}</output>

const permissions = ['period:view', 'period:close', 'entries:view', 'entries:edit', 'reports:view']

function open(unfinished: readonly PeriodEndTaskId[], more: Partial<ClosePreflight> = {}) {
  const tasks = periodEndTaskCatalogue.map(({ id }) => ({
    id,
    status: unfinished.includes(id) ? ('in-progress' as const) : ('completed' as const),
  }))
  const sent = serve({
    'POST /api/period-end/preflight-close': () => json({ period, checks: [], canClose: true, tasks, ...more }),
    'POST /api/rpc/close_revenue_expenses_to_profit': () => json({ success: true, unposted: 0 }),
    'PUT /api/period-end/tasks/bank-reconciliation': () => json({ success: true }),
    'POST /api/rpc/close_accounting_period': () => json({ success: true }),
  })
  const page = (
    <>
      <MobilePeriodEndChecklist />
      <Address />
    </>
  )
  const company = { taxpayer_type: 'general', tax_filing_period: 'monthly' }
  return { ...openScreen(page, permissions, { company }), sent }
}

const button = (name: string) => screen.getByRole<HTMLButtonElement>('button', { name })

it('leads to what is still to do, and transfers the profit itself', async () => {
  const failed = { severity: 'blocker', status: 'fail' } as const
  const checks = [{ ...failed, checkKey: 'unmatched_bank_lines', message: '有 3 笔银行流水待匹配' }]
  const { user, sent } = open(['bank-reconciliation', 'profit-transfer', 'generate-reports'], {
    checks,
    canClose: false,
  })
  await screen.findByText('结账期间：2026年11月')
  screen.getByText('还需完成：生成财务报表')
  screen.getByText('有 3 笔银行流水待匹配')
  expect(button('关闭当前期间').disabled).toBe(true)
  expect(screen.queryByRole('button', { name: '处理 凭证审核' })).toBeNull()
  await user.click(button('处理 结转损益'))
  const question = within(screen.getByRole('alertdialog', { name: '结转2026年11月损益' }))
  question.getByText(/日期为 2026-11-30 的凭证并直接过账/)
  expect(pathsOf(sent).some((path) => path.includes('to_profit'))).toBe(false)
  await user.click(question.getByRole('button', { name: '结转并过账' }))
  await user.click(button('修复 银行对账'))
  expect(screen.getByLabelText('地址').textContent).toBe('/reconciliation')
  const writes = pathsOf(sent).filter((path) => !path.includes('preflight'))
  expect(writes[0]).toBe('POST /api/rpc/close_revenue_expenses_to_profit')
  expect(writes[1]).toContain('bank-reconciliation')
})

it('asks before it closes the month', async () => {
  const { user, sent } = open([])
  await user.click(await screen.findByRole('button', { name: '关闭当前期间' }))
  const isClosed = () => pathsOf(sent).some((path) => path.endsWith('close_accounting_period'))
  const question = within(screen.getByRole('alertdialog'))
  expect(isClosed()).toBe(false)
  await user.click(question.getByRole('button', { name: '关闭当前期间' }))
  expect(isClosed()).toBe(true)
})
