/*
 * Checks how contract payments are proved by bank lines, vouchers, invoices and files, and how
 * shares of these documents are given and taken back. A typical test founds a company, agrees a
 * contract with a payment plan, adds documents, allocates them to duties and then reads the duties
 * again, since completion is worked out from what the documents say at that moment. One house with
 * its database and clock serves all tests, so each starts with a company of its own. Some states
 * are written straight into the tables by the superuser.
 */
import { expect, it } from 'vitest'
import { accountingDay } from '#domain/dates.ts'
import type { ContractObligation, EvidenceType } from '#domain/legal/contracts/obligations.ts'
import type { EvidenceCandidate } from '#domain/legal/duties/evidence.ts'
import { bankOf } from '../../testing/bank.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { contractsOf, payments } from '../../testing/contracts.ts'
import { openHouse } from '../../testing/house.ts'
import { addInvoice } from '../../testing/invoices.ts'
import type { StoredContract } from '../contracts/happenings.ts'
import { obligationsOf, progressOf } from './read-duties.ts'

const house = await openHouse()
const { openAccount, addLine } = bankOf(house)
const { book, postDraft, reverse, sellForDollars } = bookkeeperOf(house)
const { agree, change, apply } = contractsOf(house)

/**
 * Reads the duties anew in a transaction of their own, as of the house's day. Call it again after
 * each change; an earlier result doesn't follow.
 */
const dutiesOf = (company: Company, { id }: StoredContract): Promise<ContractObligation[]> =>
  house.database.transact(company, (db) => obligationsOf(db, id, accountingDay(house.clock.now)))

/**
 * The cast hides an empty list: for a contract that owes nothing this gives undefined, and the
 * test fails only where it uses the duty.
 */
const firstDuty = async (company: Company, contract: StoredContract): Promise<ContractObligation> =>
  (await dutiesOf(company, contract))[0] as ContractObligation

/**
 * Returns the answer even when the allocation is refused, so that tests can read the status and
 * the message. The amount is null for files, which carry none.
 */
const allocate = (
  company: Company,
  { id: obligationId }: { id: string },
  evidenceType: EvidenceType,
  evidenceId: string,
  allocatedAmount: string | number | null,
) => apply(company, 'apply_contract_evidence_allocation', { obligationId, evidenceType, evidenceId, allocatedAmount })

/** Works with contracts, but may not see what anybody earns. */
async function reviewerOf({ workspaceId }: Company, ...more: string[]): Promise<Company> {
  const reviewer = await house.memberOf(workspaceId, 'viewer')
  // Replaces the viewer's role by one with just the listed permissions. Creating the role and
  // assigning it happen in one statement, so the new id needs no second query.
  await house.superuser.query(
    `with role as (insert into workspace_roles (workspace_id, id, name, permissions)
       values ($1, gen_random_uuid(), 'reviewer', $3) returning id)
     update workspace_members set role = 'reviewer', role_id = (select id from role) where workspace_id = $1 and user_id = $2`,
    [workspaceId, reviewer.id, ['contracts:view', 'contracts:review', 'legal_reminder:view', ...more]],
  )
  return reviewer
}

/**
 * The text of a refusal may stand in either field.
 */
const messageOf = ({ body }: { body: { message?: string; error?: string } }) => body.message ?? body.error

