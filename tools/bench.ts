/*
 * Builds the service, fills a temporary database with companies of 1,000 and 100,000 vouchers,
 * measures the service and prints the results beside their aims. Each measuring function pushes
 * its findings onto the shared `rows`. Filling comes first, then the tests that start and stop
 * processes, then everything that asks the one service left running. `companiesOf` prepares the
 * companies for these, ordered from small to large. A missed aim is merely `false` in the table,
 * while an error that a step lets through ends the run after the cleanup and before the table.
 */
import { randomBytes } from 'node:crypto'
import { availableParallelism } from 'node:os'
import { join } from 'node:path'
import pg from 'pg'
import type { Account } from '#domain/bookkeeping/api.ts'
import { accountingDay } from '#domain/dates.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { readSettings } from '#service/core/settings.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import { scriptSizes } from './bench/client-size.ts'
import { measureConsole } from './bench/console.ts'
import { type Company, comparisons } from './bench/endpoints.ts'
import { compareBalances, type OtherProgram, withOtherProgram } from './bench/other-program.ts'
import { compareStatements } from './bench/other-statements.ts'
import { measureProcesses, replacementTime } from './bench/processes.ts'
import { ask, type MeasuredService, startService } from './bench/service.ts'
import { measureBesideStranger, prepareStranger } from './bench/strangers.ts'
import { tabSwitchTime } from './bench/tab-switch.ts'
import { median, mediansOf } from './bench/timing.ts'
import { buildService } from './build.mjs'
import { openProductDatabase } from './product-database.ts'
import { runningPostgres } from './running-postgres.ts'
import { ensurePerson, fillWorkspace } from './sample/fill.ts'
import { findBrowser, run } from './setup.mjs'

interface Row {
  measure: string
  result: string
  aim?: string
  met?: boolean
}

/**
 * From small to large, since growth is the last company's time over the first one's. `companiesOf`
 * sorts by the length of the name, so two sizes need different numbers of digits to keep this
 * order.
 */
const sizes = [1000, 100_000]
/** Small companies in the same database: beside them it expects of any company that it is small. */
const neighbours = 60
const person = { email: 'bench@example.com', password: randomBytes(12).toString('base64url') }
const stranger = { email: 'stranger@example.com', password: randomBytes(12).toString('base64url') }
const milliseconds = (time: number) => `${time.toFixed(time < 10 ? 2 : 0)} ms`
const times = (ratio: number) => `${ratio.toFixed(1)} x`

console.log('Building ...')
await buildService()
const isClientBuilt = builds()
/**
 * The database lives below this folder, so `remove` has to wait in the outer `finally` until the
 * service has stopped.
 */
const { path: folder, remove } = temporaryFolder('bench')
const rows: Row[] = []
try {
  console.log(`Filling companies with ${sizes.join(' and ')} vouchers, and ${neighbours} small ones ...`)
  const userId = await fillDatabase()
  // Runs before the lasting service starts, which would compete for the same processors.
  await measureSharing()
  const service = await startTimes()
  const sql = await superuser()
  try {
    // After a bulk fill the planner's statistics and the visibility map lag behind; refreshed,
    // they give plans that fit the real sizes.
    await sql.query('vacuum analyze')
    const companies = await companiesOf(service, sql, userId)
    await compareEndpoints(sql, companies)
    await measureFinanceChecks(companies)
    await measureUnderLoad(companies)
    await compareBooks(sql, companies)
    if (isClientBuilt) await measureClient(service, companies)
    await measureStranger(service, sql, companies)
    await measurePlatform(service, sql, userId)
  } finally {
    await sql.end()
    await service.stop()
  }
} finally {
  remove()
}
// `measure` is the key, so a later row would replace an earlier one of the same name. `??` keeps
// `false` visible and blanks just what was not judged.
console.table(
  Object.fromEntries(rows.map(({ measure, result, aim = '', met }) => [measure, { result, aim, met: met ?? '' }])),
)

