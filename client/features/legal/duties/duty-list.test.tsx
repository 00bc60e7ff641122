import { screen, within } from '@testing-library/react'
import { expect, it, vi } from 'vitest'
import { useRead } from '#client/core/query/use-read.ts'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, pathsOf, serve } from '#client/core/testing/service.ts'
import { contractsApi } from '#domain/legal/contracts/api.ts'
import type { ContractObligation } from '#domain/legal/contracts/obligations.ts'
import type { EvidenceCandidate } from '#domain/legal/duties/evidence.ts'
import { DutyList } from './duty-list.tsx'

const duty = (id: string, more: Partial<ContractObligation> = {}): ContractObligation => ({
  id,
  sequence_no: 1,
  title: `${id}款`,
  obligation_type: 'payable',
  due_date: '2026-12-20',
  status: 'pending',
  planned_amount: '1000.00',
  percentage: null,
  terms: null,
  currency: 'CNY',
  financial_completion: 0.6,
  accounting_completion: 0,
  tax_evidence_completion: 0,
  performance_completion: 0,
  allocation_summary: {
    financial_allocated_amount: '600.00',
    accounting_allocated_amount: '0.00',
    tax_evidence_allocated_amount: '0.00',
  },
  evidence_links: [],
  evidence_policy: null,
  risk: { state: 'overdue', resolved: false, warnings: [], missingEvidenceTypes: ['bank_transaction', 'vat_invoice'] },
  ...more,
})

const candidate = (more: Partial<EvidenceCandidate> = {}): EvidenceCandidate => ({
  evidence: { id: 'b1', type: 'bank_transaction', date: '2026-12-21', counterpartyName: '乙公司', amount: '700.00' },
  reasons: ['相对方一致'],
  score: 35,
  remainingAllocatableAmount: '700.00',
  suggestedAllocationAmount: '400.00',
  ...more,
})

/** As the detail of a contract shows it. */
function Detail() {
  const { data } = useRead('contract', contractsApi.one, { params: { id: 'c1' } })
  return data ? <DutyList contractId="c1" obligations={data.obligations} /> : null
}

const candidatesOf = (id: string) => `GET /api/contracts/c1/obligations/${id}/evidence-candidates`

function open(
  obligations: () => ContractObligation[],
  answers: Parameters<typeof serve>[0] = {},
  permissions = ['contracts:review'],
) {
  const sent = serve({ 'GET /api/contracts/c1': () => json({ obligations: obligations() }), ...answers })
  return { ...openScreen(<Detail />, permissions), sent }
}

it('opens the first payment that lacks something, and asks for the evidence of no other', async () => {
  const paid = duty('首', { status: 'fulfilled', risk: { state: 'resolved', resolved: true, warnings: [] } })
  const waived = duty('免', { status: 'waived', risk: { state: 'resolved', resolved: true, warnings: [] } })
  const { user, sent } = open(() => [paid, waived, duty('a'), duty('b')], {
    [candidatesOf('a')]: () => json({ candidates: [] }),
    [candidatesOf('b')]: () => json({ code: 'X', message: '出错了' }, 422),
  })
  expect(await screen.findByText('必需但缺失：银行流水、发票')).toBeTruthy()
  expect(await screen.findByText(/^暂未找到可分配证据/)).toBeTruthy()
  const row = (name: string) => screen.getByRole('row', { name: new RegExp(`^${name}款 应付 · 到期 2026-12-20`) })
  expect(within(row('首')).getByText('已完成')).toBeTruthy()
  expect(within(row('免')).getByText('已豁免')).toBeTruthy()
  expect(row('a').textContent).toContain('资金 60%')
  await user.click(within(row('b')).getByRole('button'))
  expect(await screen.findByText('候选证据暂时无法加载，请稍后重试。')).toBeTruthy()
  expect(pathsOf(sent).filter((path) => path.includes('candidates'))).toEqual([candidatesOf('a'), candidatesOf('b')])
})

