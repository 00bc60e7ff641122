/*
 * Posts wages for newly made companies and checks, over HTTP and in the tables, what becomes of
 * vouchers, drafts and filings. draftsOf plants payroll drafts with plain SQL, payWages hands
 * their ids and the voucher lines to postIncome within one transaction, and statesOf reads back
 * where records and filings stand. The tests share one house and its clock, but each starts with
 * an owner of its own, so that the first voucher listed is the one it has just booked.
 */
import { randomUUID } from 'node:crypto'
import { expect, it } from 'vitest'
import type { JournalEntryLine } from '#domain/bookkeeping/api.ts'
import { bookkeeperOf, type Company } from '../../testing/books.ts'
import { openHouse } from '../../testing/house.ts'
import { postIncome, staffPayLines } from './index.ts'

const house = await openHouse()
const { openBelow } = bookkeeperOf(house)

/**
 * The first and the last differ by a space alone and count as one department: three people, but
 * two lines of cost.
 */
const departments = ['研发部', '市场部', '研发 部']

/** Drafts of three people: 20,000 each, of which 3,000 are deducted and 360 withheld. */
async function draftsOf({ workspaceId }: Company, period: string): Promise<string[]> {
  // Amounts are in cents and have to agree: 2,000,000 less 300,000 and 36,000 leaves the 1,664,000
  // of net salary.
  const drafts = []
  for (const name of ['王芳', '李雷', '韩梅']) {
    const { rows } = await house.superuser.query(
      `with person as (insert into employees (workspace_id, id, name, hire_date)
         values ($1, gen_random_uuid(), $2, '2026-01-01') returning id)
       insert into payroll_records (workspace_id, id, employee_id, period, tax_month, gross_salary, social_insurance, income_tax, net_salary)
       select $1, gen_random_uuid(), id, $3, $3, 2000000, 300000, 36000, 1664000 from person returning id`,
      [workspaceId, `${name}${randomUUID()}`, period],
    )
    drafts.push(rows[0].id)
  }
  return drafts
}

/**
 * No day is given, so the voucher is dated by the period. postIncome checks that every record was
 * still a draft but doesn't compare records with lines, which is why staff may list fewer people
 * than there are drafts.
 */
const payWages = ({ workspaceId, id: userId }: Company, period: string, records: string[], staff = departments) =>
  house.database.transact({ workspaceId, userId }, (db) =>
    postIncome(
      db,
      { workspaceId, userId },
      {
        kind: 'wage',
        period,
        records,
        description: `${period} 工资`,
        lines: staffPayLines(
          staff.map((department) => ({
            gross: 2000000n,
            deducted: { staffInsurance: 300000n },
            tax: 36000n,
            department,
          })),
        ),
      },
      house.clock.now,
    ),
  )

/**
 * Distinct for records, so that a single word means that all of them share that status; not so for
 * filings, where a second filing would show as a second word.
 */
const statesOf = async ({ workspaceId }: Company) =>
  (
    await house.superuser.query(
      `select (select string_agg(distinct status, ',') from payroll_records where workspace_id = $1) as records,
        (select string_agg(status, ',' order by period) from iit_filings where workspace_id = $1) as filings`,
      [workspaceId],
    )
  ).rows[0]

