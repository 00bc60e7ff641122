/*
 * Exercises filings of withheld tax through the HTTP interface against a test database, from
 * posting income to marking, paying, setting off, reversing, validating and exporting. `draft`
 * writes rows straight into the tables, `post` books them as the registers would, and the other
 * helpers read or act on filings and vouchers through requests. Tables hold cents while the API
 * answers in decimals, so 100000 there is 1000.00 here. The expectations rest on a clock that
 * stands on 2026-12-23, and on filings and vouchers being listed newest first.
 */
import { randomUUID } from 'node:crypto'
import { and, asc, eq } from 'drizzle-orm'
import readWorkbook from 'read-excel-file/node'
import { describe, expect, it } from 'vitest'
import { chanceFrom } from '#domain/chance.ts'
import { sumOf, toCents, toDecimal } from '#domain/money.ts'
import type { IitFiling } from '#domain/payroll/filings/api.ts'
import { type WithheldKind, WithheldKinds } from '#domain/payroll/kinds.ts'
import { SystemRoles } from '#domain/permissions.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { payrollRecords, withheldIncome } from '../tables.ts'
import { lockEmployees } from '../tax-year/index.ts'
import { postIncome } from './index.ts'

const house = await openHouse()
const { book, openBelow, reverse } = bookkeeperOf(house)

type Kind = 'wage' | WithheldKind
/**
 * Wages are kept in `payroll_records`, the other kinds in `withheld_income`; `draft` and `post`
 * choose the table by this value.
 */
const kinds: Kind[] = ['wage', ...WithheldKinds.filter((kind) => kind !== 'pension_deduction')]

/**
 * Drafts share this number and the name by default, so several of them count as one person
 * although each has an employee row of its own.
 */
const number = '11010519491231002X'

/** A draft of 10,000, of which 1,000 are withheld. */
async function draft(
  { workspaceId }: Company,
  kind: Kind,
  period: string,
  name = '王芳',
  idCardNo: string | null = number,
) {
  const person = randomUUID()
  await house.superuser.query(
    `insert into employees (workspace_id, id, name, id_card_no, hire_date, status, leave_date)
     values ($1, $2, $3, $4, '2026-01-01', 'terminated', '2026-12-31')`,
    [workspaceId, person, name, idCardNo],
  )
  // Both statements take the same four parameters. The wage has no use for the kind, so its `where
  // $4 <> ''` refers to it merely to keep PostgreSQL from rejecting a parameter the statement does
  // not mention; the kind is not empty, so the row is inserted.
  const statement =
    kind === 'wage'
      ? `insert into payroll_records (workspace_id, id, employee_id, period, tax_month, gross_salary, taxable_income, income_tax, net_salary)
         select $1, gen_random_uuid(), $2, $3, $3, 1000000, 800000, 100000, 900000 where $4 <> '' returning id`
      : `insert into withheld_income (workspace_id, id, employee_id, period, kind, gross_amount, taxable_income, income_tax, net_payment, details)
         values ($1, gen_random_uuid(), $2, $3, $4, 1000000, 800000, 100000, 900000,
           '{"grant_quantity": "1", "exercise_price": "0.00", "market_price": "0.00"}') returning id`
  return (await house.superuser.query(statement, [workspaceId, person, period, kind])).rows[0].id as string
}