// Follows two duties of 1000 each and two lines of 600 and 700. The first duty takes 600 and 400,
// so 300 of the second line are left for the second duty.
it('takes parts of bank lines, and leaves the rest of them to the next duty', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const contract = await agree(company, {}, payments(['1000', '2026-12-20'], ['1000', '2027-01-20']))
  const [first, second] = (await dutiesOf(company, contract)) as [ContractObligation, ContractObligation]
  const paid = await addLine(company, account, 'debit', '600', '2026-12-20', '乙公司')
  const more = await addLine(company, account, 'debit', '700', '2026-12-21', '乙公司')
  const financial = async () => (await dutiesOf(company, contract)).map((duty) => duty.financial_completion)

  expect((await allocate(company, first, 'bank_transaction', paid, 600)).status).toBe(200)
  expect(await financial()).toEqual([0.6, 0])
  // After 600 of 1000 only 400 are open, so the whole line of 700 is refused, not cut down to what
  // fits.
  expect(messageOf(await allocate(company, first, 'bank_transaction', more, '700'))).toContain('还差 ¥400.00')
  house.later(1000)
  await allocate(company, first, 'bank_transaction', more, '400')
  expect(await financial()).toEqual([1, 0])

  // Only one line is proposed for the second duty. The line of 600 is used up, and by this same
  // contract, so it isn't listed as used elsewhere either.
  const { body } = await house.request(
    `GET /api/contracts/${contract.id}/obligations/${second.id}/evidence-candidates`,
    company,
  )
  // Just the partner matches: 700 is not the 1000 that is open, and 2026-12-21 lies 30 days before
  // the due day, where 15 are allowed.
  expect(body.candidates).toMatchObject([
    {
      evidence: { id: more, type: 'bank_transaction', amount: '700.00', counterpartyName: '乙公司' },
      reasons: ['相对方一致'],
      remainingAllocatableAmount: '300.00',
      suggestedAllocationAmount: '300.00',
    },
  ])
  expect(messageOf(await allocate(company, second, 'bank_transaction', more, '300.01'))).toContain('还可分配 ¥300.00')
  await allocate(company, second, 'bank_transaction', more, '300')
  expect(await financial()).toEqual([1, 0.3])
  // The bank side is complete, yet the duty stays pending, because a voucher and an invoice are
  // required as well.
  expect(await firstDuty(company, contract)).toMatchObject({
    status: 'pending',
    risk: { state: 'missing_evidence', missingEvidenceTypes: ['journal_entry', 'vat_invoice'] },
    evidence_links: [
      { allocated_amount: '600.00', evidence_amount: '600.00' },
      { allocated_amount: '400.00', evidence_amount: '700.00', counterparty: '乙公司' },
    ],
  })
  // Of 2000 in all, 600, 400 and 300 are proved by bank lines: 1300 / 2000 = 0.65. The next
  // payment is the second with its open 700, although the first still lacks its other documents.
  const progress = await house.database.transact(company, (db) => progressOf(db, [contract.id], '2026-12-23'))
  expect(progress.get(contract.id)).toEqual({
    settled: 0.65,
    next: {
      direction: 'payable',
      amount: '700.00',
      due_date: '2027-01-20',
      last_due_date: '2027-01-20',
      days_late: 0,
    },
  })
})

// Twenty duties want 150 each of a line of 1000. Six shares make 900, and a seventh would make
// 1050, so exactly six may succeed, whichever they are.
it('never uses a bank line for more than its amount, however many take of it at once', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'debit', '1000', '2026-12-20', '乙公司')
  const contracts = await Promise.all(
    Array.from({ length: 20 }, (_, place) =>
      agree(company, { title: `合同 ${place}` }, payments(['300', '2026-12-20'])),
    ),
  )
  // Each request gets a caller of its own, so that nothing held per member can put them in a row
  // before they meet at the bank line.
  const people = await Promise.all(contracts.map(() => house.memberOf(company.workspaceId, 'finance_specialist')))
  const duties = await Promise.all(contracts.map((contract) => firstDuty(company, contract)))
  const answers = await Promise.all(
    duties.map((duty, place) => allocate(people[place] as Company, duty, 'bank_transaction', line, '150')),
  )
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(6)
  // The id of the duty is added to each link, because an update has to name both.
  const linked = async () => {
    const all = await Promise.all(contracts.map((contract) => firstDuty(company, contract)))
    return all.flatMap(({ id, evidence_links }) => evidence_links.map((link) => ({ obligationId: id, ...link })))
  }
  const links = await linked()
  expect(links).toHaveLength(6)

  // 100 are left, and everybody wants his share to grow by them.
  const raised = await Promise.all(
    links.map(({ obligationId, id: linkId }) =>
      apply(company, 'apply_contract_evidence_update', { obligationId, linkId, allocatedAmount: '250' }),
    ),
  )
  // Growing from 150 to 250 takes the last 100, so only one of the six can do it. Each duty is
  // planned at 300 and would itself have room, which leaves the line as the sole limit.
  expect(raised.filter(({ status }) => status === 200)).toHaveLength(1)
  const total = (await linked()).reduce((sum, { allocated_amount }) => sum + Number(allocated_amount), 0)
  // Five shares of 150 and one of 250 use the line up exactly.
  expect(total).toBe(1000)
})