/** A client that doesn't build is no reason not to measure the service. */
function builds(): boolean {
  try {
    run('npx', ['vite', 'build', '--logLevel', 'error'])
    return true
  } catch {
    return false
  }
}

/**
 * Returns the id of the person the measured companies are filled for, which the bare inserts and
 * the later promotion need. The database is closed before processes start on the same folder.
 */
async function fillDatabase(): Promise<string> {
  const database = await openProductDatabase(readSettings({ DATA_DIR: folder }))
  const { id } = await ensurePerson(database, person)
  for (let number = 1; number <= neighbours; number++) {
    await fillWorkspace(database, id, { name: `neighbour ${number}`, vouchers: 300 }, new Date())
  }
  const other = await ensurePerson(database, stranger)
  await fillWorkspace(database, other.id, { name: 'neighbour of all', vouchers: 300 }, new Date())
  // The number itself is the name: `companiesOf` turns `1000` back into the count of vouchers.
  for (const vouchers of sizes) await fillWorkspace(database, id, { name: `${vouchers}`, vouchers }, new Date())
  await database.close()
  return id
}

/** What more processes bring and cost, as far as this machine has processors for them. */
async function measureSharing(): Promise<void> {
  // A count above one needs twice as many processors: 4 of them give the counts 1 and 2, 8 add the
  // count 4, and 2 leave just 1.
  const counts = [1, 2, 4].filter((count) => count === 1 || count <= availableParallelism() / 2)
  const shared = await measureProcesses(folder, counts)
  for (const { processes, perSecond, each, watching } of shared) {
    // The first entry is the base, so the single process has to come first. If it reads 500 pages
    // a second and two read 900, the ratio is 1.8 and the aim is met.
    const ratio = perSecond / (shared[0]?.perSecond ?? 0)
    rows.push({
      measure: `pages of vouchers read by many, ${processes} process${processes > 1 ? 'es' : ''}`,
      result: `${perSecond.toFixed(0)} a second = ${times(ratio)}, ${each.toFixed(0)} MB each and ${watching.toFixed(0)}`,
      ...(processes === 2 && { aim: 'at least 1.7 x', met: ratio >= 1.7 }),
    })
  }
  const time = await replacementTime(folder)
  rows.push({
    measure: 'the only process ends: answered again',
    result: milliseconds(time),
    aim: 'within a second',
    met: time < 1000,
  })
}

/**
 * Starts the service three times for a median and stops it after the first two. The third stays up
 * for the later measurements, and the caller has to stop it.
 */
async function startTimes(): Promise<MeasuredService> {
  const starts: number[] = []
  for (;;) {
    const service = await startService(folder)
    starts.push(service.startedIn)
    if (starts.length === 3) {
      rows.push({ measure: 'process start to first answer', result: milliseconds(median(starts)) })
      return service
    }
    await service.stop()
  }
}

/** Past all policies: the barest that the database can do. */
async function superuser(): Promise<pg.Client> {
  const sql = new pg.Client({ ...(await runningPostgres(join(folder, 'postgres'))), database: 'zelmora' })
  await sql.connect()
  return sql
}

/**
 * Signs in once and shares the token; the header `x-workspace-id` tells which company a request
 * means. Accounts and periods are fetched ahead, so loading them counts in no measurement.
 */
async function companiesOf({ url }: MeasuredService, sql: pg.Client, userId: string): Promise<Company[]> {
  const { accessToken } = JSON.parse(await ask(url, 'POST /api/auth/login', {}, person)) as { accessToken: string }
  // `1000` with 4 characters comes before `100000` with 6. The query sees everybody's companies,
  // so any that is not a size needs a name with the excluded prefix.
  const { rows: found } = await sql.query<{ id: string; name: string }>(
    `select id, name from workspaces where name not like 'neighbour %' order by length(name)`,
  )
  return Promise.all(
    found.map(async ({ id: workspaceId, name }) => {
      const headers = { authorization: `Bearer ${accessToken}`, 'x-workspace-id': workspaceId }
      const asked: Company['ask'] = (route, body) => ask(url, route, headers, body)
      const chart = JSON.parse(await asked('GET /api/accounts')) as Account[]
      const accounts = chart.filter(({ is_leaf }) => is_leaf)
      const periods = JSON.parse(await asked('GET /api/accounting-periods')) as AccountingPeriod[]
      // Fixed once, so that a request and its SQL ask for the same days even if the run passes
      // midnight.
      const today = accountingDay(new Date())
      return { workspaceId, vouchers: Number(name), userId, accounts, periods, today, ask: asked }
    }),
  )
}

