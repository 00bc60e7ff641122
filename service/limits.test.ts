/*
 * Tests what the service does at its limits: rows in an answer, accounts in a chart, depth of
 * nesting, grouped notifications, waiting requests, and calls per person. Each test opens a house
 * of its own. Where many rows are needed, they are inserted straight into the database as
 * superuser, and the limit is then tried through the API as an ordinary member would meet it.
 */
import { expect, it } from 'vitest'
import type { z } from 'zod'
import { type Account, mostAccounts } from '#domain/bookkeeping/api.ts'
import type { Endpoint } from '#domain/endpoint.ts'
import { routes } from './routes.ts'
import { openHouse } from './testing/house.ts'
import { says, scriptedModel } from './testing/scripted-model.ts'

const sizes = ['limit', 'page_size']
const reads = routes.map(({ endpoint }) => endpoint).filter(({ method }) => method === 'GET')
/**
 * Gives the name and schema of the size parameter, or undefined where an endpoint has none, so it
 * serves as the filter below and as the lookup in the test.
 */
const sizeOf = ({ query }: Endpoint) => {
  const shape = (query as z.ZodObject | undefined)?.shape ?? {}
  return Object.entries(shape).find(([name]) => sizes.includes(name))
}

it.each(reads.filter(sizeOf))('nobody can ask $path for more rows than it answers', (endpoint) => {
  const [, size] = sizeOf(endpoint) ?? []
  // Query values arrive as text, hence the string. That 1 passes shows that the schema doesn't
  // simply refuse everything.
  const parse = (rows: number) => (size as z.ZodType).safeParse(String(rows)).success
  expect([parse(endpoint.mostRows + 1), parse(1)]).toEqual([false, true])
})

it('refuses a list beyond its limit instead of leaving rows out', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  // Each n gives a date of its own, counted from 1900-01-01, so a second call can go on where the
  // first ended.
  const add = (first: number, last: number) =>
    house.superuser.query(
      `insert into exchange_rates (workspace_id, id, rate_date, base_currency, quote_currency, rate, source, source_reference)
       select $1, gen_random_uuid(), date '1900-01-01' + n, 'CNY', 'USD', 0.14, 'manual', '' from generate_series($2::int, $3::int) n`,
      [owner.workspaceId, first, last],
    )
  await add(1, 20_000)
  expect((await house.request('GET /api/exchange-rates', owner)).body.rates).toHaveLength(20_000)
  // One row more than 20,000 turns the whole answer into an error, so a caller can't mistake a
  // shortened list for a complete one.
  await add(20_001, 20_001)
  expect((await house.request('GET /api/exchange-rates', owner)).body.code).toBe('TOO_MANY_ROWS')
})

it('keeps the largest chart usable, with opening balances on all of it, and takes no further account', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  const chart = async (): Promise<Account[]> => (await house.request('GET /api/accounts', owner)).body
  // Adds as many children of 1122 as the chart still has room for, which leaves it exactly full.
  await house.superuser.query(
    `insert into accounts (workspace_id, id, code, name, account_type, balance_direction, parent_id)
     select workspace_id, gen_random_uuid(), '1122.' || n, '客户' || n, 'asset', 'debit', id
     from accounts, generate_series(1, $2::int) n where workspace_id = $1 and code = '1122'`,
    [owner.workspaceId, mostAccounts - (await chart()).length],
  )
  const accounts = await chart()
  expect(accounts).toHaveLength(mostAccounts)
  // A copy of an existing account without its id. The inserted codes have no leading zero, so
  // "1122.01" is still free and the refusal comes from the number of accounts.
  const { id: _, ...customer } = { ...accounts.find(({ code }) => code === '1122.1'), code: '1122.01' }
  expect((await house.request('POST /api/accounts', owner, customer)).body.code).toBe('TOO_MANY_ACCOUNTS')

  const customers = accounts.filter(({ code }) => code.startsWith('1122.'))
  const capital = accounts.find(({ code }) => code === '3001')
  const [period] = (await house.request('GET /api/accounting-periods', owner)).body
  // Each customer opens with a debit of 1 and the capital with a credit of their number, so both
  // sides are equal.
  const balances = [
    ...customers.map(({ id }) => ({ account_id: id, opening_debit: '1', opening_credit: '' })),
    { account_id: capital?.id, opening_debit: '', opening_credit: String(customers.length) },
  ]
  await house.request('POST /api/opening-balances/batch', owner, { period_id: period.id, balances })
  const [opening] = (await house.request('GET /api/journal-entries', owner)).body.entries
  const { body } = await house.request(`GET /api/journal-entries/${opening.id}`, owner)
  expect(body.lines).toHaveLength(balances.length)
})