// The counterpart of the test before: here every line has enough, and the duty is the limit. After
// one allocation of 600 only 400 are open, so the other four must be refused even when they arrive
// together.
it('lets nobody prove a duty twice over by several documents at once', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const lines = await Promise.all(
    Array.from({ length: 5 }, () => addLine(company, account, 'debit', '600', '2026-12-20', '乙公司')),
  )
  const contract = await agree(company, {}, payments(['1000', '2026-12-20']))
  const duty = await firstDuty(company, contract)
  const answers = await Promise.all(lines.map((line) => allocate(company, duty, 'bank_transaction', line, '600')))
  expect(answers.filter(({ status }) => status === 200)).toHaveLength(1)
  expect((await firstDuty(company, contract)).allocation_summary.financial_allocated_amount).toBe('600.00')
})

// Links outlive the documents' changes of state. What is checked is that a duty's status follows
// the documents as they stand now, without anybody touching the links.
it('opens a duty again when its voucher or its invoice no longer counts', async () => {
  const company = await house.owner()
  const contract = await agree(company, {}, payments(['100', '2026-12-20']))
  const duty = await firstDuty(company, contract)
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  const voucher = await book(company, '5602', '1002', '100')
  const invoice = await addInvoice(house, company, { name: '乙公司', day: '2026-12-20', amount: '100' })
  await allocate(company, duty, 'bank_transaction', line, '100')
  await allocate(company, duty, 'journal_entry', voucher, '100')
  await allocate(company, duty, 'vat_invoice', invoice.id, '100')
  // The bank side is not among these values; it stays proved throughout, so each change comes from
  // the voucher or the invoice.
  const state = async () => {
    const { status, accounting_completion, tax_evidence_completion, performance_completion, risk } = await firstDuty(
      company,
      contract,
    )
    return [status, accounting_completion, tax_evidence_completion, performance_completion, risk?.state]
  }
  // No file is linked, so the performance is taken as proved by the other three kinds together. It
  // falls back to 0 as soon as one of them fails.
  expect(await state()).toEqual(['fulfilled', 1, 1, 1, 'resolved'])

  await house.request(`POST /api/journal-entries/${voucher}/unpost`, company)
  expect(await state()).toEqual(['pending', 0, 1, 0, 'missing_evidence'])
  // Posting the voucher again restores everything without a new allocation: the link was kept
  // while the voucher didn't count.
  await postDraft(company, voucher)
  expect(await state()).toEqual(['fulfilled', 1, 1, 1, 'resolved'])
  expect(await reverse(company, voucher)).toBe(200)
  expect(await state()).toEqual(['pending', 0, 1, 0, 'missing_evidence'])
  await house.superuser.query(`update business_vat_invoices set status = 'reversed' where id = $1`, [invoice.id])
  // The reversed voucher and the reversed invoice now both count for nothing.
  expect(await state()).toEqual(['pending', 0, 0, 0, 'missing_evidence'])
})

// The voucher that books the linked line is made out for 250, so it can't win by its amount. The
// other has exactly the 100 that are open.
it('proposes the voucher of what is linked already before others of that amount', async () => {
  const company = await house.owner()
  const contract = await agree(company, {}, payments(['100', '2026-12-20']))
  const duty = await firstDuty(company, contract)
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  const other = await book(company, '5602', '1002', '100')
  const its = await book(company, '5602', '1002', '250')
  // The match is what leads from the line to its voucher. It helps only once the line is linked to
  // the duty, because the search for vouchers starts from the links.
  await house.superuser.query('update bank_transactions set matched_journal_entry_id = $2 where id = $1', [line, its])
  await allocate(company, duty, 'bank_transaction', line, '100')
  const path = `GET /api/contracts/${contract.id}/obligations/${duty.id}/evidence-candidates`
  const { candidates }: { candidates: EvidenceCandidate[] } = (await house.request(path, company)).body
  // Booking a linked document gives 60 points, the right amount 40. Even with 10 more for a close
  // date the other voucher would stay behind.
  expect(candidates.map(({ evidence, reasons }) => [evidence.id, reasons[0]])).toEqual([
    [its, '已关联流水或发票的凭证'],
    [other, '金额一致'],
  ])
})