/** Posts what is a draft of its kind and month, as each register does. */
const post = ({ workspaceId, id: userId }: Company, kind: Kind, period: string) =>
  house.database.transact({ workspaceId, userId }, async (db) => {
    const table = kind === 'wage' ? payrollRecords : withheldIncome
    const ofKind = kind === 'wage' ? undefined : eq(withheldIncome.kind, kind)
    // The query is built here and run twice: first to learn which employees to lock, then with
    // `for('update')` to read what is still a draft once those locks are held. Another post may
    // have taken the rows in between.
    const drafts = db
      .select({ id: table.id, employeeId: table.employeeId, tax: table.incomeTax })
      .from(table)
      .where(and(eq(table.period, period), eq(table.status, 'draft'), ofKind))
      .orderBy(asc(table.id))
    await lockEmployees(
      db,
      (await drafts).flatMap(({ employeeId }) => employeeId ?? []),
    )
    const rows = await drafts.for('update')
    // A month without drafts is no error; the random test below may draw one that is posted
    // already.
    if (rows.length === 0) return
    // Gross follows from the count because each draft has 1,000,000 cents, while tax is read from
    // the rows, as some tests change it. For two plain drafts the lines are 2,000,000, -200,000
    // and -1,800,000, which add up to 0.
    const gross = 1_000_000n * BigInt(rows.length)
    const tax = sumOf(rows.map((row) => row.tax))
    await postIncome(
      db,
      { workspaceId, userId },
      {
        kind,
        period,
        records: rows.map(({ id }) => id),
        description: `${period} ${kind}`,
        lines: [
          { account: 'administrativeExpenses', amount: gross },
          { account: 'withheldTax', amount: -tax },
          { account: 'bank', amount: tax - gross },
        ],
      },
      house.clock.now,
    )
  })

const filingsOf = async (company: Company): Promise<IitFiling[]> =>
  (await house.request('GET /api/iit-filings', company)).body

/**
 * Sends what the server expects to be confirmed: 1000.00 unpaid with 300.00 to set off gives
 * 700.00. `set_off_tax` is missing from a filing with nothing to set off, hence the default.
 */
const pay = (company: Company, { id, unpaid_tax, set_off_tax = '0' }: IitFiling, payment_date = '2026-12-23') => {
  const amount = toDecimal(toCents(unpaid_tax) - toCents(set_off_tax))
  return house.request(`POST /api/iit-filings/${id}/pay`, company, { payment_date, amount })
}

/**
 * The empty body leaves the date to the server, which takes today.
 */
const markFiled = (company: Company, { id }: IitFiling) =>
  house.request(`POST /api/iit-filings/${id}/mark-filed`, company, {})

async function vouchersOf(company: Company): Promise<{ id: string; status: string; description: string }[]> {
  return (await house.request('GET /api/journal-entries?page_size=100', company)).body.entries
}

