/*
 * Checks the plan card together with its results and errors, as a reader sees them. The tables
 * feed partial plans through open and compare the card's text or its link; the last two tests
 * click the buttons. Text is read from the whole region, so neighbouring elements run together
 * without spaces in the expected strings.
 */
import { screen } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { providePages } from '#client/shell/pages.ts'
import type { ActionPlan } from '#domain/agent/plans/plans.ts'
import { planWith } from '#domain/testing/action-plan.ts'
import { ActionPlanCard } from './action-plan-card.tsx'

/**
 * Fields not given come from planWith. The first case relies on these making a pending voucher
 * plan, since it expects the label 确认记账.
 */
const open = (more: Partial<ActionPlan>, actions: object = {}) => {
  // Results draw a link only to a page that is provided. Just these two are, which is why the tax
  // correction case, leading to /agent, asks for its text alone.
  const page = { Page: () => null, load: async () => undefined }
  providePages({ '/journal-entries': page, '/legal': page })
  return openScreen(
    <ActionPlanCard actionPlan={planWith(more)} onConfirm={async () => {}} onCancel={async () => {}} {...actions} />,
  )
}
const text = () => screen.getByRole('region', { name: 'Agent 行动计划' }).textContent

// Each row holds a name, what differs in the plan, and the parts that its text must contain. In
// the first, the blank warning is dropped and the other two run together. In the payment schedule,
// 21删除 is the count 2 followed by the number 1 of the first entry. In the batch, the second item
// has no entry number and is named by its position, 凭证 2.
it.each<[string, Partial<ActionPlan>, string[]]>([
  [
    'asks',
    { expires_at: '明天', preview_payload: { warnings: ['缺附件', ' ', '重复'] } },
    ['缺附件重复', '有效至 明天', '确认记账'],
  ],
  [
    'tells every field, the old value with the new one, and how long a text goes on',
    {
      tool_name: 'update_contract',
      preview_payload: {
        title: '修改合同 A-1',
        fields: [
          { label: '乙方', before: '乙公司', value: '丙公司' },
          { label: '备注', value: '某'.repeat(432) },
          { label: '标的', before: `${'同'.repeat(120)}旧`, value: `${'同'.repeat(120)}新` },
          {
            label: '付款计划',
            entries: [
              { change: 'removed', fields: [{ label: '金额', value: '¥1.00' }] },
              { change: 'added', fields: [{ label: '金额', value: '¥2.00' }] },
            ],
          },
        ],
      },
    },
    [
      '修改合同 A-1',
      '乙方乙公司 → 丙公司',
      '显示全部 432 字',
      '同旧',
      '同新',
      '付款计划 · 21删除金额¥1.002新增金额¥2.00',
    ],
  ],
  [
    'asks to waive',
    { tool_name: 'apply_contract_obligation_resolution', input_payload: { resolution: 'waived' } },
    ['确认豁免'],
  ],
  ['asks for anything else', { tool_name: 'delete_everything', risk_level: 'critical' }, ['高风险', '确认执行']],
  [
    'tells of each voucher',
    {
      status: 'completed',
      tool_name: 'apply_journal_entry_batch',
      output_payload: {
        status: 'partially_completed',
        items: [
          { id: 1, status: 'completed', entryNumber: '记-3' },
          { status: 'failed', errorCode: 'JOURNAL_ENTRY_PERIOD_LOCKED' },
          { status: 'failed', errorCode: 'OTHER' },
        ],
      },
    },
    ['部分已执行', '记-3已完成', '凭证 2期间已锁定', '凭证 3未完成'],
  ],
  [
    'offers the new workbook',
    {
      status: 'completed',
      tool_name: 'update_workbook_cells',
      output_payload: { fileName: '工资.xlsx', version: 2, changedCells: 5, downloadUrl: '/uploads/x' },
    },
    ['工资.xlsx · 版本 2', '已修改 5 个单元格', '下载新版本'],
  ],
  [
    'tells of a tax correction',
    { status: 'completed', tool_name: 'bind_tax_correction_workbook', output_payload: { taskId: 't' } },
    ['报税更正任务已更新'],
  ],
  ['gives way', { status: 'invalidated', error_code: 'ACTION_PLAN_SUPERSEDED' }, ['已由新方案取代']],
  [
    'says what helps',
    { status: 'expired', error_code: 'ACTION_PLAN_EXPIRED', error_message: '已过期' },
    ['重新生成方案'],
  ],
])('%s', (_, more, shown) => {
  open(more)
  for (const part of shown) expect(text()).toContain(part)
})

// The slash in j/1 must arrive as %2F, which shows that ids are encoded and can't break the
// address.
it.each<[Partial<ActionPlan>, string, string]>([
  [{ output_payload: { journalId: 'j/1' } }, '查看凭证', '/journal-entries?id=j%2F1'],
  [
    { tool_name: 'apply_contract_obligation_resolution', output_payload: { contractId: 'c', id: 'o' } },
    '查看合同义务',
    '/legal?tab=contracts&contractId=c&obligationId=o',
  ],
])('leads to what %j has made', (more, name, href) => {
  open({ ...more, status: 'completed' })
  expect(screen.getByRole('link', { name }).getAttribute('href')).toBe(href)
})

it('opens the books of the year that the plan needs, where the screen can', async () => {
  const onInitializePeriod = vi.fn()
  // The message is needed too: the card draws its error part, with the button in it, only when
  // there is an error_message.
  const needs = { error_code: 'JOURNAL_ENTRY_PERIOD_NOT_INITIALIZED', error_message: '期间未初始化' }
  const { user, unmount } = open({ ...needs, input_payload: { entry_date: '2025-03-31' } }, { onInitializePeriod })
  await user.click(screen.getByRole('button', { name: '初始化会计期间' }))
  expect(onInitializePeriod).toHaveBeenCalledWith('2025')
  // The first card has to go, or the lookup by region would find two and throw. The second gets no
  // handler, so the hint takes the button's place.
  unmount()
  open(needs)
  expect(text()).toContain('初始化期间')
})

it('says why it was refused, until the next try', async () => {
  // The first answer rejects with a plain string instead of an Error, which leads to the card's
  // general text. The second resolves, and the alert must be gone after it.
  const answers = [() => Promise.reject('text'), () => Promise.resolve()]
  const { user } = open({}, { onConfirm: () => answers.shift()?.() })
  const confirm = screen.getByRole('button', { name: '确认记账' })
  await user.click(confirm)
  expect((await screen.findByRole('alert')).textContent).toBe('操作失败，请重试')
  await user.click(confirm)
  expect(screen.queryByRole('alert')).toBeNull()
})
