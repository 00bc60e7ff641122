/*
 * Tries the audit record through HTTP: what is logged, who sees how much of it, how it is
 * searched, counted and exported, and what clients may add. The tests share one house, one owner
 * and one clock, so entries of earlier tests are still there in later ones. Where the service
 * itself wouldn't write what a test needs, rows go straight into the database.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()
const read = async (query = '') => (await house.request(`GET /api/audit-logs?${query}`, owner)).body

it('hides the numbers that identify people and accounts', async () => {
  // Account and phone number keep their last four characters behind asterisks, while the industry
  // is logged as it is.
  const change = { invoice_bank_account: '6222021234567890', contact_phone: '13800138000', industry: '软件' }
  await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, change)
  const [entry] = await read('action=update&entity_type=workspace')
  expect(entry).toMatchObject({
    new_values: { invoice_bank_account: '************7890', contact_phone: '*******8000', industry: '软件' },
    old_values: { industry: null },
    status: 'success',
  })
  expect(entry.changed_fields).toContain('industry')
})

it('counts and lists whole mainland days, failures too', async () => {
  const rate = { rate_date: '2026-12-23', quote_currency: 'USD', rate: '0.14', source: 'manual' }
  // Sets the clock of the whole house, which stays there for the tests that follow.
  const at = (instant: string) => {
    house.clock.now = new Date(instant)
    return house.request('POST /api/exchange-rates', owner, rate)
  }
  expect((await at('2026-12-23T04:05:00Z')).status).toBe(200)
  // The same rate a second time is refused, which leaves a failed entry beside the successful one.
  expect((await at('2026-12-23T04:06:00Z')).status).toBe(409)
  // `toMatchObject` wants arrays of equal length, so this also says that there is just one failed
  // entry so far.
  expect(await read('status=failed')).toMatchObject([{ action: 'create', entity_type: 'exchange_rate' }])
  const days = async (from: string, to: string) =>
    (await read(`entity_type=exchange_rate&date_from=${from}&date_to=${to}&count=true`)).count
  // 04:05 UTC is 12:05 on the mainland, so both entries belong to the 23rd, the failed one
  // included. The second range begins on the day after and finds none, and its far end has to be
  // accepted as a date.
  expect([await days('2026-12-23', '2026-12-23'), await days('2026-12-24', '9999-12-31')]).toEqual([2, 0])
})

it.each([
  ['汇率', 'exchange_rate'],
  ['exchange', 'exchange_rate'],
  ['更新', 'workspace'],
])('finds by “%s” what people read and the codes behind it', async (search, type) => {
  const found = await read(`search=${encodeURIComponent(search)}`)
  expect(found.map((entry: { entity_type: string }) => entry.entity_type)).toContain(type)
  // The count has to follow the same search as the list, or the two would disagree.
  expect(await read(`search=${encodeURIComponent(search)}&count=true`)).toEqual({ count: found.length })
})

it('finds by a person, and nothing for words that nobody used', async () => {
  const { email } = (await house.request('GET /api/auth/profile', owner)).body
  expect((await read(`search=${encodeURIComponent(email)}`)).length).toBeGreaterThan(0)
  // `%25` arrives as `%`, so the words hold both wildcards of SQL's `like` and still have to find
  // nothing.
  expect(await read('search=nothing%25at_all')).toEqual([])
})

it('holds what people did, not what their screens asked', async () => {
  // Reading leaves no entry either, or this first count would already make the second one differ.
  const before = await read('count=true')
  const asked = await house.request('POST /api/rpc/generate_entry_number', owner, { p_entry_date: '2026-12-23' })
  expect(asked.status).toBe(200)
  expect(await read('count=true')).toEqual(before)
})

it('exports every match, with nothing that a spreadsheet would run', async () => {
  // 4500 entries are more than two pages of the export, so the step from page to page is tried
  // twice. They lie a second apart, which makes `n = 1` the newest. The description begins like a
  // formula and holds a comma and quotes.
  await house.superuser.query(
    `insert into audit_logs (workspace_id, id, action, entity_type, entity_description, status, address, request_id, created_at)
     select $1, gen_random_uuid(), 'import', 'account', '=1+1, "' || n || '"', 'success', '', '', now() - n * interval '1 second'
     from generate_series(1, 4500) n`,
    [owner.workspaceId],
  )
  const { body, headers } = await house.request('GET /api/audit-logs/export?action=import&format=csv', owner)
  const lines = body.trim().split('\r\n')
  // One heading and 4500 entries: none lost and none doubled where two pages meet.
  expect(lines).toHaveLength(4501)
  // The tab in front keeps a spreadsheet from taking `=1+1` for a formula. The comma calls for
  // quotes around the field, and those inside are doubled. An entry without a user is shown as 系统.
  expect(lines[1]).toContain(`导入,会计科目,,"\t=1+1, ""1""",系统`)
  expect(headers.get('content-type')).toContain('text/csv')
})

it('leaves a trace of each export', async () => {
  // The test before has exported as well. Time moves on so that this export's entry is the newest
  // and comes first in the list.
  house.later(1000)
  await house.request('GET /api/audit-logs/export?status=failed', owner)
  const [entry] = await read('action=audit_export')
  expect(entry).toMatchObject({ entity_type: 'audit_log', metadata: { filters: { status: 'failed' } } })
})

const values = { total: '800.00' }
/**
 * Goes past the service, so an entry can have a type that the service doesn't know, and values
 * without a record behind them.
 */