describe('the filing of a month', () => {
  it.each(kinds)('takes in what is posted of %s, and nothing of it once that is reversed', async (kind) => {
    const company = await house.owner()
    await draft(company, kind, '2026-11')
    await post(company, kind, '2026-11')
    const [filing] = await filingsOf(company)
    expect(filing).toMatchObject({
      period: '2026-11',
      employee_count: 1,
      total_gross: '10000.00',
      total_tax: '1000.00',
      unpaid_tax: '1000.00',
      filing_status: 'pending',
    })
    const [voucher] = await vouchersOf(company)
    expect(await reverse(company, voucher?.id ?? '')).toBe(200)
    expect(await filingsOf(company)).toMatchObject([{ employee_count: 0, total_tax: '0.00', unpaid_tax: '0.00' }])
  })

  // The range covers December and January, as a month's tax is due in the month after it. On
  // 2026-12-23 December has not ended, so its task has no amount yet.
  it('stands in the calendar with its tax once the month has ended, for those who may see what people earn', async () => {
    const company = await house.owner()
    await house.request('POST /api/tax-calendar/configs/initialize-defaults', company, {})
    for (const period of ['2026-11', '2026-12']) {
      await draft(company, 'wage', period)
      await post(company, 'wage', period)
    }
    const inCalendar = async (caller: Company) => {
      const { body } = await house.request('GET /api/compliance-calendar?from=2026-12-01&to=2027-01-31', caller)
      // The first eight characters of the title are the month, such as 2026年11月.
      return body.events.flatMap(({ title, amount }: Record<string, string>) =>
        title?.includes('代扣代缴') ? [[title.slice(0, 8), amount]] : [],
      )
    }
    expect(await inCalendar(company)).toEqual([
      ['2026年11月', '1000.00'],
      ['2026年12月', undefined],
    ])
    // A viewer sees the task but not its amount, which `withheldAmounts` ties to `payroll:view`.
    const other = await house.memberOf(company.workspaceId, 'viewer')
    expect((await inCalendar(other))[0]).toEqual(['2026年11月', undefined])
  })

  it('is open again after a later posting, and only the rest is paid', async () => {
    const company = await house.owner()
    const only = async () => (await filingsOf(company))[0] as IitFiling
    await draft(company, 'wage', '2026-11')
    await post(company, 'wage', '2026-11')
    const shown = await only()
    expect((await markFiled(company, shown)).body).toMatchObject({ filing_status: 'filed', filed_at: '2026-12-23' })
    expect((await markFiled(company, shown)).status).toBe(409)
    await draft(company, 'dividend', '2026-11', '李雷', null)
    await post(company, 'dividend', '2026-11')
    expect(await only()).toMatchObject({ filing_status: 'pending', filed_at: null, unpaid_tax: '2000.00' })
    // `shown` still says 1000.00, so the payment is refused with the new sum of 2,000.00 in its
    // message.
    expect((await pay(company, shown)).body.message).toContain('2,000.00')
    expect((await pay(company, await only(), '2026-12-24')).status).toBe(422)
    expect((await pay(company, await only())).body).toMatchObject({ filing_status: 'paid', paid_at: '2026-12-23' })
    // Nothing is owed now, which is refused before the amount is compared.
    expect((await pay(company, shown)).status).toBe(409)

    await draft(company, 'labor_fee', '2026-11')
    await post(company, 'labor_fee', '2026-11')
    // Three employee rows were paid, but the wage and the labor fee went to the same name and
    // number, so two people are counted.
    expect(await only()).toMatchObject({ filing_status: 'pending', unpaid_tax: '1000.00', employee_count: 2 })
    await pay(company, await only())
    const payments = (await vouchersOf(company)).filter(({ description }) => description.startsWith('缴纳'))
    expect(payments).toHaveLength(2)
    // The newest voucher comes first, so this reverses the payment of 1000.00 and leaves the one
    // of 2000.00 in force.
    expect(await reverse(company, payments[0]?.id ?? '')).toBe(200)
    expect(await only()).toMatchObject({ filing_status: 'pending', unpaid_tax: '1000.00' })
  })

  it('can be paid when its own payment has come to count for another month, and a third one was paid too much', async () => {
    const company = await house.owner()
    const filingOf = async (period: string) =>
      (await filingsOf(company)).find((filing) => filing.period === period) as IitFiling
    const wagesOf = async (period: string) =>
      (await vouchersOf(company)).find(({ description }) => description === `${period} wage`)?.id ?? ''
    // The tax is in cents and is set while the wage is still a draft; a reversal makes it a draft
    // again, so the same record can be posted with another tax.
    const postWage = async (period: string, tax: number) => {
      await house.superuser.query(
        'update payroll_records set income_tax = $3 where workspace_id = $1 and period = $2',
        [company.workspaceId, period, tax],
      )
      await post(company, 'wage', period)
    }
    for (const period of ['2026-10', '2026-11', '2026-12']) await draft(company, 'wage', period)
    // Leaves the month overpaid: its payment stands while its income is gone.
    const payAndTakeBack = async (period: string) => {
      await postWage(period, 100_000)
      await pay(company, await filingOf(period))
      await reverse(company, await wagesOf(period))
    }
    await payAndTakeBack('2026-10')
    await postWage('2026-11', 100_000)
    // October is overpaid by 1000.00 here, so November is settled by set-off alone and October's
    // payment now counts for November.
    await pay(company, await filingOf('2026-11'))
    // October owes 1000.00 again, this time with no payment of its own.
    await postWage('2026-10', 100_000)
    await payAndTakeBack('2026-12')
    // December paid 1000.00 and now owes 500.00, so 500.00 is left to set off against October.
    await postWage('2026-12', 50_000)

    const october = await filingOf('2026-10')
    expect(october).toMatchObject({ unpaid_tax: '1000.00', set_off_tax: '500.00' })
    expect((await pay(company, october)).body).toMatchObject({ filing_status: 'paid', unpaid_tax: '0.00' })
  })

  it('sets off what was paid too much for another month, until the voucher of that payment is reversed', async () => {
    const company = await house.owner()
    const id = await draft(company, 'wage', '2026-10')
    await post(company, 'wage', '2026-10')
    const [wages] = await vouchersOf(company)
    await pay(company, (await filingsOf(company))[0] as IitFiling)
    const [payment] = (await vouchersOf(company)).filter(({ description }) => description.startsWith('缴纳'))
    // October keeps its payment of 1000.00 but comes back with 700.00 of tax, hence the -300.00
    // below.
    await reverse(company, wages?.id ?? '')
    await house.superuser.query('update payroll_records set income_tax = 70000 where id = $1', [id])
    await post(company, 'wage', '2026-10')
    await draft(company, 'wage', '2026-11')
    await post(company, 'wage', '2026-11')

    const unpaid = async () => (await filingsOf(company)).map(({ unpaid_tax }) => unpaid_tax)
    const latest = async () => (await filingsOf(company))[0] as IitFiling
    expect(await unpaid()).toEqual(['1000.00', '-300.00'])
    const shown = await latest()
    expect(shown.set_off_tax).toBe('300.00')
    // Claims there is nothing to set off, so 1000.00 is sent where 700.00 is due.
    expect((await pay(company, { ...shown, set_off_tax: '0' })).body.message).toContain('应缴金额已变为 ¥700.00')
    expect((await pay(company, shown)).body).toMatchObject({ filing_status: 'paid', entry_number: expect.any(String) })
    expect((await vouchersOf(company))[0]).toMatchObject({
      description: '缴纳 2026-11 代扣个税',
      total_debit: '700.00',
    })
    // The 300.00 has moved to November, which brings October from -300.00 to 0.00.
    expect(await unpaid()).toEqual(['0.00', '0.00'])

    // This voucher of 1000.00 had come to cover 700.00 of October and 300.00 of November, so both
    // months are open again by those parts.
    expect(await reverse(company, payment?.id ?? '')).toBe(200)
    expect(await filingsOf(company)).toMatchObject([
      { unpaid_tax: '300.00', filing_status: 'pending' },
      { unpaid_tax: '700.00', filing_status: 'pending' },
    ])
    // Neither month is overpaid, so paying one doesn't change the amount of the other and the list
    // can be read once.
    for (const filing of await filingsOf(company)) expect((await pay(company, filing)).status).toBe(200)
    expect(await unpaid()).toEqual(['0.00', '0.00'])
  })

  it('needs no payment where another month has paid enough', async () => {
    const company = await house.owner()
    await draft(company, 'wage', '2026-10')
    await post(company, 'wage', '2026-10')
    const [wages] = await vouchersOf(company)
    await pay(company, (await filingsOf(company))[0] as IitFiling)
    await reverse(company, wages?.id ?? '')
    await draft(company, 'dividend', '2026-11')
    await post(company, 'dividend', '2026-11')
    const before = await vouchersOf(company)
    // October's overpaid 1000.00 covers November's 1000.00 exactly, leaving an amount of 0 and
    // nothing to book.
    const { body } = await pay(company, (await filingsOf(company))[0] as IitFiling)
    expect(body).toMatchObject({ filing_status: 'paid', unpaid_tax: '0.00' })
    expect(body.entry_number).toBeUndefined()
    expect(await vouchersOf(company)).toHaveLength(before.length)
  })

  it('is paid from where its tax stands, also once other taxes have accounts of their own', async () => {
    const company = await house.owner()
    await draft(company, 'wage', '2026-10')
    await post(company, 'wage', '2026-10')
    // Opened after the wages are posted and before the dividend, so the withheld tax of one month
    // ends up on two accounts.
    await openBelow(company, '2221.01', '应交增值税')
    await draft(company, 'dividend', '2026-10')
    await post(company, 'dividend', '2026-10')
    const [filing] = await filingsOf(company)
    expect(await pay(company, filing as IitFiling)).toMatchObject({ status: 200, body: { unpaid_tax: '0.00' } })
    const { rows } = await house.superuser.query(
      `select code, sum(debit)::int as paid, sum(credit)::int as held from account_day_sums sums
       join accounts on accounts.id = sums.account_id where sums.workspace_id = $1 and code like '2221%'
       group by code order by code`,
      [company.workspaceId],
    )
    // In cents: each account held 1000.00, and the one payment of 2000.00 clears both by what they
    // held.
    expect(rows).toEqual([
      { code: '2221.01', paid: 100_000, held: 100_000 },
      { code: '2221.02', paid: 100_000, held: 100_000 },
    ])
  })

  it('is checked for everybody who was paid, and goes into sheets of the official headings', async () => {
    const company = await house.owner()
    await draft(company, 'wage', '2026-11')
    await draft(company, 'wage', '2026-11', '韩梅', null)
    await draft(company, 'royalty', '2026-11', '李雷')
    // Same first 17 digits as `number` but another check digit, so its form is right and its value
    // is not.
    await draft(company, 'incidental', '2026-11', '赵云', '110105194912310021')
    for (const kind of ['wage', 'royalty', 'incidental'] as const) await post(company, kind, '2026-11')
    const [filing] = await filingsOf(company)
    const path = `/api/iit-filings/${filing?.id}`
    // 王芳 and 李雷 share a number but count as two people, since name and number together make a
    // person.
    expect((await house.request(`POST ${path}/validate`, company)).body).toMatchObject({
      has_errors: true,
      total_employees: 4,
      missing_fields: [
        { employee_name: '韩梅', missing: ['证件号码'] },
        { employee_name: '赵云', missing: ['有效的身份证号码'] },
      ],
      duplicate_id_cards: [{ id_card_no: number, employee_names: ['王芳', '李雷'] }],
    })

    const { workspaceId } = company
    // 3000.00 a month from March to November makes nine months, the 27,000 expected below.
    await house.superuser.query(
      `insert into tax_deductions (workspace_id, id, employee_id, source, deduction_type, monthly_amount, start_date)
       select workspace_id, gen_random_uuid(), id, 'settings', 'elderly_support', 300000, '2026-03-15' from employees
       where workspace_id = $1 and name = '王芳'`,
      [workspaceId],
    )
    const sheets = await readWorkbook(await house.download(`${path}/export-summary`, company))
    expect(sheets.map(({ sheet }) => sheet)).toEqual(['正常工资薪金收入', '稿酬所得', '其他所得', '扣缴义务人'])
    const [headings = [], ...rows] = sheets[0]?.data ?? []
    expect([headings.length, rows.length]).toEqual([30, 2])
    const row = rows.find((cells) => cells.includes('王芳')) ?? []
    // Cells are matched by heading, so the check doesn't depend on the order of columns.
    expect(Object.fromEntries(headings.map((heading, column) => [heading, row[column]]))).toMatchObject({
      '*证件号码': number,
      本期收入: 10_000,
      累计赡养老人: 27_000,
    })
  })
})