// The line proves a payment of the wrong contract, which is a labour contract. Who may see such
// contracts learns its name; who may not learns only that another contract is in the way.
it('tells which contract has used up what would prove a payment, and names none that is closed', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  const right = await agree(company, {}, payments(['100', '2026-12-20']))
  const wrong = await agree(company, { title: '保洁合同', contractType: 'labor' }, payments(['100', '2026-12-20']))
  await allocate(company, await firstDuty(company, wrong), 'bank_transaction', line, '100')
  const path = `GET /api/contracts/${right.id}/obligations/${(await firstDuty(company, right)).id}/evidence-candidates`
  // A used-up document is still proposed, with nothing left to allocate, so that the wrong link
  // can be found.
  const used = { evidence: { id: line }, remainingAllocatableAmount: '0.00' }
  const usesFor = async (caller: Company) => (await house.request(path, caller)).body.candidates
  expect(await usesFor(company)).toMatchObject([
    { ...used, usedFor: [{ name: '保洁合同 第1期款', url: expect.stringContaining(wrong.id) }] },
  ])
  // With entries:view the reviewer is shown the bank line itself, but labour contracts are closed
  // to this role, so the use has a general name and no address.
  expect(await usesFor(await reviewerOf(company, 'entries:view'))).toMatchObject([
    { ...used, usedFor: [{ name: '其他合同', url: null }] },
  ])
})

// The voucher of 100 is shared out in full as 60 and 40, and then falls to 70. The older link
// keeps its 60, and the later one gets the remaining 10 of its 40, hence 0.25.
it('gives no more than an edited voucher says now, first to whom it was linked first', async () => {
  const company = await house.owner()
  const contract = await agree(company, {}, payments(['60', '2026-12-20'], ['40', '2026-12-21']))
  const [first, second] = (await dutiesOf(company, contract)) as [ContractObligation, ContractObligation]
  const voucher = await book(company, '5602', '1002', '100')
  await allocate(company, first, 'journal_entry', voucher, '60')
  // The outcome rests on which link is older, so time has to pass between the two.
  house.later(1000)
  await allocate(company, second, 'journal_entry', voucher, '40')
  // Stored amounts are in hundredths, so 7000 is 70.00. Debit and credit change together, which
  // keeps the voucher balanced.
  await house.superuser.query('update journal_entries set total_debit = 7000, total_credit = 7000 where id = $1', [
    voucher,
  ])
  const shares = (await dutiesOf(company, contract)).map(({ accounting_completion, evidence_links: [link] }) => [
    accounting_completion,
    link?.allocated_amount,
  ])
  expect(shares).toEqual([
    [1, '60.00'],
    [0.25, '10.00'],
  ])
})

// A file proves the performance and carries no amount. The test takes away first the file and then
// the whole contract, and checks what each removal gives back.
it('takes a file of the contract as proof of the work, and gives everything back when the contract goes', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  const contract = await agree(company, {}, payments(['100', '2026-12-20']))
  const duty = await firstDuty(company, contract)
  const { url } = await house.upload(company, '验收单.txt', '已验收')
  const attached = { file_url: url, file_name: '验收单.txt' }
  const { body: file } = await house.request(`POST /api/contracts/${contract.id}/attachments`, company, attached)
  // In the small hours of the company's next day.
  await house.superuser.query(`update contract_attachments set created_at = '2026-12-20T17:00Z' where id = $1`, [
    file.id,
  ])
  const { body } = await house.request(
    `GET /api/contracts/${contract.id}/obligations/${duty.id}/evidence-candidates`,
    company,
  )
  // The bank line is proposed too, so the file is looked for among the candidates instead of being
  // expected alone.
  expect(body.candidates).toContainEqual(
    expect.objectContaining({ evidence: expect.objectContaining({ id: file.id, date: '2026-12-21' }) }),
  )
  await allocate(company, duty, 'contract_attachment', file.id, null)
  await allocate(company, duty, 'bank_transaction', line, '100')
  // The file alone completes the performance here, although no voucher or invoice is linked.
  expect(await firstDuty(company, contract)).toMatchObject({ performance_completion: 1, financial_completion: 1 })
  await house.request(`DELETE /api/contracts/${contract.id}/attachments/${file.id}`, company)
  // The deleted file is no longer found and counts for nothing; the share of the bank line is
  // untouched by that.
  expect(await firstDuty(company, contract)).toMatchObject({ performance_completion: 0, financial_completion: 1 })

  expect((await house.request(`DELETE /api/contracts/${contract.id}`, company)).status).toBe(200)
  const next = await firstDuty(company, await agree(company, {}, payments(['100', '2026-12-20'])))
  // The deleted contract had taken all 100 of the line, so this can succeed only if its share was
  // given back.
  expect((await allocate(company, next, 'bank_transaction', line, '100')).status).toBe(200)
})

