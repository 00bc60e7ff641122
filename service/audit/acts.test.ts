import { expect, it } from 'vitest'
import { openDueYears } from '../period/index.ts'
import { toolbox } from '../routes.ts'
import { assistantOf } from '../testing/assistant.ts'
import { bankOf } from '../testing/bank.ts'
import { bookkeeperOf } from '../testing/books.ts'
import { contractsOf, payments } from '../testing/contracts.ts'
import { correctionsOf } from '../testing/corrections.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const company = await house.owner()
const { invoke, confirm } = assistantOf(house)
const { openAccount, addLine } = bankOf(house)

const lineId = await addLine(company, await openAccount(company), 'debit', '100.00')
const entryId = await bookkeeperOf(house).book(company, '2202', '1002', '100.00')
const rent = await contractsOf(house).agree(company, {}, payments(['100', '2026-12-20']))
const { body: agreed } = await house.request(`GET /api/contracts/${rent.id}`, company)
const obligationId: string = agreed.obligations[0].id
const { templates } = (await house.request('GET /api/custom-ledger-views/catalog/definitions', company)).body

const address = `/api/workspaces/${company.workspaceId}`
await house.request(`PATCH ${address}`, company, { registered_address: '广东省深圳市南山区科技路 1 号' })
await house.request(`POST ${address}/tax-location/confirm`, company, {})
const corrections = correctionsOf(house, company)
const { body: correction } = await corrections.send('', { fiscal_year: 2024, idempotency_key: 'a year before' })
const workbook = { task_id: correction.id, file_url: await corrections.uploadWorkbook() }
await confirm(company, await invoke(company, 'tax_correction_tasks.bind_workbook', workbook))
await corrections.send(`/${correction.id}/import-workbook`)

const entryDate = '2026-12-20'
const voucher = {
  entryDate,
  description: '购买办公用品',
  attachmentCount: 0,
  lines: [
    { accountCode: '5602', debitAmount: '10' },
    { accountCode: '1002', creditAmount: '10' },
  ],
}
const items = [{ category: '差旅费', expense_date: entryDate, amount: '553' }]
const invoice = {
  direction: 'input',
  invoice_type: 'vat_special',
  invoice_number: '25317000000123456789',
  issue_date: entryDate,
  buyer_name: '测试公司',
  seller_name: '杭州供应商',
  amount_excl_tax: '100',
  tax_rate: '13',
}
const payment = { payee_name: '韩梅', period: '2026-12', gross_amount: '3000' }
const ledger = { operation: 'create', name: '现金', definition: templates[0].definition }

const draft = { title: '租赁合同', contractType: 'rental', partyA: '测试公司', counterpartyName: '乙公司' }
const part = { obligationId, evidenceType: 'bank_transaction', evidenceId: lineId, allocatedAmount: '50' }