it('shows what was withheld to nobody but those who may see the payroll', async () => {
  const company = await house.owner()
  await draft(company, 'wage', '2026-11')
  await post(company, 'wage', '2026-11')
  const [filing] = await filingsOf(company)
  const path = `/api/iit-filings/${filing?.id}`
  const asked = [
    'GET /api/iit-filings',
    `POST ${path}/validate`,
    `GET ${path}/export-payroll`,
    `GET ${path}/export-summary`,
  ]
  const seeing = []
  for (const role of SystemRoles) {
    const member = await house.memberOf(company.workspaceId, role)
    const statuses = await Promise.all(asked.map(async (route) => (await house.request(route, member)).status))
    // The set collapses to one status if all four routes agree; a role that could read one but not
    // another would give two and fail.
    expect([[200], [403]], role).toContainEqual([...new Set(statuses)])
    if (statuses.includes(200)) seeing.push(role)
  }
  expect(seeing.sort()).toEqual(['admin', 'finance_specialist'])
})

it('leaves exactly what filings have to pay on the account for withheld tax, whatever is done in which order', async () => {
  const company = await house.owner()
  // Another tax below 2221 from the start gives the withheld tax an account of its own, which the
  // query below finds by name.
  await openBelow(company, '2221.01', '应交增值税')
  const periods = ['2026-09', '2026-10', '2026-11', '2026-12']
  for (const period of periods) for (const kind of kinds) await draft(company, kind, period)
  const chance = chanceFrom(7)

  // `refusedOnly` is declared further down; that works because these functions are first called
  // after it is set.
  const acts: (() => Promise<unknown>)[] = [
    () => post(company, chance.pick(kinds), chance.pick(periods)).catch(refusedOnly),
    async () => pay(company, chance.pick(await filingsOf(company))),
    async () => markFiled(company, chance.pick(await filingsOf(company))),
    async () => reverse(company, chance.pick(await vouchersOf(company)).id),
  ]
  // `post` works on the database directly, so its refusals are thrown, while requests answer with
  // a status.
  const refusedOnly = (error: unknown) => expect(error).toMatchObject({ status: 409 })
  // Gives every month a filing and a voucher first, so the picks below don't draw from an empty
  // list.
  for (const period of periods) await post(company, 'wage', period)

  for (let round = 0; round < 8; round++) {
    // Twenty acts run at once, so locks and outdated amounts are tested as well as the order.
    const done = await Promise.all(Array.from({ length: 20 }, () => chance.pick(acts)()))
    for (const answer of done) {
      // `reverse` answers with a number, requests with an object, and `post` with undefined, which
      // counts as 200.
      const status = typeof answer === 'number' ? answer : ((answer as { status?: number } | undefined)?.status ?? 200)
      expect([200, 409, 422]).toContain(status)
    }
    // Withheld tax is a liability: credits raise it and debits lower it.
    const { rows } = await house.superuser.query(
      `select coalesce(sum(credit - debit), 0)::text as held from account_day_sums sums
       join accounts on accounts.id = sums.account_id where sums.workspace_id = $1 and accounts.name = '个人所得税'`,
      [company.workspaceId],
    )
    // Overpaid months enter below zero, just as they lower the balance of the account.
    const left = sumOf((await filingsOf(company)).map(({ unpaid_tax }) => toCents(unpaid_tax)))
    expect(BigInt(rows[0].held), `after round ${round}`).toBe(left)
  }
})