// The duty is a receivable, so money paid out, a purchase voucher and a purchase invoice point the
// wrong way.
it('takes only documents that can prove the duty', async () => {
  const company = await house.owner()
  const account = await openAccount(company)
  const sale = { direction: 'receivable' } as const
  const contract = await agree(company, { contractType: 'sales' }, payments(['100', '2026-12-20', sale]))
  const duty = await firstDuty(company, contract)
  const paidOut = await addLine(company, account, 'debit', '100')
  const received = await addLine(company, account, 'credit', '100')
  const ignored = await addLine(company, account, 'credit', '100')
  await house.superuser.query(`update bank_transactions set status = 'ignored' where id = $1`, [ignored])
  const bought = await addInvoice(house, company, { name: '乙公司', day: '2026-12-20', amount: '100' })
  // Its direction is right, but only amounts above zero can prove anything, so it is refused like
  // a document that doesn't exist.
  const red = await addInvoice(house, company, {
    direction: 'output',
    name: '乙公司',
    day: '2026-12-20',
    amount: '-100',
  })
  // A line of another company must get the same answer as one that doesn't exist, so that the
  // answer doesn't tell that it does.
  const elsewhere = await house.owner()
  const foreign = await addLine(elsewhere, await openAccount(elsewhere), 'credit', '100')
  // Each row holds the kind, the id, the amount and a part of the expected message. Three point
  // the wrong way, three don't count at all, and the last two name a fitting line with an unusable
  // amount.
  const refused: [EvidenceType, string, string | null, string][] = [
    ['bank_transaction', paidOut, '100', '不能证明应收'],
    ['journal_entry', await book(company, '5602', '1002', '100'), '100', '不能证明应收'],
    ['vat_invoice', bought.id, '100', '不能证明应收'],
    ['vat_invoice', red.id, '100', '不存在、已作废或币种不同'],
    ['bank_transaction', ignored, '100', '不存在、已作废或币种不同'],
    ['bank_transaction', foreign, '100', '不存在、已作废或币种不同'],
    ['bank_transaction', received, null, '请填写分配金额'],
    ['bank_transaction', received, '-1', '不能小于 0'],
  ]
  for (const [type, id, amount, message] of refused) {
    expect(messageOf(await allocate(company, duty, type, id, amount))).toContain(message)
  }
  // The full 100 still fit, which shows that none of the refused attempts left a share behind.
  expect((await allocate(company, duty, 'bank_transaction', received, '100')).status).toBe(200)
  // A document is linked to a duty once; a second allocation is turned down and pointed to
  // changing the amount.
  expect(messageOf(await allocate(company, duty, 'bank_transaction', received, '0'))).toContain('调整金额')
})

// A voucher can have an amount in yuan and one in dollars for the same sale. Once a share is taken
// in one currency, the voucher is closed to duties in the other, or it would count twice.
it('proves a duty in dollars by the dollars of a voucher, and no other duty by the same voucher in yuan', async () => {
  const company = await house.owner()
  const sale = { direction: 'receivable' } as const
  const voucher = await sellForDollars(company)
  const dollars = await agree(company, { currency: 'USD' }, payments(['100', '2026-12-23', sale]))
  const yuan = await agree(company, {}, payments(['700', '2026-12-23', sale]))
  const [first, second] = [await firstDuty(company, dollars), await firstDuty(company, yuan)]
  const path = `GET /api/contracts/${dollars.id}/obligations/${first.id}/evidence-candidates`
  expect((await house.request(path, company)).body.candidates).toMatchObject([
    { evidence: { id: voucher, amount: '100.00', currency: 'USD' }, reasons: ['金额一致', '日期接近'] },
  ])
  expect(messageOf(await allocate(company, first, 'journal_entry', voucher, '100.01'))).toContain('还可分配 US$100.00')
  await allocate(company, first, 'journal_entry', voucher, '100')
  expect((await firstDuty(company, dollars)).accounting_completion).toBe(1)
  // Just 1 yuan is asked for, less than the duty lacks, so the currency is what stands in the way.
  expect(messageOf(await allocate(company, second, 'journal_entry', voucher, '1'))).toContain('其他币种')
})

