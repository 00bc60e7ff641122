/*
 * Builds a complete service for a test: a database of its own copied from a template, a temporary
 * data folder, settings, a clock and the app with all its routes. Requests are handed to the app
 * directly, while fixtures that no route offers go through `database` or the `superuser`
 * connection. People are made in layers: `person` gives a user with a token, and `owner`,
 * `operator` and `memberOf` add a workspace or rights to one. Everything is torn down again when
 * the test or the suite that opened the house is over.
 */
import { randomUUID } from 'node:crypto'
import pg from 'pg'
import { afterAll, inject, onTestFinished, TestRunner } from 'vitest'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import type { NewJournalEntry } from '#domain/bookkeeping/api.ts'
import type { JurisdictionCode } from '#domain/jurisdictions/index.ts'
import type { SystemRole } from '#domain/permissions.ts'
import { openSession } from '../core/access/sessions.ts'
import { openDatabase } from '../core/database/database.ts'
import { createApp } from '../core/http/app.ts'
import { newId } from '../core/ids.ts'
import { readSettings } from '../core/settings.ts'
import { users } from '../core/tables.ts'
import { routes } from '../routes.ts'
import { foundWorkspace } from '../workspaces/found.ts'
import { temporaryFolder } from './temporary-folder.ts'

/**
 * `body` is parsed when the content type speaks of JSON and is plain text otherwise.
 */
export interface Answer {
  status: number
  // biome-ignore lint/suspicious/noExplicitAny: tests look into answers of every kind
  body: any
  headers: Headers
}

/**
 * Without `workspaceId` no workspace header is sent, as for somebody who has not chosen one.
 */
export interface Caller {
  id: string
  token: string
  workspaceId?: string
}