/**
 * Times each request and its bare SQL for all companies in one call of `mediansOf`, under keys
 * such as `1000` and `1000 bare`. The SQL's median then sets the limit for the same company's
 * answer.
 */
async function compareEndpoints(sql: pg.Client, companies: Company[]): Promise<void> {
  for (const { name, request, bare, aim, allowed, mayGrow = true } of comparisons) {
    // All of them take turns, or a busy minute of the machine would look like growth.
    const works = companies.flatMap((company): [string, () => Promise<unknown>][] => [
      [`${company.vouchers}`, () => request(company)],
      [`${company.vouchers} bare`, () => bare(sql, company)],
    ])
    const time = await mediansOf(Object.fromEntries(works))
    const answers = companies.map(({ vouchers }) => {
      // Where `allowed` is twice the SQL plus 2 ms, SQL of 3 ms permits 8 ms: an answer of 7 ms
      // passes and is shown as 2.3 x SQL.
      const [answer = 0, statement = 0] = [time[`${vouchers}`], time[`${vouchers} bare`]]
      rows.push({
        measure: `${name}, ${vouchers} vouchers`,
        result: `${milliseconds(answer)} = ${times(answer / statement)} SQL (${milliseconds(statement)})`,
        aim: `at most ${aim}`,
        met: answer <= allowed(statement),
      })
      return answer
    })
    if (mayGrow) continue
    // From 5 ms in the small company to 6 ms in the large one is 1.2 and passes; 7 ms would be
    // 1.4.
    const growth = (answers.at(-1) ?? 0) / (answers[0] ?? 0)
    rows.push({ measure: `${name}, growth`, result: times(growth), aim: 'at most 1.3 x', met: growth <= 1.3 })
  }
}

/** Two pages ask for them every minute. */
async function measureFinanceChecks(companies: Company[]): Promise<void> {
  const large = companies.at(-1)
  if (!large) return
  const { time } = await mediansOf({ time: () => large.ask('GET /api/finance-data-quality') })
  const measure = `finance checks, ${large.vouchers} vouchers`
  rows.push({ measure, result: milliseconds(time), aim: 'under 300 ms', met: time < 300 })
}

/** How long somebody else's small request takes while the large company's balances are being computed. */
async function measureUnderLoad(companies: Company[]): Promise<void> {
  // Takes the first two companies, not the first and the last, which is the same while there are
  // two sizes.
  const [small, large] = companies
  if (!small || !large) return
  const request = () => small.ask('GET /api/workspace-members/me')
  const idle = (await mediansOf({ request })).request
  let isOver = false
  // Each of the four loops sends its next request once the last is answered, and looks at `isOver`
  // in between.
  const load = Array.from({ length: 4 }, async () => {
    while (!isOver) await large.ask('GET /api/reports/account-balances')
  })
  const busy = (await mediansOf({ request })).request
  // The loops still finish their current request; waiting for them keeps the load out of later
  // measurements.
  isOver = true
  await Promise.all(load)
  rows.push({
    measure: 'small request while four people compute balances',
    result: `${milliseconds(busy)} = ${times(busy / idle)} idle (${milliseconds(idle)})`,
    aim: 'under 5 x idle',
    met: busy < 5 * idle,
  })
}