// A labour contract requires no invoice. To the reviewer its duty must look as if it didn't exist,
// both when revoking a link and when asking for candidates.
it('frees a document when its link is revoked, and hides it from whom a labour contract is closed', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '张三')
  const job = await agree(company, { contractType: 'labor', partyB: '张三' }, payments(['100', '2026-12-20']))
  const duty = await firstDuty(company, job)
  expect(duty.evidence_policy?.requiredEvidenceTypes).toEqual(['bank_transaction', 'journal_entry'])
  const { body } = await allocate(company, duty, 'bank_transaction', line, '100')
  expect(body.action_plan.preview_payload.summary).toContain('¥100.00')
  const link = { obligationId: duty.id, linkId: (await firstDuty(company, job)).evidence_links[0]?.id }

  const reviewer = await reviewerOf(company)
  expect(messageOf(await apply(reviewer, 'apply_contract_evidence_revocation', link))).toContain('付款节点不存在')
  const path = `/api/contracts/${job.id}/obligations/${duty.id}/evidence-candidates`
  expect((await house.request(`GET ${path}`, reviewer)).status).toBe(404)

  expect((await apply(company, 'apply_contract_evidence_revocation', link)).status).toBe(200)
  // The second revocation finds no link, so a repeated request can't free the share twice.
  expect(messageOf(await apply(company, 'apply_contract_evidence_revocation', link))).toContain('证据关联不存在')
  const { candidates }: { candidates: EvidenceCandidate[] } = (await house.request(`GET ${path}`, company)).body
  // The line is free again and proposed with 40, 30 and 10 points for amount, partner and date.
  expect(candidates.map(({ evidence, reasons }) => [evidence.id, reasons])).toEqual([
    [line, ['金额一致', '相对方一致', '日期接近']],
  ])
  // The reason mentions a wage on purpose: the log may keep the decision, but not this text.
  const decision = { obligationId: duty.id, resolution: 'fulfilled', reason: '工资8000元已付' }
  expect((await apply(company, 'apply_contract_obligation_resolution', decision)).status).toBe(200)
  const { rows: log } = await house.superuser.query('select * from audit_logs where workspace_id = $1', [
    company.workspaceId,
  ])
  // Without this check the next one would also pass on an empty log.
  expect(JSON.stringify(log)).toContain('fulfilled')
  expect(JSON.stringify(log)).not.toContain('8000')
})

it('proposes no bank lines to whom the bank is closed', async () => {
  const company = await house.owner()
  // The amount is far from the 100 of the duty, so the line is found by the partner's name alone.
  await addLine(company, await openAccount(company), 'debit', '9876.54', '2026-12-20', '张三')
  const contract = await agree(company, { contractType: 'consultant', partyB: '张三' }, payments(['100', '2026-12-20']))
  const duty = await firstDuty(company, contract)
  const path = `GET /api/contracts/${contract.id}/obligations/${duty.id}/evidence-candidates`
  const proposed = async (caller: Company) => (await house.request(path, caller)).body.candidates.length
  // The owner's 1 shows that there is a line to find. The reviewer's 0 is an empty list and not a
  // refusal, as the contract itself is open to this role.
  expect([await proposed(company), await proposed(await reviewerOf(company))]).toEqual([1, 0])
})

// Covers what a new plan may do to a payment with linked evidence: it may move it and change its
// amount, but neither drop it nor turn its direction.
it('changes a payment plan without losing what is proved', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  const contract = await agree(
    company,
    {},
    payments(['100', '2026-12-20'], ['200', '2027-01-20'], ['300', '2027-02-20']),
  )
  // Turns the duties back into the form of a plan. The id is what ties an entry to its existing
  // duty; an entry without one becomes a new duty.
  const nodes = (await dutiesOf(company, contract)).map((duty) => ({
    id: duty.id,
    sequenceNo: duty.sequence_no,
    label: duty.title,
    amount: duty.planned_amount ?? '',
    expectedDate: duty.due_date ?? '',
    direction: duty.obligation_type,
  }))
  const [first, second, third] = nodes as [(typeof nodes)[0], (typeof nodes)[0], (typeof nodes)[0]]
  await allocate(company, first, 'bank_transaction', line, '100')
  // Unlike allocate, change rejects when it is refused. The second payment has no evidence and can
  // be left out later without complaint.
  await expect(change(company, contract, {}, [second, third])).rejects.toThrow('已有关联证据')
  await expect(change(company, contract, {}, [{ ...first, direction: 'receivable' }])).rejects.toThrow('已有关联证据')

  const added = payments(['50', '2027-03-20', { label: '尾款' }])
  await change(company, contract, {}, [third, { ...first, amount: '80' }, ...added])
  const now = await dutiesOf(company, contract)
  expect(now.map(({ title, planned_amount }) => [title, planned_amount])).toEqual([
    ['第3期款', '300.00'],
    ['第1期款', '80.00'],
    ['尾款', '50.00'],
  ])
  // The linked 100 now exceed the planned 80. The change is accepted, and the excess shows as a
  // warning on the same duty.
  expect(now[1]).toMatchObject({ id: first.id, risk: { warnings: [{ code: 'amount_overallocated' }] } })

  // Ended early, it owes only what fell due before, until it stands again.
  const ended = await change(company, contract, { status: 'terminated', terminatedOn: '2026-12-31' })
  // Only the payment due on 2026-12-20 falls before the end on 2026-12-31; the other two are due
  // in 2027.
  expect((await dutiesOf(company, ended)).map(({ title }) => title)).toEqual(['第1期款'])
  await change(company, ended, { status: 'active', terminatedOn: null })
  // All three are back, so ending a contract hides the later duties and doesn't delete them.
  expect(await dutiesOf(company, contract)).toHaveLength(3)
})