/** The whole service on a fresh database, asked over HTTP in process, with a clock that the test moves. */
export async function openHouse(environment: Record<string, string> = {}) {
  // Vitest's setup has to provide the server's connection details; the `template` database and the
  // `zelmora` role must already exist there.
  const server = inject('postgres')
  // A random name keeps houses that are open at the same time apart. The dashes are removed
  // because the name stands unquoted in the SQL.
  const name = `test_${randomUUID().replaceAll('-', '')}`
  // This connection stays on the `postgres` database, since PostgreSQL does not let a session drop
  // the database it is connected to.
  const admin = new pg.Client({ ...server, database: 'postgres' })
  await admin.connect()
  // Copying the files costs a quarter of writing each page through the log.
  await admin.query(`create database ${name} template template owner zelmora strategy file_copy`)
  // The service connects as the role that owns the database, not with the server's own user, which
  // `superuser` keeps.
  const database = await openDatabase({ ...server, user: 'zelmora', database: name, max: 20 })
  const folder = temporaryFolder('house')
  // `environment` comes last, so a test can replace any of these settings.
  const settings = readSettings({ DATA_DIR: folder.path, TOKEN_SECRET: 'test'.repeat(10), ...environment })
  // The service reads `clock.now` anew at each call, so assigning to this object moves its time.
  // The start is noon in China, which makes it 23 December both there and in UTC.
  const clock = { now: new Date('2026-12-23T04:00:00Z') }
  const later = (milliseconds: number) => {
    // A new Date is assigned instead of changing the old one, so moments handed out earlier keep
    // their value. A negative number goes back in time.
    clock.now = new Date(clock.now.getTime() + milliseconds)
  }
  const service = { settings, database, now: () => clock.now }
  const app = createApp(service, routes)
  const superuser = new pg.Client({ ...server, database: name, pipeline: true })
  await superuser.connect()

  // Opened inside a test, the house ends with that test; opened outside one, for example in
  // `beforeAll`, it lasts until the suite is done.
  const whenOver = TestRunner.getCurrentTest() ? onTestFinished : afterAll
  whenOver(async () => {
    // Both must be closed first, because PostgreSQL refuses to drop a database that still has
    // connections. The admin connection does the dropping and therefore ends after it.
    await Promise.all([database.close(), superuser.end()])
    await admin.query(`drop database ${name}`)
    await admin.end()
    folder.remove()
  })

  const send = async (
    route: string,
    caller?: Caller,
    body?: unknown,
    headers: Record<string, string> = {},
  ): Promise<Response> => {
    // The route is split at spaces, so a path must not contain one: whatever follows a second
    // space is lost.
    const [method = 'GET', path = '/'] = route.split(' ')
    // A string is sent unchanged but still as JSON, which lets a test send a malformed body. A
    // form gets no content type here, because its boundary is added when the request is built. The
    // given headers come last and win over the others. As there is no real connection, the remote
    // address is supplied by hand.
    return app.request(
      path,
      {
        method,
        headers: {
          ...(caller ? { authorization: `Bearer ${caller.token}` } : {}),
          ...(caller?.workspaceId ? { 'x-workspace-id': caller.workspaceId } : {}),
          ...(body === undefined || body instanceof FormData ? {} : { 'content-type': 'application/json' }),
          ...headers,
        },
        body:
          body === undefined
            ? null
            : typeof body === 'string' || body instanceof FormData
              ? body
              : JSON.stringify(body),
      },
      { incoming: { socket: { remoteAddress: '127.0.0.1' } } },
    )
  }

  const request = async (...asked: Parameters<typeof send>): Promise<Answer> => {
    const response = await send(...asked)
    const text = await response.text()
    const isJson = response.headers.get('content-type')?.includes('json')
    return { status: response.status, body: isJson ? JSON.parse(text) : text, headers: response.headers }
  }

  // The status is not looked at: a refused download gives the bytes of the error's body.
  const download = async (path: string, caller: Caller): Promise<Buffer> =>
    Buffer.from(await (await send(`GET ${path}`, caller)).arrayBuffer())

  /** A token for the next minutes: one that a test takes into another day is no longer good. */
  const tokenFor = async (id: string): Promise<string> => {
    // Opens a session directly, without a password, and dates it by the house's clock.
    const origin = { address: '127.0.0.1', device: 'test', requestId: newId() }
    return (await database.transact({}, (db) => openSession(db, id, origin, settings, clock.now))).accessToken
  }

  const person = async (email = `${randomUUID()}@example.com`): Promise<Caller> => {
    const id = newId()
    await database.transact({}, (db) => db.insert(users).values({ id, email, name: '测试', createdAt: clock.now }))
    return { id, token: await tokenFor(id) }
  }

  /** A person with a workspace of their own. */
  const owner = async (jurisdiction: JurisdictionCode = 'CN'): Promise<Required<Caller>> => {
    // The founder comes back with the id of the new workspace, which makes the answer usable as a
    // `Company`.
    const founder = await person()
    const wanted = { name: '测试公司', entity_type: 'enterprise', jurisdiction_profile: { jurisdiction } } as const
    const workspace = await database.transact({ userId: founder.id }, (db) =>
      foundWorkspace(db, founder.id, wanted, clock.now),
    )
    return { ...founder, workspaceId: workspace.id }
  }

  /** Somebody with these codes in the platform's console; without any, a super-administrator. */
  const operator = async (...codes: ConsoleCode[]): Promise<Caller> => {
    const caller = await person()
    if (codes.length === 0) {
      await superuser.query('update users set is_super_admin = true where id = $1', [caller.id])
      return caller
    }
    // Each call creates its own role with a random id and name, so operators with different codes
    // do not affect each other.
    await superuser.query(
      `with role as (insert into console_roles (id, name, display_name, permissions)
         values (gen_random_uuid(), gen_random_uuid()::text, '测试角色', $2) returning id)
       insert into console_role_holders (user_id, role_id) select $1, id from role`,
      [caller.id, codes],
    )
    return caller
  }

  // The role's id is looked up by name among the roles of the workspace. If there is no such role,
  // the insert adds nobody and raises no error.
  const memberOf = async (workspaceId: string, role: SystemRole): Promise<Required<Caller>> => {
    const joining = await person()
    await superuser.query(
      `insert into workspace_members (workspace_id, user_id, role, role_id)
       select workspace_id, $2, name, id from workspace_roles where workspace_id = $1 and name = $3`,
      [workspaceId, joining.id, role],
    )
    return { ...joining, workspaceId }
  }

  const upload = async (caller: Caller, name: string, content: string): Promise<{ url: string; fileId: string }> => {
    const form = new FormData()
    form.set('file', new File([content], name))
    return (await request('POST /api/storage/upload', caller, form)).body
  }

  /** How many wait for what somebody else holds. */
  const countWaiting = async () => {
    // Inside a transaction the database would go on telling of the connections that it had at the first look.
    await superuser.query('select pg_stat_clear_snapshot()')
    // No columns are selected because only the number of rows counts. The filter on the database
    // leaves out the houses of other tests.
    const waiting = `select from pg_stat_activity where datname = current_database() and wait_event_type = 'Lock'`
    return (await superuser.query(waiting)).rowCount ?? 0
  }

  // `clock` is the shared object itself: setting `house.clock.now` reaches the service, whereas a
  // copy of `now` does not follow later moves.
  return {
    app,
    request,
    download,
    tokenFor,
    person,
    owner,
    operator,
    memberOf,
    upload,
    clock,
    later,
    service,
    database,
    superuser,
    countWaiting,
  }
}

export type House = Awaited<ReturnType<typeof openHouse>>

/** A balanced voucher over accounts of the default chart, by code. */
export async function voucherOf(
  house: House,
  caller: Caller,
  lines: [code: string, debit: string, credit: string][],
  date = '2026-12-23',
): Promise<NewJournalEntry> {
  // Only builds the voucher and sends nothing. A code that is missing from the caller's accounts
  // throws while the lines are being mapped.
  const { body: accounts } = await house.request('GET /api/accounts', caller)
  const idOf = (code: string) => accounts.find((account: { code: string }) => account.code === code).id
  return {
    date,
    description: '销售商品',
    lines: lines.map(([code, debit, credit]) => ({ account_id: idOf(code), debit, credit })),
  }
}