/** What each tool is given, where `made` is the record of the plan before, and what the log then says. */
const cases: [tool: string, given: (made: string) => object, ...acts: string[]][] = [
  // Before there are drafts, which keep a period open.
  ['accounting_periods.close', () => ({}), 'close period'],
  ['accounting_periods.reopen', (periodId) => ({ periodId }), 'reopen period'],
  ['propose_journal_entry', () => voucher, 'create journal_entry'],
  [
    'propose_journal_entry_batch',
    () => ({ items: [{ input: voucher }, { input: voucher }] }),
    'create journal_entry',
    'create journal_entry',
  ],
  ['bookkeeping.submit_entry_review', () => ({}), ...Array(3).fill('submit_review journal_entry')],
  ['expense_claim.create', () => ({ title: '出差', items }), 'create expense_category', 'create expense_claim'],
  ['expense_claim.update', (claim_id) => ({ claim_id, title: '去上海' }), 'update expense_claim'],
  ['expense_claim.submit', (claim_id) => ({ claim_id }), 'submit_review expense_claim'],
  ['invoices.create', () => invoice, 'create invoice'],
  ['invoices.update', (invoice_id) => ({ invoice_id, changes: { remarks: '合同 2' } }), 'update invoice'],
  [
    'reconciliation_matches.match',
    () => ({ bankTransactionId: lineId, journalEntryId: entryId }),
    'match bank_transaction',
  ],
  ['reconciliation_matches.unmatch', () => ({ bankTransactionId: lineId }), 'unmatch bank_transaction'],
  [
    'reconciliation_records.generate',
    () => ({ start_date: '2026-11-01', end_date: '2026-11-30', bank_statement_balance: '0' }),
    'create reconciliation',
  ],
  ['propose_custom_ledger_view', () => ledger, 'create custom_ledger'],
  ['employees.create_batch', () => ({ employees: [{ name: '张三', hire_date: '2026-01-01' }] }), 'create employee'],
  ['employees.update_batch', (id) => ({ employees: [{ id, position: '会计' }] }), 'update employee'],
  ['employees.terminate_batch', (id) => ({ ids: [id] }), 'update employee'],
  ['labor_persons.create', () => ({ name: '韩梅' }), 'create labor_person'],
  ['labor_fee_payments.create', () => payment, 'create classified_income'],
  ['apply_contract_upsert', () => ({ draft }), 'create contract'],
  ['contracts.propose_upsert', () => draft, 'create contract'],
  ['contracts.upsert', (contract_id) => ({ contract_id, remark: '已盖章' }), 'update contract'],
  ['apply_contract_evidence_allocation', () => part, 'match contract_evidence'],
  [
    'apply_contract_evidence_update',
    (linkId) => ({ obligationId, linkId, allocatedAmount: '60' }),
    'update contract_evidence',
  ],
  ['apply_contract_evidence_revocation', (linkId) => ({ obligationId, linkId }), 'unmatch contract_evidence'],
  [
    'apply_contract_obligation_resolution',
    () => ({ obligationId, resolution: 'waived' }),
    'update contract_obligation',
  ],
  ['tax_correction_tasks.create', () => ({ fiscal_year: 2025 }), 'create tax_correction_task'],
  ['tax_correction_tasks.bind_workbook', (task_id) => ({ ...workbook, task_id }), 'update tax_correction_task'],
  ['tax_correction_tasks.confirm_data', () => ({ task_id: correction.id }), 'confirm tax_correction_task'],
  ['audit_snapshots.create', () => ({}), 'seal audit_snapshot'],
  ['accounting_periods.initialize', () => ({ year: 2027 }), 'create period'],
]

/** Made many at once, so that no single one is named. */
const inGroups = ['create expense_category', 'create period']

it('knows every tool with which the assistant writes', () => {
  const writing = [...toolbox.tools.values()].filter((tool) => 'plan' in tool).map(({ name }) => name)
  expect(cases.map(([tool]) => tool).sort()).toEqual(writing.sort())
})

let made = ''
it.each(cases)('names once what %s has written for the assistant', async (tool, given, ...acts) => {
  const { action_plan: proposed, error } = await invoke(company, tool, given(made))
  expect(error).toBeUndefined()
  const { body, headers } = await house.request(`POST /api/agent/action-plans/${proposed.id}/confirm`, company)
  const { rows } = await house.superuser.query(
    `select action || ' ' || entity_type as act, entity_id as id, user_id, source from audit_logs
     where request_id = $1 and entity_type <> 'action_plan' order by act`,
    [headers.get('x-request-id')],
  )
  expect(rows).toEqual(
    acts.map((act) => ({
      act,
      id: inGroups.includes(act) ? null : expect.any(String),
      user_id: company.id,
      source: 'agent',
    })),
  )
  made = rows.at(-1)?.id
  if (made) expect(JSON.stringify(body.action_plan)).toContain(made)
})

it('names what a job has done for a company, without a person', async () => {
  const other = await house.owner()
  house.clock.now = new Date('2027-01-02T02:00:00Z')
  await openDueYears({ service: house.service, now: house.clock.now })
  const { rows } = await house.superuser.query(
    'select action, entity_type, user_id, source, created_at from audit_logs where workspace_id = $1',
    [other.workspaceId],
  )
  const act = { action: 'create', entity_type: 'period', created_at: house.clock.now }
  expect(rows).toEqual([{ ...act, user_id: null, source: 'job' }])
})