// The payment due in February 2027 is no longer owed once the contract ends in December, so its
// bank line becomes free for another contract, while the old link remains.
it('gives back what proves a payment that is no longer owed, and never counts it twice', async () => {
  const company = await house.owner()
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  const ended = await agree(company, {}, payments(['100', '2027-02-20']))
  await allocate(company, await firstDuty(company, ended), 'bank_transaction', line, '100')
  await change(company, ended, { status: 'terminated', terminatedOn: '2026-12-31' })
  house.later(1000)
  const next = await agree(company, {}, payments(['100', '2026-12-20']))
  expect((await allocate(company, await firstDuty(company, next), 'bank_transaction', line, '100')).status).toBe(200)
  expect((await firstDuty(company, next)).financial_completion).toBe(1)

  await change(company, ended, { status: 'active', terminatedOn: null })
  const shares = [await firstDuty(company, ended), await firstDuty(company, next)]
  // Standing again, the first contract claims the line beside the second. Both links ask for all
  // 100, and the older one gets it, which leaves nothing for the later.
  expect(shares.map((duty) => duty.financial_completion)).toEqual([1, 0])
})

// The draft must not show up at all, and the payment of the labour contract only for the owner.
// The waived one stays visible but is no longer at risk.
it('puts payments into the calendar, and lets a person waive one', async () => {
  const company = await house.owner()
  const contract = await agree(company, {}, payments(['100', '2026-12-20'], ['100', '2026-12-30']))
  await agree(company, { status: 'draft' }, payments(['100', '2026-12-20']))
  await agree(company, { contractType: 'labor' }, payments(['100', '2026-12-29']))
  const calendar = async (caller: Company) => {
    const { body } = await house.request('GET /api/compliance-calendar?from=2026-12-01&to=2026-12-31', caller)
    // The calendar holds events from other sources too, so these are filtered out before
    // comparing.
    const items = body.events.filter((event: { source_type: string }) => event.source_type === 'contract_obligation')
    return items.map(({ due_date, status, risk }: Record<string, unknown>) => [due_date, status, risk])
  }
  const late = ['2026-12-20', 'pending', { state: 'overdue', resolved: false }]
  const coming = ['2026-12-30', 'pending', undefined]
  expect(await calendar(company)).toEqual([late, ['2026-12-29', 'pending', undefined], coming])
  const reviewer = await reviewerOf(company)
  expect(await calendar(reviewer)).toEqual([late, coming])

  const { id } = await firstDuty(company, contract)
  const decision = { obligationId: id, resolution: 'waived' }
  const { body } = await apply(reviewer, 'apply_contract_obligation_resolution', decision)
  // Compared in full, so the payload holds these ids and nothing about the contract's content.
  expect(body.action_plan.output_payload).toEqual({ contractId: contract.id, id, workspaceId: company.workspaceId })
  expect(await calendar(reviewer)).toEqual([['2026-12-20', 'waived', undefined], coming])
})

