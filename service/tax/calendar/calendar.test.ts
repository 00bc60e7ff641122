/*
 * Tests the tax calendar through its HTTP routes: which filing tasks a company gets, how they
 * follow its settings and the announced days, and who may see what. The tests share one house with
 * a clock that they set themselves, and each opens the companies it needs. Small helpers send the
 * requests and cut the answers down to what is compared. The expected days hang on the clock,
 * which stands at 23 December 2026 unless a test moves it.
 */
import { beforeEach, expect, it } from 'vitest'
import { runJobsDue } from '../../core/jobs/jobs.ts'
import { jobs } from '../../jobs.ts'
import { type Caller, openHouse } from '../../testing/house.ts'

const house = await openHouse()
/**
 * Late in December the filings due on the 15th are overdue, while those for December and the
 * fourth quarter are still to come in January.
 */
const today = new Date('2026-12-23T04:00:00Z')
// One test moves the clock into 2027, so it is put back before each.
beforeEach(() => {
  house.clock.now = today
})

const company = async (changes: Record<string, unknown> = {}) => {
  const owner = await house.owner()
  if (Object.keys(changes).length > 0) await change(owner, changes)
  return owner
}
const change = async (owner: Required<Caller>, changes: Record<string, unknown>) => {
  const { status, body } = await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, changes)
  // The body serves as the message, so that a refused change shows its reason here and not as a
  // puzzling task list later.
  expect(status, JSON.stringify(body)).toBe(200)
}
/**
 * Answers the whole response, as some tests look at the status and others at the count.
 */
const begin = (owner: Caller) => house.request('POST /api/tax-calendar/configs/initialize-defaults', owner, {})

interface Task {
  id: string
  rule_id: string
  period_label: string
  due_date: string
  status: string
}
/**
 * The query is appended as it stands and has to bring its own question mark.
 */
const tasksOf = async (owner: Caller, query = ''): Promise<Task[]> =>
  (await house.request(`GET /api/tax-calendar/tasks${query}`, owner)).body.tasks
/**
 * Keeps the order of the answer. Tests that look at the first entries therefore also check that
 * the earliest come first.
 */
const shown = (tasks: Task[], rule: string) =>
  tasks.filter(({ rule_id }) => rule_id === rule).map(({ period_label, due_date }) => `${period_label} ${due_date}`)
/**
 * Changing a config takes its id, which differs by company, so it is looked up by the rule.
 */
const configOf = async (owner: Caller, rule: string) =>
  (await house.request('GET /api/tax-calendar/configs', owner)).body.configs.find(
    ({ rule_id }: { rule_id: string }) => rule_id === rule,
  )

it('begins with what concerns the company, once, and leaves alone what was switched off', async () => {
  const owner = await company({ taxpayer_type: 'small_scale' })
  expect(await tasksOf(owner)).toEqual([])
  // Sent at the same time on purpose: one request may switch on the five filings, and the other
  // two must find nothing left to do.
  const answers = await Promise.all([begin(owner), begin(owner), begin(owner)])
  // Sorted because any of the three may be the one that gets through.
  expect(answers.map(({ body }) => body.enabled).sort()).toEqual([0, 0, 5])
  const tasks = await tasksOf(owner)
  // A small-scale taxpayer files VAT by quarter, so a due day in January is followed by one in
  // April.
  expect(shown(tasks, 'vat').slice(0, 2)).toEqual(['2026年第4季度 2027-01-15', '2027年第1季度 2027-04-15'])
  // Cut to year and month, the due days fall in thirteen different months.
  expect(new Set(tasks.map(({ due_date }) => due_date.slice(0, 7))).size).toBe(13)

  const { id } = await configOf(owner, 'iit_withholding')
  await house.request(`PATCH /api/tax-calendar/configs/${id}`, owner, { enabled: false })
  // Beginning again must not switch the filing back on that the owner has just switched off.
  await begin(owner)
  expect(shown(await tasksOf(owner), 'iit_withholding')).toEqual([])
  expect((await house.request('POST /api/tax-calendar/configs/enable-all', owner, {})).body.enabled).toBe(7)
  // The tasks already follow the configs, so regenerating has nothing to add.
  expect((await house.request('POST /api/tax-calendar/tasks/regenerate', owner, {})).body).toEqual({ inserted: 0 })
})

