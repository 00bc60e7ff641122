/*
 * Prepares companies with the records that writing tools need, and lists those tools with the
 * input for each. A caller goes through `given` in order, hands each function the id made by the
 * plan before, passes the result to `propose` and the plan to `carryOut`, which confirms it and
 * reads the audit log. The records made at the start are shared by many rows, so changing an
 * amount, a date or an owner here can upset a row far below.
 */
import { eq } from 'drizzle-orm'
import { runTool } from '../agent/runs/run-tool.ts'
import { agentRuns } from '../agent/tables.ts'
import type { Transact } from '../core/http/serve.ts'
import { tableWorkbook } from '../core/http/workbooks.ts'
import { toolbox } from '../routes.ts'
import { assistantOf } from './assistant.ts'
import { bankOf } from './bank.ts'
import { bookkeeperOf } from './books.ts'
import { contractsOf, payments } from './contracts.ts'
import { correctionsOf } from './corrections.ts'
import type { Caller, House } from './house.ts'

/**
 * Gets the id made by the row before. Rows that start something new, or work on a record prepared
 * above, ignore it.
 */
type Given = (made: string) => object

/**
 * Shared by the bank line, the planned payment, the vouchers and the contracts, and also used to
 * choose the accounting period; a new date must suit them together.
 */
const entryDate = '2026-12-20'

/** A company, where another one has to ask. */
type Row = [tool: string, given: Given, asking?: Required<Caller>]

/**
 * A company, and what each tool that writes can be given there with every field of it: one after the other, `made` being
 * the record of the plan before.
 */