// The payment of March 2025 lies long before the period asked for and is still shown, because it
// is unpaid.
it('keeps unpaid payments in the calendar until they are settled, however long ago they were due', async () => {
  const company = await house.owner()
  const contract = await agree(company, {}, payments(['900', '2025-03-31'], ['100', '2026-12-30']))
  const daysIn = async (from: string, to: string) => {
    const { body } = await house.request(`GET /api/compliance-calendar?from=${from}&to=${to}`, company)
    return body.events.map(({ due_date }: { due_date: string }) => due_date)
  }
  expect(await daysIn('2026-11-01', '2027-10-31')).toEqual(['2025-03-31', '2026-12-30'])
  // This period holds neither due day, and the old debt isn't carried into it either.
  expect(await daysIn('2027-02-01', '2027-12-31')).toEqual([])
  const asked = async (input: object) => {
    const tool = 'POST /api/agent/tools/contracts.query_obligations/invoke'
    return (await house.request(tool, company, { arguments: input })).body.data.total
  }
  // Both payments are open, but only the one of 2025 is overdue.
  expect([await asked({}), await asked({ overdue: true })]).toEqual([2, 1])
  const { id } = await firstDuty(company, contract)
  await apply(company, 'apply_contract_obligation_resolution', { obligationId: id, resolution: 'fulfilled' })
  // Settled, the old payment leaves the period it never belonged to by date.
  expect(await daysIn('2026-11-01', '2027-10-31')).toEqual(['2026-12-30'])
})

// Two contracts have a payment with the same label. Here the payment is named in words, without an
// id, so the answer has to pick one, ask, or say that there is none.
it('finds the payment that somebody names, and asks where it could be several', async () => {
  const company = await house.owner()
  const deposit = { label: '押金' }
  await agree(company, { title: '仓库租赁合同' }, payments(['100', '2026-12-20'], ['100', '2026-12-30', deposit]))
  await agree(company, { title: '车库租赁合同' }, payments(['100', '2026-12-30', deposit]))
  const resolve = (payment: string) =>
    apply(company, 'apply_contract_obligation_resolution', { resolution: 'fulfilled', payment })
  expect(messageOf(await resolve('押金'))).toContain('请说明是哪一个：仓库租赁合同 押金、车库租赁合同 押金')
  expect(messageOf(await resolve('水费'))).toContain('没有找到付款节点“水费”')
  // The title of the contract together with the label leaves a single match.
  const { body } = await resolve('仓库租赁合同的押金')
  expect(body.action_plan).toMatchObject({
    status: 'completed',
    preview_payload: { summary: '确认履约\n合同：仓库租赁合同\n付款节点：押金\n金额：¥100.00\n到期日：2026-12-30' },
  })
  // A settled payment is no longer found when it is to be settled again, though it can still be
  // found to be reopened, as the next step does.
  expect(messageOf(await resolve('仓库租赁合同的押金'))).toContain('没有找到')
  const back = { resolution: 'pending', payment: '仓库租赁合同的押金' }
  await apply(company, 'apply_contract_obligation_resolution', back)
  await resolve('仓库租赁合同的押金')
  const told = await house.request('POST /api/agent/tools/contracts.query_obligations/invoke', company, {
    arguments: {},
  })
  // The settled deposit is missing, which leaves the overdue first payment and the other
  // contract's deposit.
  expect(told.body.data).toMatchObject({
    total: 2,
    obligations: [
      { title: '第1期款', state: '已逾期' },
      { contract: '车库租赁合同', state: '临近到期' },
    ],
  })
})

// The rows numbered 3 to 2001 add 1999 payments to the two agreed ones. All but the paid first
// fall on 2026-12-21, so that day has 2000, and they come back as a single event.
it('sums up the days of a calendar that would hold thousands of payments', async () => {
  const company = await house.owner()
  const contract = await agree(company, {}, payments(['100', '2026-12-20'], ['100', '2026-12-21']))
  const [paid] = (await dutiesOf(company, contract)) as [ContractObligation]
  const line = await addLine(company, await openAccount(company), 'debit', '100', '2026-12-20', '乙公司')
  await allocate(company, paid, 'bank_transaction', line, '100')
  // Written in one statement, since agreeing on so many payments one by one isn't what is tested.
  await house.superuser.query(
    `insert into contract_obligations (workspace_id, id, contract_id, sequence_no, title, direction, planned_amount, due_date)
     select $1, gen_random_uuid(), $2, number, '租金', 'payable', 100, '2026-12-21' from generate_series(3, 2001) number`,
    [company.workspaceId, contract.id],
  )
  const { body } = await house.request('GET /api/compliance-calendar?from=2026-12-01&to=2026-12-31', company)
  expect(body.events).toMatchObject([{ title: '2000 笔合同收付款', due_date: '2026-12-21', status: 'pending' }])
})