describe('what other areas know of a filing', () => {
  const withFiling = async () => {
    const company = await house.owner()
    await draft(company, 'wage', '2026-11')
    await post(company, 'wage', '2026-11')
    return { company, only: async () => (await filingsOf(company))[0] as IitFiling }
  }

  it('is a payment that was booked from the bank’s line, which is not booked again', async () => {
    const { company, only } = await withFiling()
    // Dated within November itself; it has the right amount, but the later booking is the one
    // taken as the payment.
    await book(company, '2221', '1002', '1000.00', '2026-11-30')
    const paid = await book(company, '2221', '1002', '1000.00', '2026-12-15')
    const before = await vouchersOf(company)
    const { body } = await pay(company, await only())
    // The day is that of the voucher booked in December, not the default date of the request.
    expect(body).toMatchObject({ filing_status: 'paid', paid_at: '2026-12-15', unpaid_tax: '0.00' })
    expect(body.booked_before).toBeTruthy()
    expect(await vouchersOf(company)).toHaveLength(before.length)

    expect((await house.request(`POST /api/journal-entries/${paid}/unpost`, company)).status).toBe(200)
    expect(await only()).toMatchObject({ filing_status: 'pending', unpaid_tax: '1000.00' })
    // The November voucher is still not taken, so this time a new one is booked.
    expect((await pay(company, await only())).body.booked_before).toBeUndefined()
    expect(await vouchersOf(company)).toHaveLength(before.length + 1)
  })

  it('is the same in the calendar of filings, wherever it was ticked off', async () => {
    const { company, only } = await withFiling()
    await house.request('POST /api/tax-calendar/configs/initialize-defaults', company, {})
    const task = async () => {
      const { body } = await house.request('GET /api/tax-calendar/tasks?from=2026-12-01&to=2026-12-31', company)
      return body.tasks.find(({ rule_id }: { rule_id: string }) => rule_id === 'iit_withholding')
    }
    const tick = async (status: string) =>
      house.request(`PATCH /api/tax-calendar/tasks/${(await task()).id}`, company, { status })
    await markFiled(company, await only())
    expect((await task()).status).toBe('done')
    // The tick has to reach the filing both ways: undone it clears the date, done it sets today's.
    await tick('pending')
    expect(await only()).toMatchObject({ filing_status: 'pending', filed_at: null })
    await tick('done')
    expect(await only()).toMatchObject({ filing_status: 'filed', filed_at: '2026-12-23' })
  })
})