export async function writingToolsOf(house: House) {
  const company = await house.owner()
  const { invoke, confirm } = assistantOf(house)
  const { openAccount, addLine } = bankOf(house)

  // The bank line and the journal entry below both stand at 100.00, as
  // `reconciliation_matches.match` pairs them. The line serves again as evidence for the contract.
  const lineId = await addLine(company, await openAccount(company), 'debit', '100.00', entryDate, '乙公司')
  const entryId = await bookkeeperOf(house).book(company, '2202', '1002', '100.00')
  const rent = await contractsOf(house).agree(company, {}, payments(['100', entryDate]))
  // The id of the obligation is read back from the contract. The plan has a single payment of 100,
  // so the first obligation is the one.
  const { body: agreed } = await house.request(`GET /api/contracts/${rent.id}`, company)
  const obligationId: string = agreed.obligations[0].id
  // The view rows borrow the definition of the first template, which spares this list a definition
  // of its own that would have to follow the catalogue.
  const { templates } = (await house.request('GET /api/custom-ledger-views/catalog/definitions', company)).body
  const { url: paper } = await house.upload(company, '合同.txt', '合同')
  const { rows: partners } = await house.superuser.query(
    `insert into partners (workspace_id, id, code, name, partner_type)
     values ($1, gen_random_uuid(), 'B', '乙公司', 'supplier') returning id`,
    [company.workspaceId],
  )

  // Takes the earliest period that starts on or before the entry date; `audit_snapshots.create`
  // needs its id.
  const { rows: periods } = await house.superuser.query(
    `select id from accounting_periods where workspace_id = $1 and start_date <= $2 order by start_date limit 1`,
    [company.workspaceId, entryDate],
  )

  // Gives `notifications.mark_read` something to mark.
  await house.superuser.query(
    `insert into notifications (id, user_id, company_id, type, title)
     values (gen_random_uuid(), $1, $2, 'announcement', '新功能')`,
    [company.id, company.workspaceId],
  )
  const [hongKong, macau] = [await house.owner('HK'), await house.owner('MO')]
  // The colleague makes the transaction and the transfer that the Hong Kong owner later reviews or
  // approves, so maker and judge are two people.
  const colleague = await house.memberOf(hongKong.workspaceId, 'admin')
  const makeAbroad = async (place: string, body: object): Promise<string> =>
    (await house.request(`POST /api/${place}`, colleague, body)).body.id
  const party = { legal_name: '深圳甲公司', jurisdiction_code: 'CN', relationship_type: '共同控制' }
  // The party must exist before the deal, which names it by id. `party` is used again in
  // `related_parties.create`, there with three more fields.
  const related_party_id = await makeAbroad('related-parties', party)
  const deal = {
    related_party_id,
    transaction_category: '管理服务',
    direction: 'outbound',
    accounting_period: entryDate,
    transaction_currency: 'HKD',
    transaction_amount: '100.00',
    pricing_method: '成本加成',
    pricing_basis: { professional_review_note: '待复核' },
  }
  // This transaction is for the review row. `controlled_transactions.create` makes a second one
  // from the same `deal`.
  const transaction_id = await makeAbroad('controlled-transactions', deal)
  const transfer = {
    origin_jurisdiction: 'HK',
    destination_jurisdiction: 'CN',
    recipient_name: '深圳甲公司',
    purpose: '合并报表',
    data_categories: ['contract_metadata'],
    legal_basis_reference: 'SCC-1',
    minimization_note: '仅含编号',
  }
  const transfer_id = await makeAbroad('cross-border-data-transfers', transfer)
  // Reviewed already here, because `cross_border_transfers.approve` takes this transfer and not
  // the one made by the rows before it.
  await house.request(`POST /api/cross-border-data-transfers/${transfer_id}/review`, colleague, {})
  // The figures agree with one another: a profit of 100 and adjustments of 0 give 100 assessable.
  // Keep the sum right when changing one.
  const hkFigures = {
    year_of_assessment: '2025-26',
    accounts_period_end: '2026-03-31',
    profit_before_tax_hkd: '100',
    tax_adjustments_hkd: '0',
    assessable_profits_or_adjusted_loss_hkd: '100',
    loss_brought_forward_hkd: '0',
    two_tier_election: 'not_elected',
  }
  const moFigures = {
    accounts_period_end: '2025-12-31',
    accounting_profit_mop: '100',
    tax_adjustments_mop: '0',
    taxable_income_mop: '100',
    macau_address_reference: '租约 1',
  }

  const address = `/api/workspaces/${company.workspaceId}`
  await house.request(`PATCH ${address}`, company, { registered_address: '广东省深圳市南山区科技路 1 号' })
  await house.request(`POST ${address}/tax-location/confirm`, company, {})
  const corrections = correctionsOf(house, company)
  // The year 2024 keeps this task apart from the one that `tax_correction_tasks.create` makes for
  // 2025.
  const { body: correction } = await corrections.send('', { fiscal_year: 2024, idempotency_key: 'a year before' })
  // The row that binds a workbook uses this file again and puts its own task in place of this one.
  const workbook = { task_id: correction.id, file_url: await corrections.uploadWorkbook() }
  // Binding takes effect when the plan is confirmed, and the import on the next line needs the
  // bound workbook. After both, `tax_correction_tasks.confirm_data` has a task with data to
  // confirm.
  await confirm(company, await invoke(company, 'tax_correction_tasks.bind_workbook', workbook))
  await corrections.send(`/${correction.id}/import-workbook`)

  // Debit and credit are both 10, and the count of one attachment matches the one address. The
  // batch row sends this same voucher twice.
  const voucher = {
    entryDate,
    description: '购买办公用品',
    attachmentCount: 1,
    attachmentUrls: [paper],
    lines: [
      { accountCode: '5602', debitAmount: '10', description: '打印纸' },
      { accountCode: '1002', creditAmount: '10' },
    ],
  }
  // Laid over `invoice` in the update, so format, code and number change together while the other
  // fields keep their values.
  const digital = { invoice_format: 'fully_digital', invoice_code: '', invoice_number: '25317000000123456789' }
  const item = { category: '差旅费', expense_date: entryDate, amount: '553', description: '高铁', invoice_number: 'A1' }
  const claim = { title: '出差', description: '去上海', department: '销售部', items: [item] }
  const invoice = {
    direction: 'input',
    invoice_type: 'vat_special',
    invoice_code: '012345678901',
    invoice_number: '12345678',
    issue_date: entryDate,
    buyer_name: '测试公司',
    buyer_tax_number: '91110000A',
    buyer_address: '深圳 1 号',
    buyer_bank: '工商银行 1',
    seller_name: '杭州供应商',
    seller_tax_number: '91330000B',
    seller_address: '杭州 1 号',
    seller_bank: '工商银行 2',
    amount_excl_tax: '100',
    tax_rate: '13',
    remarks: '合同 1',
  }
  const person = { name: '张三', hire_date: '2026-01-01', department: '财务部', position: '出纳', remark: '试用' }
  // Shared by both payment plans, which add the direction. At 100 percent its amount must equal
  // that of the contract: 100 in `draft`, while `change` overrides it with 200.
  const node = { label: '首付款', percentage: 100, amount: '100', expectedDate: entryDate, terms: '签约后' }
  // Written with the camel-case names of the drafting tools; `change` below uses the snake-case
  // names of `contracts.upsert`.
  const draft = {
    title: '租赁合同',
    contractNumber: 'A-1',
    contractType: 'rental',
    partyA: '测试公司',
    counterpartyName: '乙公司',
    counterpartyPartnerId: partners[0].id,
    counterpartyCreditCode: '91110000C',
    counterpartyContact: '李四',
    counterpartyPhone: '13800000000',
    contractSubject: '办公室',
    amount: '100',
    currency: 'CNY',
    signedDate: entryDate,
    startDate: entryDate,
    endDate: '2027-12-20',
    autoRenewal: true,
    remark: '已盖章',
    paymentPlan: [{ ...node, direction: 'payable' }],
  }
  const attachment = { fileUrl: paper, fileName: '合同.txt' }
  const extraction = { sourceKind: 'file', confidence: 0.5, warnings: ['请核对金额'] }
  // Moves the contract that `draft` made to other values, such as rental to service, 100 to 200
  // and payable to receivable, so that a field left unchanged by the tool can be noticed.
  const change = {
    title: '办公室合同',
    contract_number: 'A-2',
    contract_type: 'service',
    party_a: '甲',
    party_b: '丙公司',
    counterparty_credit_code: '91110000D',
    counterparty_contact: '王五',
    counterparty_phone: '13900000000',
    contract_subject: '仓库',
    renewal_notice_days: 30,
    amount: '200',
    signed_date: entryDate,
    effective_date: entryDate,
    expiry_date: '2028-12-20',
    auto_renewal: false,
    remark: '已更换乙方',
    status: 'draft',
    alert_days: [10],
    payment_plan: [{ ...node, amount: '200', direction: 'receivable' }],
  }
  // Allocates 50 of the bank line's 100.00. The update row raises this to 60, still within both
  // the line and the obligation of 100.
  const part = { obligationId, evidenceType: 'bank_transaction', evidenceId: lineId, allocatedAmount: '50' }
  const reason = '核对过银行回单'

  // `update_workbook_cells` looks for this sheet by name and changes its cell A2, so the name must
  // be the same in both places.
  const sheet = { sheet: '台账', columns: [{ title: '金额', width: 10 }], rows: [['100']] }
  const form = new FormData()
  form.set('file', new File([await tableWorkbook([sheet])], '台账.xlsx'))
  const { url: workbookSent } = (await house.request('POST /api/storage/upload', company, form)).body
  const sent = { question: '台账', attachment_urls: [workbookSent] }
  // Tools with a `prepare` step need a run to work in. This question opens one, with the workbook
  // attached that `update_workbook_cells` changes.
  const { run_id: runId } = (await house.request('POST /api/agent/chat', company, sent)).body
  const transact: Transact = (work) => house.database.transact(company, work)

  /** As screens ask for it; what only an answer can prepare, as that does. */
  async function propose(asking: Caller, name: string, given: object): ReturnType<typeof invoke> {
    const tool = toolbox.tools.get(name)
    // A tool without `prepare`, or one that the toolbox doesn't know, goes the way of the screens.
    if (!tool?.prepare) return invoke(asking, name, given)
    const [run] = await transact((db) => db.select().from(agentRuns).where(eq(agentRuns.id, runId)))
    if (!run) throw new Error('nobody has asked')
    // The run and `transact` belong to the company, so on this path `asking` has no effect. Nobody
    // keeps the controller, so the signal is never aborted.
    const answering = { service: house.service, transact, run, signal: new AbortController().signal }
    const { envelope } = await runTool(answering, tool, given, crypto.randomUUID())
    return envelope
  }

  /** Confirms a plan, and tells what the log then says. */
  async function carryOut({ id }: { id: string }, asking: Caller = company) {
    const { body, headers } = await house.request(`POST /api/agent/action-plans/${id}/confirm`, asking)
    // The request id from the answer's header picks out what this confirmation logged. Entries
    // about the plan itself are left out, and sorting by action and entity gives a steady order to
    // compare with.
    const { rows: acts } = await house.superuser.query(
      `select action || ' ' || entity_type as act, entity_id as id, user_id, source from audit_logs
       where request_id = $1 and entity_type <> 'action_plan' order by act`,
      [headers.get('x-request-id')],
    )
    return { body, acts }
  }

  // The order of `given` matters: `expense_claim.submit` gets the claim that the update yields,
  // and `apply_contract_evidence_revocation` the link from the row above it. A new row between two
  // such rows would hand on the wrong id. Some rows depend on earlier ones without using `made`:
  // `accounts.update` names the code 1002.01 that `accounts.create` has just made, and
  // `reconciliation_matches.unmatch` needs the match before it.
  return {
    company,
    propose,
    carryOut,
    given: [
      // Before there are drafts, which keep a period open.
      ['accounting_periods.close', () => ({})],
      ['accounting_periods.reopen', (periodId) => ({ periodId })],
      ['propose_journal_entry', () => voucher],
      ['propose_journal_entry_batch', () => ({ items: [{ input: voucher }, { input: voucher }] })],
      ['bookkeeping.submit_entry_review', () => ({})],
      ['expense_claim.create', () => claim],
      ['expense_claim.update', (claim_id) => ({ claim_id, title: '去上海' })],
      ['expense_claim.submit', (claim_id) => ({ claim_id })],
      ['invoices.create', () => invoice],
      ['invoices.update', (invoice_id) => ({ invoice_id, changes: { ...invoice, ...digital, remarks: '合同 2' } })],
      [
        'reconciliation_matches.match',
        () => ({ bankTransactionId: lineId, journalEntryId: entryId, notes: '电话确认' }),
      ],
      ['reconciliation_matches.unmatch', () => ({ bankTransactionId: lineId })],
      [
        'reconciliation_records.generate',
        () => ({ start_date: '2026-11-01', end_date: '2026-11-30', bank_statement_balance: '0', notes: '已核对' }),
      ],
      [
        'propose_custom_ledger_view',
        () => ({ operation: 'create', name: '现金', definition: templates[0].definition }),
      ],
      [
        'propose_custom_ledger_view',
        (viewId) => ({ operation: 'update', viewId, name: '资金', definition: templates[0].definition }),
      ],
      ['employees.create_batch', () => ({ employees: [person] })],
      ['employees.update_batch', (id) => ({ employees: [{ ...person, id, name: '张三丰', position: '会计' }] })],
      ['employees.terminate_batch', (id) => ({ ids: [id] })],
      ['labor_persons.create', () => ({ name: '韩梅' })],
      [
        'labor_fee_payments.create',
        (labor_person_id) => ({
          labor_person_id,
          payee_name: '韩梅',
          period: '2026-12',
          gross_amount: '3000',
          remark: '设计',
        }),
      ],
      ['apply_contract_upsert', () => ({ draft: { ...draft, attachment, extraction } })],
      ['contracts.propose_upsert', () => draft],
      ['contracts.upsert', (contract_id) => ({ contract_id, ...change })],
      ['apply_contract_evidence_allocation', () => ({ ...part, reason, matchMethod: 'manual', confidence: 0.9 })],
      ['apply_contract_evidence_update', (linkId) => ({ obligationId, linkId, allocatedAmount: '60', reason })],
      ['apply_contract_evidence_revocation', (linkId) => ({ obligationId, linkId, reason })],
      ['apply_contract_obligation_resolution', () => ({ obligationId, resolution: 'waived', reason })],
      ['tax_correction_tasks.create', () => ({ fiscal_year: 2025 })],
      ['tax_correction_tasks.bind_workbook', (task_id) => ({ ...workbook, task_id })],
      ['tax_correction_tasks.confirm_data', () => ({ task_id: correction.id })],
      ['audit_snapshots.create', () => ({ period_id: periods[0].id })],
      ['accounting_periods.initialize', () => ({ year: 2027 })],
      ['accounts.create', () => ({ code: '1002.01', name: '招商银行', description: '基本户' })],
      [
        'accounts.update',
        () => ({ code: '1002.01', changes: { name: '招行', description: '一般户', is_active: false } }),
      ],
      [
        'compliance.events.create',
        () => ({ title: '寄合同', due_date: entryDate, description: '两份', category: 'legal', priority: 'high' }),
      ],
      ['notifications.mark_read', () => ({})],
      [
        'appeals.create',
        () => ({
          appeal_type: 'ocr_error',
          subject: '发票金额识别错误',
          description: '价税合计少了一位数字',
          expected_result: '1000',
          actual_result: '100',
        }),
      ],
      ['appeals.update', (appeal_id) => ({ appeal_id, more: '已附上原件' })],
      [
        'related_parties.create',
        () => ({ ...party, registration_identifier: 'A1', ownership_percentage: '25', effective_from: entryDate }),
        hongKong,
      ],
      [
        'related_parties.update',
        (id) => ({
          related_party_id: id,
          changes: {
            legal_name: '深圳乙公司',
            registration_identifier: 'B2',
            jurisdiction_code: 'MO',
            relationship_type: '直接持股',
            ownership_percentage: '50',
            effective_from: '2026-12-01',
          },
        }),
        hongKong,
      ],
      ['related_parties.retire', (id) => ({ related_party_id: id }), hongKong],
      ['controlled_transactions.create', () => deal, hongKong],
      ['controlled_transactions.review', () => ({ transaction_id }), hongKong],
      ['cross_border_transfers.create', () => transfer, hongKong],
      ['cross_border_transfers.review', (id) => ({ transfer_id: id }), hongKong],
      ['cross_border_transfers.approve', () => ({ transfer_id }), hongKong],
      ['hk_workpapers.create', () => hkFigures, hongKong],
      ['hk_workpapers.update', (id) => ({ workpaper_id: id, changes: { profit_before_tax_hkd: '200' } }), hongKong],
      ['hk_workpapers.review', (id) => ({ workpaper_id: id }), hongKong],
      ['update_workbook_cells', () => ({ changes: [{ sheet: '台账', cell: 'A2', value: 200 }] })],
      ['mo_workpapers.create', () => moFigures, macau],
      ['mo_workpapers.update', (id) => ({ workpaper_id: id, changes: { accounting_profit_mop: '200' } }), macau],
      ['mo_workpapers.review', (id) => ({ workpaper_id: id }), macau],
    ] satisfies Row[] as Row[],
  }
}