it('books wages once, whoever tries at once, and makes them drafts again when that is reversed', async () => {
  const company = await house.owner()
  // With 2221 and 5602 divided, the voucher has to find the right account below each: wages are
  // expected on 5602.02 and withheld tax on 2221.02, which isn't opened here.
  await openBelow(company, '2221.01', '应交增值税')
  await openBelow(company, '5602.01', '办公费')
  await openBelow(company, '5602.02', '职工薪酬')
  const records = await draftsOf(company, '2026-11')
  // Settled rather than all, since 19 of them are meant to fail: takeDrafts counts only rows that
  // are still drafts and refuses when one is gone.
  const tries = await Promise.allSettled(Array.from({ length: 20 }, () => payWages(company, '2026-11', records)))
  const done = tries.filter((one) => one.status === 'fulfilled')
  expect(done).toHaveLength(1)

  const { body: vouchers } = await house.request('GET /api/journal-entries', company)
  const [{ id }] = vouchers.entries
  const { body: voucher } = await house.request(`GET /api/journal-entries/${id}`, company)
  expect(voucher).toMatchObject({
    status: 'posted',
    entry_date: '2026-11-30',
    entry_number: done[0]?.value.entryNumber,
  })
  // Equal account, side and department make one line: 40,000 for the two spellings, 20,000 for the
  // other. Wages owed stay on two lines, as credit and debit are never netted. Three times 360 is
  // 1,080, three times 3,000 is 9,000, and the bank pays 60,000 − 1,080 − 9,000 = 49,920. The
  // housing fund and other deductions are zero and leave no line.
  expect(
    voucher.lines.map(({ account, debit_amount, credit_amount }: JournalEntryLine) => [
      account.code,
      debit_amount,
      credit_amount,
    ]),
  ).toEqual([
    ['5602.02', '40000.00', '0.00'],
    ['5602.02', '20000.00', '0.00'],
    ['2211', '0.00', '60000.00'],
    ['2211', '60000.00', '0.00'],
    ['2221.02', '0.00', '1080.00'],
    ['2241', '0.00', '9000.00'],
    ['1002', '0.00', '49920.00'],
  ])
  expect(await statesOf(company)).toEqual({ records: 'posted', filings: 'pending' })

  const act = (entry: string, step: string) => house.request(`POST /api/journal-entries/${entry}/${step}`, company)
  const { body: reversal } = await act(id, 'reverse')
  // The reversal is written but not yet posted, and until then the records stay as they are.
  expect(await statesOf(company)).toMatchObject({ records: 'posted' })
  const lines = reversal.lines.map((line: JournalEntryLine) => ({
    account_id: line.account_id,
    debit: line.debit_amount,
    credit: line.credit_amount,
  }))
  // These are the reversal's own lines, so the refusal can't come from accounts or amounts that
  // stopped mirroring the first voucher.
  const change = { date: '2026-12-01', description: '冲销', lines }
  expect((await house.request(`PUT /api/journal-entries/${reversal.id}`, company, change)).status).toBe(409)
  for (const step of ['submit-review', 'approve', 'post']) expect((await act(reversal.id, step)).status).toBe(200)
  expect(await statesOf(company)).toMatchObject({ records: 'draft' })
  // Once posted, the reversal can be neither withdrawn nor reversed in turn; the wages come back
  // only by being booked anew.
  expect((await act(reversal.id, 'unpost')).status).toBe(409)
  expect((await act(reversal.id, 'reverse')).status).toBe(409)
  // The same ids work again because takeBack has made them drafts without a posting. The month's
  // filing is updated and not added to, hence still a single one.
  await payWages(company, '2026-11', records)
  expect(await statesOf(company)).toEqual({ records: 'posted', filings: 'pending' })
})

it('pays from the basic account, and today where the month is closed', async () => {
  const company = await house.owner()
  const bank = { account_name: '基本户', bank_name: '工商银行', account_number: '6222 0011', currency: 'CNY' }
  // Opened ahead of the basic account's, so that merely taking the first account below 1002 would
  // fail the test.
  await openBelow(company, '1002.01', '一般户')
  const ledger_account_id = await openBelow(company, '1002.02', '基本户')
  const opened = { ...bank, account_type: 'basic', ledger_account_id }
  expect((await house.request('POST /api/bank-accounts', company, opened)).status).toBe(200)
  // Wages of September would be dated on its last day; with that closed, bookingDay falls back to
  // today, 2026-12-23 by the house's clock.
  await house.superuser.query(
    `update accounting_periods set status = 'closed' where workspace_id = $1 and end_date = '2026-09-30'`,
    [company.workspaceId],
  )
  await payWages(company, '2026-09', await draftsOf(company, '2026-09'))
  const { body } = await house.request('GET /api/journal-entries', company)
  const { body: voucher } = await house.request(`GET /api/journal-entries/${body.entries[0].id}`, company)
  expect(voucher.entry_date).toBe('2026-12-23')
  // The bank comes last in staffPaymentLines, and voucherLines keeps that order.
  expect(voucher.lines.at(-1).account.code).toBe('1002.02')
})

it('books what sales people are paid as selling expenses, and nobody’s pay where it doesn’t belong', async () => {
  const company = await house.owner()
  await openBelow(company, '5602.01', '社会保险费')
  // Each call makes new drafts, so the second try doesn't depend on those that the refused one had
  // already taken.
  const pay = async () => payWages(company, '2026-11', await draftsOf(company, '2026-11'), ['销售部', '行政部'])
  await expect(pay()).rejects.toThrow('“职工薪酬”记入“5602 管理费用”下的哪个明细科目？')
  // The name needn't be the one in the question: this one is accepted for wages as well, while
  // social insurance wasn't.
  await openBelow(company, '5602.02', '员工薪资')
  await pay()
  const { body } = await house.request('GET /api/journal-entries', company)
  const { body: voucher } = await house.request(`GET /api/journal-entries/${body.entries[0].id}`, company)
  expect(voucher.lines.slice(0, 2).map((line: JournalEntryLine) => line.account.code)).toEqual(['5601', '5602.02'])
})
