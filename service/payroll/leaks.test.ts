/*
 * Plants five distinctive amounts in the data of one employee, then asks the service's lists and
 * reading tools as a member of each role and searches the answers for them. Routes and tools are
 * taken from the service's own registries, so a new list or reading tool is covered without a
 * change here. What a role finds must equal its line in `openTo`.
 */
import { expect, it } from 'vitest'
import type { SystemRole } from '#domain/permissions.ts'
import { newId } from '../core/ids.ts'
import { routes, toolbox } from '../routes.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const owner = await house.owner()

/** Amounts that stand nowhere else. */
const pay = { wage: '8765.43', deduction: '1234.56', bonus: '45678.91', contract: '9876.54', ledger: '7654.32' }
type Pay = keyof typeof pay
/**
 * The tables hold whole cents, so 8765.43 is inserted as 876543, while the answers are searched
 * for the decimal form.
 */
const cents = (amount: string) => amount.replace('.', '')

const person = { name: '张三', hire_date: '2020-01-01', monthly_special_deduction: pay.deduction }
const { id } = (await house.request('POST /api/employees', owner, person)).body
// The same amount stands in two fields of the employee, and finding either counts as `deduction`.
await house.request(`PATCH /api/employees/${id}`, owner, { opening_cumulative_taxable: pay.deduction })
/**
 * Writes straight to the tables, so rows can begin as posted or active without the steps that lead
 * there. Columns and values must match in order; $1 is the new id.
 */
const insert = (table: string, columns: string, values: string) =>
  house.superuser.query(
    `insert into ${table} (workspace_id, id, ${columns}) values ('${owner.workspaceId}', $1, ${values})`,
    [newId()],
  )
await insert(
  'payroll_records',
  'employee_id, period, tax_month, gross_salary, status',
  `'${id}', '2026-12', '2026-12', ${cents(pay.wage)}, 'posted'`,
)
await insert(
  'withheld_income',
  'kind, employee_id, period, day, gross_amount, status',
  `'annual_bonus', '${id}', '2026-12', '2026-12-01', ${cents(pay.bonus)}, 'posted'`,
)
await insert(
  'labor_contracts',
  'employee_name, contract_type, monthly_salary, start_date',
  `'张三', 'fixed_term', ${cents(pay.contract)}, '2026-01-01'`,
)
await insert(
  'contracts',
  `draft_id, title, contract_type, party_a, party_b, amount, currency, expiry_date, auto_renewal, renewal_notice_days,
    alert_days, status, extraction`,
  `gen_random_uuid(), '张三的劳动合同', 'labor', '测试公司', '张三', ${cents(pay.ledger)}, 'CNY', '2026-12-31', false, 30,
    '{30}', 'active', '{}'`,
)

/**
 * Paths with a parameter need an id of their own and are left out.
 */
const lists = routes
  .map(({ endpoint }) => endpoint)
  .filter(({ method, path }) => method === 'GET' && !path.includes(':'))
/**
 * Lists are asked bare and once more with all of these, so that one that wants a month, a year or
 * a person gets it.
 */
const everything = new URLSearchParams({
  employee_id: id,
  period: '2026-12',
  year: '2026',
  tax_year: '2026',
  q: '张三',
  search: '张三',
})

const questions: [route: string, body?: object][] = [
  ...lists.flatMap(({ path }) => [[`GET ${path}`], [`GET ${path}?${everything}`]] as [string][]),
  ...[...toolbox.tools.values()]
    .filter(({ risk }) => risk === 'read')
    .map(({ name }) => [`POST /api/agent/tools/${name}/invoke`, { arguments: {} }] as [string, object]),
]

/**
 * The record type demands a line for each system role, so adding a role fails the type check until
 * it is decided what it may see.
 */
const openTo: Readonly<Record<SystemRole, Pay[]>> = {
  admin: ['wage', 'deduction', 'bonus', 'contract', 'ledger'],
  finance_specialist: ['wage', 'deduction', 'bonus', 'contract', 'ledger'],
  member: ['contract', 'ledger'],
  legal_specialist: ['contract', 'ledger'],
  tax_specialist: [],
  viewer: [],
  employee: [],
}

it.each(Object.entries(openTo))(
  'a member of role %s learns from no list and no tool of the service more than %j',
  async (role, open) => {
    const caller = await house.memberOf(owner.workspaceId, role as SystemRole)
    const answers = await Promise.all(
      questions.map(async ([route, body]) => [route, await house.request(route, caller, body)] as const),
    )
    // Searches the whole answer as text, so an amount is found however deeply it is nested. An
    // answer without a body stringifies to undefined, hence the `?.`.
    const seen = (Object.entries(pay) as [Pay, string][]).flatMap(([kind, amount]) =>
      answers.flatMap(([route, { body }]) => (JSON.stringify(body)?.includes(amount) ? [{ kind, route }] : [])),
    )
    // Fails both when a role sees too much and when it no longer sees what is open to it. The
    // message names the routes that showed an amount.
    expect([...new Set(seen.map(({ kind }) => kind))].sort(), JSON.stringify(seen)).toEqual([...open].sort())
  },
)
