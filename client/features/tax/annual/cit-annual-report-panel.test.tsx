/*
 * Tests the annual report panel through the screen, against a faked service and a fixed date.
 * `open` renders the panel with default answers that a test may override, and hands back the user
 * and the requests sent. The three tests follow the preview and its lines, the tie between an
 * analysis and its year, and a report that fails after an earlier one has loaded.
 */
import { screen, within } from '@testing-library/react'
import type { ReactNode } from 'react'
import { beforeEach, expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { Toaster } from '#client/ui/toaster.tsx'
import CitAnnualReportPanel from './cit-annual-report-panel.tsx'

beforeEach(() => {
  // Just `Date` is faked. With timers faked as well, the waiting inside the `findBy` queries would
  // stand still. December 2026 makes 2025 the year chosen at first. The function returned from the
  // hook runs after each test and restores the real clock.
  vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-12-23T04:00:00Z') })
  return () => vi.useRealTimers()
})

/**
 * The figures cover the cases of the main form: a plain amount, unreadable text, an investment
 * income of zero, which drops its line, and a total of zero, which keeps it. Figures not listed,
 * such as research costs, are missing altogether. Just 2025 has something left to fill in by hand.
 */
const report = (year: number) => ({
  year,
  a000000: { taxpayerIdNumber: '', taxpayerName: '杭州禾木', industry: '', accountingStandard: '', shareholders: [] },
  a100000: { revenue: '1234567.80', costOfSales: 'n/a', investmentIncome: '0.00', totalProfit: '0.00' },
  needsManualInput: year === 2025 ? ['A000000：股东'] : [],
})
const path = '/api/reports/tax-annual-report'

/**
 * `answers` is spread last, so a test's own answer replaces the default for the same route. The
 * default reads the year from the last four characters of the requested path, which ends in the
 * query's year.
 */
function open(answers: Parameters<typeof serve>[0] = {}, beside?: ReactNode) {
  const sent = serve({
    [`GET ${path}`]: ({ path: asked }) => json(report(Number(asked.slice(-4)))),
    [`POST ${path}/ai-analysis`]: () => json({ analysis: '### 风险提示', generated_by: 'rules' }),
    ...answers,
  })
  const page = (
    <>
      <CitAnnualReportPanel />
      {beside}
    </>
  )
  return { ...openScreen(page, ['tax:view']), sent }
}

it('previews last year by the lines of its form, with what people must fill in', async () => {
  const { user } = open()
  await screen.findByRole('button', { name: '下载数据' })
  // Row 0 is the header, so index 1 is the first line of the form. A cell's number, label and
  // amount run together in `textContent`.
  expect(screen.getAllByRole('row')[1]?.textContent).toBe('1营业收入1234567.80')
  const years = within(screen.getByLabelText('年度')).getAllByRole('option')
  expect(years.map(({ textContent }) => textContent)).toEqual([2026, 2025, 2024, 2023, 2022].map((y) => `${y} 年度`))
  await user.click(screen.getByRole('button', { name: '生成税务年报' }))
  const dialog = within(await screen.findByRole('dialog', { name: '税务年报预览 - 2025 年度' }))
  const lines = dialog.getAllByRole('row').map(({ textContent }) => textContent)
  expect(lines).toContain('1营业收入1234567.80')
  expect(lines).toContain('2营业成本—')
  expect(lines).toContain('6研发费用—')
  expect(lines.at(-1)).toBe('18利润总额0.00')
  // The number, the industry and the accounting standard are all empty in the fake report, hence
  // three.
  expect(dialog.getAllByText('未填写')).toHaveLength(3)
  dialog.getByText('A000000：股东')
})

it('shows an analysis only with its own year, and says who wrote it', async () => {
  const { user, sent } = open()
  await user.click(await screen.findByRole('button', { name: 'AI 辅助分析' }))
  const dialog = within(await screen.findByRole('dialog'))
  dialog.getByRole('button', { name: '分析报告（规则模式）' })
  dialog.getByRole('heading', { name: '风险提示' })
  // The request carries the year chosen on the page, here the default 2025.
  expect(sent.find(({ method }) => method === 'POST')?.body).toMatchObject({ workspace_id: 'w1', year: 2025 })
  await user.click(dialog.getAllByRole('button', { name: '关闭' })[0] as HTMLElement)
  await user.selectOptions(screen.getByLabelText('年度'), '2023')
  await screen.findByRole('button', { name: '下载数据' })
  await user.click(screen.getByRole('button', { name: '生成税务年报' }))
  const older = within(await screen.findByRole('dialog', { name: /2023/ }))
  // The analysis of 2025 is still held by the panel at this point, but must not appear under 2023.
  expect(older.queryByText(/分析报告/)).toBeNull()
  expect(older.getAllByRole('row').at(-1)?.textContent).toBe('13利润总额0.00')
})

it('tells why a report could not be made, and opens no older one', async () => {
  let isDown = false
  const answer = () =>
    isDown ? json({ code: 'TAX_RULE_MISSING', message: '请选择其他年度' }, 422) : json(report(2025))
  const { user } = open({ [`GET ${path}`]: answer }, <Toaster />)
  await screen.findByRole('button', { name: '下载数据' })
  // Turned on after the first load, so the panel already holds a report when the refetch fails.
  // That is the case in which an outdated preview could open by mistake.
  isDown = true
  await user.click(screen.getByRole('button', { name: '生成税务年报' }))
  await screen.findByText('生成失败')
  await screen.findByText('请选择其他年度')
  expect(screen.queryByRole('dialog')).toBeNull()
})