/** One new account does its worst, act by act. */
async function measureStranger({ url }: MeasuredService, sql: pg.Client, companies: Company[]): Promise<void> {
  const [small, large] = [companies[0], companies.at(-1)]
  if (!small || !large) return
  await prepareStranger(sql, stranger.email, large)
  for (const { act, time } of await measureBesideStranger({ url, sql, stranger, small, large })) {
    const measure = `small company's voucher while a stranger ${act}`
    rows.push({ measure, result: milliseconds(time), aim: 'at most 50 ms', met: time <= 50 })
  }
}

/** Whether another program and the official forms find the same figures in the same vouchers. */
async function compareBooks(sql: pg.Client, companies: Company[]): Promise<void> {
  const large = companies.at(-1)
  if (!large) return
  // The callback pushes its own rows; without hledger a single row takes their place.
  const isInstalled = await withOtherProgram(sql, large.workspaceId, async (other) => {
    await compareTrialBalance(other, large)
    const { differing, compared } = await compareStatements(other, sql, large)
    // At most five differences are spelled out: seven would read `7:` and then the first five.
    rows.push({
      measure: `statements beside the official forms, ${large.vouchers} vouchers`,
      result:
        differing.length === 0 ? `${compared} figures agree` : `${differing.length}: ${differing.slice(0, 5).join()}`,
      aim: 'the same to the cent',
      met: differing.length === 0,
    })
  })
  if (!isInstalled) rows.push({ measure: 'figures beside hledger', result: 'hledger is not installed' })
}

async function compareTrialBalance(other: OtherProgram, large: Company): Promise<void> {
  const { differing, accounts, ours, theirs } = await compareBalances(other, () =>
    large.ask('GET /api/reports/account-balances'),
  )
  const agreement = differing.length === 0 ? `${accounts} accounts agree` : `${differing.join()} differ`
  // Both conditions have to hold: without differences, 40 ms against 500 ms passes and 60 ms does
  // not.
  rows.push({
    measure: `trial balance beside hledger, ${large.vouchers} vouchers`,
    result: `${agreement}, ${milliseconds(ours)} and ${milliseconds(theirs)}`,
    aim: 'the same to the cent in a tenth of the time',
    met: differing.length === 0 && ours <= theirs / 10,
  })
}

/** Last of all: from here on the database holds a whole platform. */
async function measurePlatform({ url }: MeasuredService, sql: pg.Client, userId: string): Promise<void> {
  console.log('Filling a platform with 25,000 companies ...')
  // The sign-in follows the promotion, so the token is issued to somebody who is already an
  // operator.
  await sql.query('update users set is_super_admin = true where id = $1', [userId])
  const { accessToken } = JSON.parse(await ask(url, 'POST /api/auth/login', {}, person)) as { accessToken: string }
  for (const { name, time, limit } of await measureConsole(sql, url, accessToken)) {
    const [result, aim] = [milliseconds(time), `under ${limit} ms`]
    rows.push({ measure: `console: ${name}`, result, aim, met: time < limit })
  }
}

async function measureClient({ url }: MeasuredService, companies: Company[]): Promise<void> {
  const browser = findBrowser()
  // `push` returns the new length, which `void` drops to fit the promised type.
  if (!browser) return void rows.push({ measure: 'the client', result: 'no Chromium found' })
  for (const { name, aim, kilobytes } of await scriptSizes(url, person, browser)) {
    // A page that did not open has no size, so its aim is shown but not judged.
    const met = aim && kilobytes ? kilobytes < aim : undefined
    const result = kilobytes ? `${kilobytes.toFixed(0)} KB` : 'the page did not open'
    rows.push({ measure: `script before ${name}`, result, ...(aim ? { aim: `under ${aim} KB`, met } : {}) })
  }
  const large = companies.at(-1)
  if (!large) return
  const time = await tabSwitchTime(url, person, large.workspaceId, browser)
  rows.push({
    measure: `slowest of ten open tabs, ${large.vouchers} vouchers`,
    result: milliseconds(time),
    aim: 'under 100 ms',
    met: time < 100,
  })
}
