/*
 * Drives the assistant's writing tools one after another through a single test house and compares
 * the log entries each leaves with a fixed table of acts. A first check ties the table's keys to
 * the toolbox, so a new writing tool without a row here fails at once. The parameterised cases
 * share a variable that hands the id made by one case to the next, so they depend on the order of
 * the given list. The last test takes the path of a job instead, where no person stands behind the
 * act.
 */
import { expect, it } from 'vitest'
import { openDueYears } from '../period/index.ts'
import { toolbox } from '../routes.ts'
import { openHouse } from '../testing/house.ts'
import { writingToolsOf } from '../testing/writing-tools.ts'

const house = await openHouse()
const { company, given, propose, carryOut } = await writingToolsOf(house)

/** What the log says once each tool has written. */
const acts: Readonly<Record<string, string[]>> = {
  'accounting_periods.close': ['close period'],
  'accounting_periods.reopen': ['reopen period'],
  propose_journal_entry: ['create journal_entry'],
  propose_journal_entry_batch: ['create journal_entry', 'create journal_entry'],
  'bookkeeping.submit_entry_review': Array(3).fill('submit_review journal_entry'),
  'expense_claim.create': ['create expense_category', 'create expense_claim'],
  'expense_claim.update': ['update expense_claim'],
  'expense_claim.submit': ['submit_review expense_claim'],
  'invoices.create': ['create invoice'],
  'invoices.update': ['update invoice'],
  'reconciliation_matches.match': ['match bank_transaction'],
  'reconciliation_matches.unmatch': ['unmatch bank_transaction'],
  'reconciliation_records.generate': ['create reconciliation'],
  propose_custom_ledger_view: ['create custom_ledger'],
  'employees.create_batch': ['create employee'],
  'employees.update_batch': ['update employee'],
  'employees.terminate_batch': ['update employee'],
  'labor_persons.create': ['create labor_person'],
  'labor_fee_payments.create': ['create classified_income'],
  apply_contract_upsert: ['create contract'],
  'contracts.propose_upsert': ['create contract'],
  'contracts.upsert': ['update contract'],
  apply_contract_evidence_allocation: ['match contract_evidence'],
  apply_contract_evidence_update: ['update contract_evidence'],
  apply_contract_evidence_revocation: ['unmatch contract_evidence'],
  apply_contract_obligation_resolution: ['update contract_obligation'],
  'tax_correction_tasks.create': ['create tax_correction_task'],
  'tax_correction_tasks.bind_workbook': ['update tax_correction_task'],
  'tax_correction_tasks.confirm_data': ['confirm tax_correction_task'],
  'audit_snapshots.create': ['seal audit_snapshot'],
  'accounting_periods.initialize': ['create period'],
  'accounts.create': ['create account'],
  'accounts.update': ['update account'],
  // These are nobody else's.
  'compliance.events.create': [],
  'notifications.mark_read': [],
  update_workbook_cells: [],
  'appeals.create': ['create algorithm_appeal'],
  'appeals.update': ['update algorithm_appeal'],
  'related_parties.create': ['create related_party'],
  'related_parties.update': ['update related_party'],
  'related_parties.retire': ['retire related_party'],
  'controlled_transactions.create': ['create controlled_transaction'],
  'controlled_transactions.review': ['approve controlled_transaction'],
  'cross_border_transfers.create': ['create data_transfer'],
  'cross_border_transfers.review': ['submit_review data_transfer'],
  'cross_border_transfers.approve': ['approve data_transfer'],
  'hk_workpapers.create': ['create tax_workpaper'],
  'hk_workpapers.update': ['update tax_workpaper'],
  'hk_workpapers.review': ['submit_review tax_workpaper'],
  'mo_workpapers.create': ['create tax_workpaper'],
  'mo_workpapers.update': ['update tax_workpaper'],
  'mo_workpapers.review': ['submit_review tax_workpaper'],
}

/** Made many at once, so that no single one is named. */
const inGroups = ['create expense_category', 'create period']

it('knows every tool with which the assistant writes', () => {
  // A tool counts as writing when it has a 'plan' property, whatever its name says.
  const writing = [...toolbox.tools.values()].filter((tool) => 'plan' in tool).map(({ name }) => name)
  // Both sides are sorted, so the table may keep its own order, while a missing name fails as well
  // as a surplus one. A tool that logs nothing still needs its row, with an empty list.
  expect(Object.keys(acts).sort()).toEqual(writing.sort())
})

let made = ''
// A row of the list may leave out who asks; then it is the company.
it.each(given)('names once what %s has written for the assistant', async (tool, argumentsFor, asking = company) => {
  // The arguments are built while the case runs, not when the list is read, because only then is
  // the id from the case before known.
  const { action_plan: proposed, error } = await propose(asking, tool, argumentsFor(made))
  expect(error).toBeUndefined()
  const { body, acts: logged } = await carryOut(proposed, asking)
  // The second ledger is a new version of the first one.
  const expected = proposed.input_payload.viewId ? ['update custom_ledger'] : acts[tool]
  // Number and order of the entries count too: 'expense_claim.create' must leave exactly two,
  // first the category with a null id, then the claim with some id. A tool without a row gives
  // undefined here and fails.
  expect(logged).toEqual(
    expected?.map((act) => ({
      act,
      id: inGroups.includes(act) ? null : expect.any(String),
      user_id: asking.id,
      source: 'agent',
    })),
  )
  // The last entry wins, so after 'expense_claim.create' the claim's id goes on, not the
  // category's null. A case that logs nothing resets it to the empty string.
  made = logged.at(-1)?.id ?? ''
  if (made) expect(JSON.stringify(body.action_plan)).toContain(made)
})

it('names what a job has done for a company, without a person', async () => {
  const other = await house.owner()
  house.clock.now = new Date('2027-01-02T02:00:00Z')
  await openDueYears({ service: house.service, now: house.clock.now })
  // The job is given no company, so the query picks out the rows of this one. Exactly one row is
  // expected below, so setting up the owner must leave none of its own.
  const { rows } = await house.superuser.query(
    'select action, entity_type, user_id, source, created_at from audit_logs where workspace_id = $1',
    [other.workspaceId],
  )
  const act = { action: 'create', entity_type: 'period', created_at: house.clock.now }
  expect(rows).toEqual([{ ...act, user_id: null, source: 'job' }])
})