it('allocates no more than is free and needed, once, and waits for the figures', async () => {
  let isPaid = false
  let answer = () => {}
  const plan = (status: string) => json({ action_plan: { id: 'p1', status } })
  const { user, sent } = open(() => [duty('a', isPaid ? { financial_completion: 1 } : {})], {
    [candidatesOf('a')]: () => json({ candidates: isPaid ? [] : [candidate()] }),
    'POST /api/agent/tools/apply_contract_evidence_allocation/invoke': () => plan('pending'),
    'POST /api/agent/action-plans/p1/confirm': () =>
      new Promise((resolve) => {
        answer = () => {
          isPaid = true
          resolve(plan('completed'))
        }
      }),
  })
  await user.click(await screen.findByRole('button', { name: '分配此证据' }))
  const dialog = within(screen.getByRole('alertdialog', { name: '确认分配证据' }))
  const amount = dialog.getByRole('textbox', { name: '本次分配金额' })
  const confirm = dialog.getByRole('button', { name: '确认并更新履约进度' })
  expect(amount).toHaveProperty('value', '400.00')
  await user.clear(amount)
  await user.type(amount, '400.01')
  expect(dialog.getByText('分配金额不能超过可用额度。')).toBeTruthy()
  expect(confirm).toHaveProperty('disabled', true)
  await user.clear(amount)
  await user.type(amount, '400')
  await user.dblClick(confirm)
  await vi.waitFor(() => expect(pathsOf(sent).at(-1)).toContain('confirm'))
  answer()
  await vi.waitFor(() => expect(screen.queryByRole('alertdialog')).toBeNull())
  await vi.waitFor(() => expect(screen.getByRole('table').textContent).toContain('资金 100%'))
  await vi.waitFor(() => expect(screen.queryByText(/正在等待服务器刷新/)).toBeNull())
  const invoked = sent.filter(({ path }) => path.endsWith('/invoke'))
  expect(invoked.map(({ body }) => body)).toMatchObject([
    {
      arguments: {
        obligationId: 'a',
        evidenceType: 'bank_transaction',
        evidenceId: 'b1',
        allocatedAmount: '400.00',
        reason: '相对方一致',
        matchMethod: 'manual',
        confidence: 0.35,
      },
    },
  ])
})

it('leads to the contract that has used up a document, and offers no more of it', async () => {
  const usedFor = [{ name: '保洁合同 第1期款', url: '/legal?contract=c2' }]
  open(() => [duty('a')], {
    [candidatesOf('a')]: () => json({ candidates: [candidate({ remainingAllocatableAmount: '0.00', usedFor })] }),
  })
  const link = await screen.findByRole('link', { name: '保洁合同 第1期款' })
  expect(link.getAttribute('href')).toContain('c2')
  expect(screen.queryByRole('button', { name: '分配此证据' })).toBeNull()
})

it('keeps the dialog with what was typed when a change fails', async () => {
  const link = {
    id: 'l1',
    status: 'confirmed',
    evidence_type: 'bank_transaction',
    allocated_amount: '600.00',
    evidence_amount: '700.00',
    currency: 'CNY',
    name: '2026-12-20',
    counterparty: null,
    source_url: null,
  } as const
  const file = { ...link, id: 'l2', evidence_type: 'contract_attachment', allocated_amount: null } as const
  const gone = { ...link, id: 'l3', status: 'revoked' }
  const { user } = open(() => [duty('a', { evidence_links: [link, file, gone] })], {
    [candidatesOf('a')]: () => json({ candidates: [] }),
    'POST /api/agent/tools/apply_contract_evidence_update/invoke': () =>
      json({ tool_name: 'x', error: '银行流水 2026-12-20还可分配 ¥650.00，请调整金额后重试' }),
  })
  expect(await screen.findAllByRole('button', { name: '撤销关联' })).toHaveLength(2)
  await user.click(screen.getByRole('button', { name: '调整金额' }))
  const dialog = within(screen.getByRole('alertdialog', { name: '调整证据分配金额' }))
  const amount = dialog.getByRole('textbox', { name: '新的分配金额' })
  await user.clear(amount)
  await user.type(amount, '700')
  await user.click(dialog.getByRole('button', { name: '确认调整金额' }))
  await vi.waitFor(() => expect(dialog.getByRole('button', { name: '确认调整金额' })).toHaveProperty('disabled', false))
  expect(parseFloat((amount as HTMLInputElement).value)).toBe(700)
})

it('only shows to whom evidence is not given to decide', async () => {
  const { sent } = open(() => [duty('a')], {}, ['contracts:view'])
  expect(await screen.findByText('必需但缺失：银行流水、发票')).toBeTruthy()
  expect(screen.queryByText('可用证据建议')).toBeNull()
  expect(pathsOf(sent)).toEqual(['GET /api/contracts/c1'])
})