it('asks for nothing of the time before the company was founded', async () => {
  const owner = await company({ taxpayer_type: 'general', established_date: '2026-12-10' })
  await begin(owner)
  // The founding month itself is the first period, although the company existed for only part of
  // it; November isn't asked for.
  expect(shown(await tasksOf(owner), 'iit_withholding')[0]).toBe('2026年12月 2027-01-15')
})

it('lists and warns of all that was due since the founding, where the books begin with it', async () => {
  // Founded in October, so two months of filings have already fallen due by the date of the clock.
  const owner = await company({ taxpayer_type: 'general', established_date: '2026-10-08' })
  const overdue = async () => {
    const { warnings } = (await house.request('GET /api/tax-compliance/dashboard', owner)).body
    return warnings.map(({ message }: { message: string }) => message)
  }
  /** What a phone names beside the days to come. */
  const late = async () => {
    // No task is due after the start of 2100, so what comes back is there only because it is
    // overdue.
    const nothingElse = 'from=2100-01-01&with_overdue=true'
    return (await house.request(`GET /api/tax-calendar/tasks?${nothingElse}`, owner)).body.tasks.length
  }
  // The tasks are there without a call to begin. 15 November 2026 is a Sunday, so October is due
  // on Monday the 16th.
  expect(shown(await tasksOf(owner), 'vat').slice(0, 3)).toEqual([
    '2026年10月 2026-11-16',
    '2026年11月 2026-12-15',
    '2026年12月 2027-01-15',
  ])
  // October and November of VAT are two of the four; the warning sums them up in one message and
  // names the earliest period.
  expect(await overdue()).toEqual([expect.stringContaining('有 4 项申报已逾期，最早的是2026年10月')])
  expect(await late()).toBe(4)

  // Debit and credit are both 100, so the opening balances are even.
  const balances = [
    { accountCode: '1002', debitAmount: '100', creditAmount: '0' },
    { accountCode: '3001', debitAmount: '0', creditAmount: '100' },
  ]
  const takeover = { p_year: 2026, p_month: 11, p_as_of_date: '2026-11-30', p_balances: balances }
  expect((await house.request('POST /api/rpc/import_opening_balances', owner, takeover)).body.success).toBe(true)
  // With the books taken over at the end of November, the earlier filings are no longer held
  // against the company. This shows at once, before the tasks are regenerated.
  expect(await overdue()).toEqual([])
  expect(await late()).toBe(0)
  await house.request('POST /api/tax-calendar/tasks/regenerate', owner, {})
  // Regenerating drops October; the month of the takeover is now the first.
  expect(shown(await tasksOf(owner), 'vat')[0]).toBe('2026年11月 2026-12-15')
})

it('keeps done filings when a filing is switched off, and refuses what is not for the company', async () => {
  const owner = await company({ taxpayer_type: 'general' })
  await begin(owner)
  const [first] = (await tasksOf(owner)).filter(({ rule_id }) => rule_id === 'vat')
  const done = await house.request(`PATCH /api/tax-calendar/tasks/${first?.id}`, owner, { status: 'done' })
  expect(done.body).toMatchObject({ status: 'done', rule_display_name: '增值税及附加税费申报' })
  const { id } = await configOf(owner, 'vat')
  await house.request(`PATCH /api/tax-calendar/configs/${id}`, owner, { enabled: false })
  // The finished task stays exactly as it was but for its status, while the pending ones of the
  // same rule are gone.
  expect((await tasksOf(owner)).filter(({ rule_id }) => rule_id === 'vat')).toEqual([{ ...first, status: 'done' }])
  // This rule is for individual businesses, so a company is refused with a code of its own.
  const refused = await house.request('POST /api/tax-calendar/configs', owner, { rule_id: 'iit_business' })
  expect([refused.status, refused.body.code]).toEqual([422, 'RULE_NOT_APPLICABLE'])
})