const insertAct = (entityType: string) =>
  house.superuser.query(
    `insert into audit_logs (workspace_id, id, action, entity_type, new_values, status, address, request_id)
     values ($1, gen_random_uuid(), 'update', $2, $3, 'success', '', '')`,
    [owner.workspaceId, entityType, values],
  )

// Whoever may not see the records of a type gets `null` for the values, but still learns which
// fields have changed. A type that isn't known is closed even to an admin.
it.each([
  ['journal_entry', 'viewer', values],
  ['journal_entry', 'legal_specialist', null],
  ['inventory_receipt', 'legal_specialist', values],
  ['workspace_role', 'viewer', null],
  ['workspace_role', 'admin', values],
  ['user', 'admin', null],
  ['not_known_here', 'admin', null],
] as const)('of a changed %s, a %s sees the values %o', async (type, role, seen) => {
  await insertAct(type)
  const reader = await house.memberOf(owner.workspaceId, role)
  const [entry] = (await house.request(`GET /api/audit-logs?entity_type=${type}&action=update`, reader)).body
  expect(entry).toMatchObject({ new_values: seen, changed_fields: ['total'] })
})

it('tells in words why an act was refused to those who may look into the record, others only its code', async () => {
  // The rate is no number, so the request is refused and logged as failed.
  await house.request('POST /api/exchange-rates', owner, { rate: '一' })
  const lawyer = await house.memberOf(owner.workspaceId, 'legal_specialist')
  const [told, hidden] = await Promise.all(
    [owner, lawyer].map((reader) =>
      house.request('GET /api/audit-logs?entity_type=exchange_rate&status=failed', reader),
    ),
  )
  // After the code come words for people, with at least one Chinese character among them.
  expect(told?.body[0].error_message).toMatch(/^VALIDATION_ERROR: .*[一-鿿]/)
  expect(hidden?.body[0].error_message).toBe('VALIDATION_ERROR')
})

it.each(['update audit_logs set status = $2', 'delete from audit_logs'])(
  'keeps what was logged from “%s”',
  async (statement) => {
    // Postgres refuses more parameters than a statement names. The `delete` has no `$2`, and would
    // otherwise fail for that reason and not for the one that is tested.
    const values = [owner.workspaceId, 'success'].slice(0, statement.includes('$2') ? 2 : 1)
    // Even the superuser is turned away, so the rule is kept by the database and not just by the
    // service.
    await expect(house.superuser.query(`${statement} where workspace_id = $1`, values)).rejects.toThrow(
      'stay as they are',
    )
  },
)

/**
 * Sends values along as well, so that a test can show that they aren't kept.
 */
const note = (caller: typeof owner, action: string, type: string, id: string) =>
  house.request('POST /api/rpc/log_manual_audit', caller, {
    p_workspace_id: owner.workspaceId,
    p_action: action,
    p_entity_type: type,
    p_entity_id: id,
    p_new_values: values,
  })

it('takes from clients only what they alone know, of records that are there and open to them', async () => {
  const [{ id }] = (await house.request('GET /api/accounts', owner)).body
  const viewer = await house.memberOf(owner.workspaceId, 'viewer')
  const employee = await house.memberOf(owner.workspaceId, 'employee')
  // In order: a report needs no id but a role that may see it, an account has to be open to the
  // caller, and `approve` is accepted though nothing is filed. An account's id is not found among
  // vouchers, a workspace is no type that clients may tell of, and an unknown action fails
  // validation.
  const statuses = [
    await note(viewer, 'export', 'report', ''),
    await note(employee, 'export', 'report', ''),
    await note(viewer, 'export', 'account', id),
    await note(viewer, 'approve', 'account', id),
    await note(employee, 'export', 'account', id),
    await note(viewer, 'export', 'journal_entry', id),
    await note(viewer, 'export', 'workspace', owner.workspaceId),
    await note(viewer, 'invented', 'account', id),
  ].map(({ status }) => status)
  expect(statuses).toEqual([200, 404, 200, 200, 404, 404, 404, 422])
  // One entry out of two accepted notes, marked as the client's and without the values that were
  // sent.
  expect(await read('action=export&entity_type=account')).toMatchObject([
    { source: 'client', entity_id: id, new_values: null },
  ])
  expect(await read('action=approve&entity_type=account')).toEqual([])
})

it('counts the days of an American company from its own midnights', async () => {
  // The evening of the 23rd in New York is the morning of the 24th on the mainland.
  house.clock.now = new Date('2026-12-24T02:00:00Z')
  const american = await house.owner('US')
  const change = await house.request(`PATCH /api/workspaces/${american.workspaceId}`, american, {
    industry: 'Software',
  })
  expect(change.status).toBe(200)
  const on = async (day: string) =>
    (await house.request(`GET /api/audit-logs?action=update&date_from=${day}&date_to=${day}&count=true`, american)).body
  // 02:00 UTC on the 24th is 21:00 on the 23rd in New York, so the change counts for the 23rd
  // alone.
  expect([await on('2026-12-23'), await on('2026-12-24')]).toEqual([{ count: 1 }, { count: 0 }])
  const file = await house.request('GET /api/audit-logs/export?action=update', american)
  // The line break in front shows that the time opens its row, in the company's own time as well.
  expect(file.body).toContain('\n2026-12-23 21:00:00,')
})
