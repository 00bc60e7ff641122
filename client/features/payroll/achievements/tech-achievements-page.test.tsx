/*
 * Runs the achievements page against a simulated service and checks both what is shown and what is
 * sent. The first test goes through reading, submitting and creating in one session, so its later
 * steps build on the earlier ones. The second checks that a company outside the mainland gets a
 * notice and causes no request.
 */
import { screen, within } from '@testing-library/react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import type { TechAchievementFiling } from '#domain/payroll/achievements/api.ts'
import TechAchievements from './tech-achievements-page.tsx'

const person = '0197a000-0000-7000-8000-000000000001'
/**
 * Also the base for the second record and for the answers to the writes, so a change here reaches
 * several expectations.
 */
const draft: TechAchievementFiling = {
  id: 'a',
  employee_id: person,
  achievement_type: 'investment_deferral',
  achievement_name: '节能电机专利',
  filing_date: '2026-12-01',
  valuation_amount: '1234.50',
  cash_reward_amount: null,
  deferral_period: 36,
  tax_treatment: 'deferred',
  status: 'draft',
  remark: null,
}
/**
 * Without an identity number, so that the option's label has to fall back to 无身份证.
 */
const employee = { id: person, name: '王小明', id_card_no: null }

it('shows filings by regime, submits a draft after asking, and keeps amounts of other regimes back', async () => {
  // The second record covers the gaps: its employee is not in the staff list, its amount is zero
  // and it is already filed.
  const records = [draft, { ...draft, id: 'b', employee_id: 'gone', valuation_amount: '0.00', status: 'filed' }]
  const sent = serve({
    'GET /api/employees': () => json({ employees: [employee], pagination: { total_pages: 1 } }),
    'GET /api/tech-achievements': () => json({ records }),
    'POST /api/tech-achievements/a/post': () => json({ ...draft, status: 'filed' }),
    'POST /api/tech-achievements': () => json(draft),
  })
  const { user } = openScreen(<TechAchievements />, ['employees:view', 'deduction:view', 'deduction:manage'])
  // The first row is the table's header and is skipped.
  const [, first, second] = await screen.findAllByRole('row')
  // The text of neighbouring cells runs together without spaces, so this checks amount, treatment,
  // period and state in their order.
  expect(first?.textContent).toContain('¥1,234.50递延纳税36月草稿')
  // The dash at the start stands for the unknown employee and the later one for the amount of
  // 0.00.
  expect(second?.textContent).toMatch(/^—.*—递延纳税36月已备案$/)
  // The draft alone offers this act, so the query finds exactly one button.
  await user.click(screen.getByRole('button', { name: /^提交备案 / }))
  await user.click(within(screen.getByRole('alertdialog')).getByRole('button', { name: '确认提交' }))
  expect(pathsOf(sent)).toContain('POST /api/tech-achievements/a/post')

  await user.click(screen.getByRole('button', { name: '新增备案' }))
  const dialog = within(screen.getByRole('dialog', { name: '新增技术成果投资入股递延纳税备案' }))
  await user.click(dialog.getByRole('combobox', { name: /员工/ }))
  await user.click(screen.getByRole('option', { name: '王小明 (无身份证)' }))
  await user.type(screen.getByLabelText(/成果名称/), '软件著作权')
  // Typed under the first type on purpose. After the switch to the cash reward below, this 500
  // must not be sent.
  await user.type(screen.getByLabelText(/评估金额/), '500')
  await user.click(screen.getByRole('combobox', { name: /备案类型/ }))
  await user.click(screen.getByRole('option', { name: '科技成果转化现金奖励' }))
  await user.click(screen.getByRole('button', { name: '创建' }))
  // The first attempt is held up by the missing reward amount, which shows that the rule follows
  // the newly chosen type.
  await screen.findByText('现金奖励类型需要填写奖励金额')
  await user.type(screen.getByLabelText(/奖励金额/), '99.5')
  await user.click(screen.getByRole('button', { name: '创建' }))
  // Submitting the draft was a POST too, so the last one is taken. The valuation goes out as null
  // although 500 was typed before.
  expect(sent.findLast(({ method }) => method === 'POST')?.body).toMatchObject({
    achievement_type: 'cash_reward',
    valuation_amount: null,
    cash_reward_amount: '99.5',
  })
})

it('asks nothing for a company from elsewhere', () => {
  // No answers are prepared, because the page is expected to ask for nothing; the empty list of
  // requests at the end confirms it.
  const sent = serve({})
  openScreen(<TechAchievements />, [], { company: { jurisdiction_profile: { jurisdiction: 'HK' } } })
  expect(screen.getByText(/^当前工作区属于.*香港/)).toBeTruthy()
  expect(sent).toEqual([])
})