it('has filed the confirmed return of a filing that is done, until that is taken back', async () => {
  const owner = await company({ taxpayer_type: 'small_scale' })
  await begin(owner)
  // Both returns get confirmed, but only the fourth quarter belongs to the task set below. The
  // third is there to show that other returns are left alone.
  for (const period_number of [3, 4]) {
    const asked = { form_type: 'vat_small_scale', fiscal_year: 2026, period_number }
    const { body } = await house.request('POST /api/tax-filing-forms/generate', owner, asked)
    await house.request(`PUT /api/tax-filing-forms/${body.id}/confirm`, owner)
  }
  const statuses = async () => {
    const { body } = await house.request('GET /api/tax-filing-forms', owner)
    return body.map((form: { period_number: number; status: string }) => [form.period_number, form.status]).sort()
  }
  // The first VAT task of a small-scale taxpayer on this date is that of the fourth quarter.
  const task = (await tasksOf(owner)).find(({ rule_id }) => rule_id === 'vat')
  const set = (status: string) => house.request(`PATCH /api/tax-calendar/tasks/${task?.id}`, owner, { status })
  await set('done')
  expect(await statuses()).toEqual([
    [3, 'confirmed'],
    [4, 'filed'],
  ])
  // Taking the task back returns its form to confirmed, not to a draft.
  await set('pending')
  expect(await statuses()).toEqual([
    [3, 'confirmed'],
    [4, 'confirmed'],
  ])
})

it('tells what the confirmed return of a filing asks for', async () => {
  // Amounts are looked up only for periods that have ended, so the clock has to pass the end of
  // the fourth quarter.
  house.clock.now = new Date('2027-01-04T04:00:00Z')
  const owner = await company({ taxpayer_type: 'small_scale' })
  await begin(owner)
  const vat = async () => {
    const { body } = await house.request('GET /api/compliance-calendar?from=2027-01-15&to=2027-01-15', owner)
    return body.events.find(({ title }: { title: string }) => title.includes('增值税'))
  }
  const asked = { form_type: 'vat_small_scale', fiscal_year: 2026, period_number: 4 }
  const { body } = await house.request('POST /api/tax-filing-forms/generate', owner, asked)
  // A return that is generated but not confirmed gives no amount, and the member is missing
  // altogether.
  expect(await vat()).not.toHaveProperty('amount')
  await house.request(`PUT /api/tax-filing-forms/${body.id}/confirm`, owner)
  // Nothing was sold, so the amount is zero. It is shown all the same, as a known zero differs
  // from an amount nobody knows yet.
  expect(await vat()).toMatchObject({ title: '2026年第4季度 增值税及附加税费申报', amount: '0.00' })
})

it('turns to months with a change of the taxpayer type, and keeps the last quarter of before', async () => {
  const owner = await company({ taxpayer_type: 'small_scale' })
  await begin(owner)
  await change(owner, { taxpayer_type: 'general' })
  await house.request('POST /api/tax-calendar/tasks/regenerate', owner, {})
  const vat = shown(await tasksOf(owner), 'vat')
  // The quarter that began under the old type is still to be filed, but no later quarter may
  // remain.
  expect(vat.filter((task) => task.includes('季度'))).toEqual(['2026年第4季度 2027-01-15'])
  // December is both the last month of that quarter and the first to be filed by month, so two VAT
  // filings share one due day.
  expect(vat.filter((task) => !task.includes('季度'))[0]).toBe('2026年12月 2027-01-15')
  const day = '2027-01-15'
  const { events } = (await house.request(`GET /api/compliance-calendar?from=${day}&to=${day}`, owner)).body
  const titles = events.map(({ title }: { title: string }) => title)
  expect(titles.filter((title: string) => title.includes('增值税'))).toEqual([
    '2026年12月 增值税及附加税费申报',
    '2026年第4季度 增值税及附加税费申报',
  ])
})

it('changes the income tax with the kind of business', async () => {
  const owner = await company({ taxpayer_type: 'small_scale' })
  await begin(owner)
  await change(owner, { entity_type: 'individual_business' })
  // The list has to follow the new kind of business without a call to regenerate.
  const rules = new Set((await tasksOf(owner)).map(({ rule_id }) => rule_id))
  // The two iit_business rules are there in place of the company's income tax, while the other
  // three don't depend on the kind of business.
  expect([...rules].sort()).toEqual(['aic_annual', 'iit_business', 'iit_business_annual', 'iit_withholding', 'vat'])
  const { events } = (await house.request('GET /api/compliance-calendar?from=2027-06-01&to=2027-06-30', owner)).body
  // The annual report is in the same calendar but isn't a tax, which its category has to show.
  expect(events.map(({ title, category }: Record<string, string>) => [title, category])).toContainEqual([
    expect.stringContaining('工商年报'),
    'compliance',
  ])
})