it('refuses what is nested without end, which could be neither copied nor kept', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  // A depth of 2 gives {"settings":{"a":[[]]}}.
  const nested = (depth: number) => `{"settings":{"a":${'['.repeat(depth)}${']'.repeat(depth)}}}`
  // At 50 levels the answer still names the setting; at 20,000 it is the general message.
  const told = [50, 20_000].map(
    async (depth) =>
      (await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, nested(depth))).body.message,
  )
  expect(await Promise.all(told)).toEqual([expect.stringContaining('设置项“a”'), '请检查填写内容'])
})

it('groups the newest notifications only, however many somebody has', async () => {
  const house = await openHouse()
  const owner = await house.owner()
  await house.superuser.query(
    `insert into notifications (id, user_id, type, title, created_at)
     select gen_random_uuid(), $1, 'journal_entry_created', n::text, now() from generate_series(1, 5000) n`,
    [owner.id],
  )
  const [group] = (await house.request('GET /api/notifications?grouped=true', owner)).body.notifications
  // Of 5,000 notifications of one type, the group counts the 1,000 it was made from.
  expect(group).toMatchObject({ group_count: 1000, details: { length: 1000 } })
})

it('serves others while all that one person has asked for waits', async () => {
  const house = await openHouse()
  const [busy, other] = [await house.owner(), await house.owner()]
  const colleague = await house.memberOf(busy.workspaceId, 'finance_specialist')
  // This lock holds up even plain reads. The transaction stays open until the commit below, so the
  // requests for rates can't finish before it.
  await house.superuser.query('begin; lock table exchange_rates in access exclusive mode')
  const asked = Array.from({ length: 60 }, () => house.request('GET /api/exchange-rates', busy))
  // Without waiting for this, the others might be served before anything was blocked, and the test
  // would prove nothing.
  await expect.poll(house.countWaiting).toBeGreaterThan(0)
  // The colleague works in the same workspace as the busy owner, so being held back must go by
  // person and not by company.
  for (const caller of [other, colleague]) expect((await house.request('GET /api/accounts', caller)).status).toBe(200)
  expect(await house.countWaiting()).toBeLessThanOrEqual(5)
  await house.superuser.query('commit')
  // Requests beyond the few at the lock are put off, not refused: all 60 succeed in the end.
  expect(new Set((await Promise.all(asked)).map(({ status }) => status))).toEqual(new Set([200]))
})

it('founds no more companies and asks a model no more often than a person may, however many ask at once', async () => {
  const model = await scriptedModel(() => says('{}'))
  const house = await openHouse({ ...model.settings, COMPANIES_PER_HOUR: '3', AI_CALLS_PER_HOUR: '4' })
  const tenTimes = async (ask: () => ReturnType<typeof house.request>) => {
    const answers = await Promise.all(Array.from({ length: 10 }, ask))
    // Sorting compares as text, so 200 comes before the codes in capital letters, whichever
    // request was answered first.
    return answers.map(({ status, body }) => body.code ?? status).sort()
  }
  const founder = await house.person()
  const wanted = { name: '测试公司', entity_type: 'enterprise', jurisdiction_profile: { jurisdiction: 'CN' } }
  // The ten requests start together, so a limit that was checked first and counted later would let
  // more than three through.
  const founded = await tenTimes(() => house.request('POST /api/workspaces', founder, wanted))
  expect(founded).toEqual([200, 200, 200, ...Array(7).fill('TOO_MANY_COMPANIES')])

  const owner = await house.owner()
  const parsed = await tenTimes(() => house.request('POST /api/bank-accounts/ai-parse', owner, { text: '账号：1202' }))
  expect(parsed).toEqual([200, 200, 200, 200, ...Array(6).fill('AI_LIMIT_REACHED')])
  // The six refused requests never reached the model.
  expect(model.asked).toHaveLength(4)

  const few = await openHouse({ ...model.settings, NEWCOMERS_AI_CALLS_PER_DAY: '12' })
  const answers: string[] = []
  // Each round asks as a new owner and waits for the answer. The fourth is refused although that
  // person has asked just once, so this limit is shared among newcomers.
  for (let account = 0; account < 4; account++) {
    const { body } = await few.request('POST /api/bank-accounts/ai-parse', await few.owner(), { text: '账号：1202' })
    answers.push(body.code ?? 'answered')
  }
  expect(answers).toEqual(['answered', 'answered', 'answered', 'AI_LIMIT_REACHED'])
})