it('follows new days in every company, but not with what is done', async () => {
  const owners = [await company(), await company()]
  const operator = await house.operator()
  for (const owner of owners) await begin(owner)
  // The default only satisfies the type, since the list has two owners.
  const [owner = operator] = owners
  const january = (await tasksOf(owner, '?from=2027-01-01&to=2027-01-31')).filter((task) => task.rule_id !== 'vat')
  await house.request(`PATCH /api/tax-calendar/tasks/${january[0]?.id}`, owner, { status: 'done' })

  const period = { year: 2027, month: 1, due_date: '2027-01-20', is_quarterly: true, note: '' }
  expect((await house.request('POST /api/admin/tax-calendar/periods', operator, period)).status).toBe(200)
  // The route has only queued the renewal; the tasks move when the job runs.
  await runJobsDue(house.service, jobs)
  for (const caller of owners) {
    const days = (await tasksOf(caller, '?status=pending')).map(({ due_date }) => due_date)
    // Each company has three tasks in January. The first owner has finished one of them, so two
    // pending ones move there and three in the other company.
    expect(days.filter((day) => day.startsWith('2027-01'))).toEqual(Array(caller === owner ? 2 : 3).fill('2027-01-20'))
  }
  // What is done keeps the day it was due on.
  expect((await tasksOf(owner, '?status=done')).map(({ due_date }) => due_date)).toEqual(['2027-01-15'])
})

it('keeps the day that one of two editors has announced until the other has seen it', async () => {
  const [first, second] = [await house.operator(), await house.operator()]
  // The last argument is what the editor had before them; null says that there was no record yet.
  const save = (by: Caller, day: string, seen: object | null) =>
    house.request('POST /api/admin/tax-calendar/periods', by, { year: 2028, month: 5, due_date: day, note: '', seen })
  // Both editors announce the same month at once without having seen a record, so one has to lose,
  // and either may.
  const both = await Promise.all([save(first, '2028-05-18', null), save(second, '2028-05-20', null)])
  expect(both.map(({ status }) => status).sort()).toEqual([200, 409])
  const winner = both.find(({ status }) => status === 200)?.body
  // The refusal names the day that won, as the loser has no earlier record to compare with.
  expect(both.find(({ status }) => status === 409)?.body.message).toContain(winner.due_date)
  // Sending the day that is already there passes, even with null as seen, because nothing would
  // change.
  expect((await save(first, winner.due_date, null)).status).toBe(200)
  // The second editor has now seen the record and may change it.
  expect((await save(second, '2028-05-22', winner)).body.due_date).toBe('2028-05-22')
  // The same record is out of date after that change, so it no longer lets a save through.
  expect((await save(first, '2028-05-23', winner)).status).toBe(409)
})

it('imports a year, all of it or nothing, and leaves what was entered by hand', async () => {
  const operator = await house.operator()
  const owner = await company()
  await begin(owner)
  const send = (document: object) => house.request('POST /api/admin/tax-calendar/bulk-import', operator, document)
  // Saved through the form's route, which marks it as manual. The import below has another day for
  // the same March.
  const manual = { year: 2027, month: 3, due_date: '2027-03-18', is_quarterly: false }
  await house.request('POST /api/admin/tax-calendar/periods', operator, manual)
  const document = {
    year: 2027,
    replace_existing: true,
    source: 'official',
    monthly_periods: [
      { month: 2, due_date: '2027-02-25' },
      { month: 3, due_date: '2027-03-16' },
    ],
    special_events: [
      {
        event_key: 'land_use_tax',
        display_name: '城镇土地使用税',
        start_date: '2027-04-01',
        end_date: '2027-05-31',
      },
    ],
  }
  // The first month is correct, yet it must not be written. The successful import further down
  // proves this by counting February as inserted and not as updated.
  const refused = await send({
    ...document,
    monthly_periods: [
      { month: 2, due_date: '2027-02-25' },
      { month: 5, due_date: '2026-05-20' },
      { month: 6, due_date: '2027-06-15', is_quarterly: true },
    ],
  })
  expect(refused.status).toBe(422)
  // The indexes are places in the sent list, so the correct month at 0 has no issue. The first
  // fault is a day outside the year, the second a quarterly mark on June.
  expect(refused.body.issues).toEqual([
    { section: 'monthly_periods', index: 1, field: 'due_date', message: expect.any(String) },
    { section: 'monthly_periods', index: 2, field: 'is_quarterly', message: expect.stringContaining('1、4、7、10') },
  ])
  const february = { year: 2027, month: 2, due_date: '2027-02-20', is_quarterly: true }
  // February isn't a quarterly month either. A month of 2 ** 40 is more than a 32-bit integer
  // holds and must end as a refusal, not as a failure of the database.
  for (const wrong of [february, { ...february, month: 2 ** 40 }])
    expect((await house.request('POST /api/admin/tax-calendar/periods', operator, wrong)).status).toBe(422)
  const { body } = await send(document)
  // February and the event are new. March is there by hand, so it is skipped although the document
  // asks to replace.
  expect(body).toMatchObject({ ok: true, periods_inserted: 1, periods_skipped: 1, events_inserted: 1 })
  expect(body.skipped_reasons).toEqual([
    { section: 'monthly_periods', key: '3', reason: expect.stringMatching('人工') },
  ])
  expect(body.regenerated_tasks).toBeGreaterThan(0)
  const tasks = await tasksOf(owner, '?from=2027-02-01&to=2027-02-28')
  // The task has moved to the day from the import.
  expect(tasks.map(({ due_date }) => due_date)).toEqual(['2027-02-25'])
  const again = await house.request('POST /api/admin/tax-calendar/regenerate-all?year=2027', operator)
  // The import has already renewed the tasks, so a second run finds none to change.
  expect(again.body).toEqual({ regenerated: 0 })
  // No test enters days for 2026, so the twelve months must be there from the start.
  const { periods } = (await house.request('GET /api/admin/tax-calendar/periods?year=2026', operator)).body
  expect(periods).toHaveLength(12)
})

it('shows each member the items that they may see, by day and title', async () => {
  const owner = await company()
  const employee = await house.memberOf(owner.workspaceId, 'employee')
  await begin(owner)
  const add = (caller: Caller, title: string, category: string, due_date = '2027-01-15') =>
    house.request('POST /api/user-custom-tasks', caller, { title, due_date, category })
  const { body: own } = await add(owner, '准备合同盖章', 'general')
  // Added by the employee, it must be missing from the owner's list below, where compliance would
  // show among the categories.
  await add(employee, '提交报销', 'compliance')
  const look = async (caller: Caller) =>
    (await house.request('GET /api/compliance-calendar?from=2027-01-01&to=2027-01-31', caller)).body.events
  const events = await look(owner)
  // Three filings and the owner's own item, which appears as custom although it was added as
  // general.
  expect(events.map(({ category }: { category: string }) => category).sort()).toEqual(['custom', 'tax', 'tax', 'tax'])
  expect(events[0].due_date <= events[1].due_date).toBe(true)
  // The employee sees neither the filings nor the owner's item.
  expect(await look(employee)).toMatchObject([{ title: '提交报销', category: 'compliance', status: 'pending' }])
  // Not found rather than forbidden, so the answer doesn't tell that the item exists.
  expect((await house.request(`POST /api/user-custom-tasks/${own.id}/toggle`, employee)).status).toBe(404)
  expect((await house.request(`POST /api/user-custom-tasks/${own.id}/toggle`, owner)).body.status).toBe('done')
  // A range of two years is more than the calendar answers at once.
  const tooLong = await house.request('GET /api/compliance-calendar?from=2026-01-01&to=2027-12-31', owner)
  expect(tooLong.status).toBe(422)
})

it('has no filings for a company elsewhere', async () => {
  const owner = await house.owner('HK')
  const { status, body } = await begin(owner)
  // The refusal has its own code, which tells it from other conflicts with the same status.
  expect([status, body.code]).toEqual([409, 'JURISDICTION_TAX_MISMATCH'])
})
