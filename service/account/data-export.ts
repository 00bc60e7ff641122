import { mkdir, open, rm } from 'node:fs/promises'
import { join } from 'node:path'
import { eq, type SQL, sql } from 'drizzle-orm'
import { MAINTENANCE } from '#domain/access-denials.ts'
import { displayNameOf } from '#domain/account/display-name.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import { admit, can, type Member, type SignedIn } from '../core/access/access.ts'
import { sessions, workspaceMembers } from '../core/access/tables.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { fairTurns } from '../core/fair-turns.ts'
import { isOfCompany } from '../core/files/files.ts'
import { newId } from '../core/ids.ts'
import { logError } from '../core/log.ts'
import { namedPerson, nameOnPapers } from '../core/named-people.ts'
import { Refusal } from '../core/refusal.ts'
import type { Service } from '../core/service.ts'
import { userSettings, users } from '../core/tables.ts'
import { deviceLabel } from './device-label.ts'
import { amountsExplained, unitsOf } from './export-units.ts'
import { readPreferences } from './preferences.ts'

/** What a role may see whole. Of every other table a member takes along only the rows in which they are named. */
const viewedWith: [PermissionCode, tables: string[]][] = [
  ['entries:view', ['journal_entries', 'journal_entry_lines', 'opening_balances', 'bank_transactions']],
  ['entries:view', ['accounts', 'exchange_rates', 'business_vat_invoices', 'invoice_entry_links']],
  ['accounts:view', ['accounts']],
  ['fx:view', ['exchange_rates']],
  ['invoices:view', ['business_vat_invoices']],
  ['period:view', ['accounting_periods']],
  ['inventory:view', ['inventory_items', 'inventory_levels', 'inventory_locations', 'inventory_moves']],
  ['tax:view', ['tax_calculations', 'tax_filing_forms']],
  ['inventory:view', ['inventory_orders', 'inventory_order_lines']],
  ['related_party:view', ['related_parties', 'party_links', 'balance_statements']],
  ['related_party:transactions_view', ['controlled_transactions', 'transaction_evidence']],
  ['crossborder:view', ['data_transfers']],
]
const technical = [
  'account_day_sums',
  'cash_day_sums',
  'expense_claim_numbers',
  'idempotency_keys',
  'jobs',
  'journal_entry_counts',
  'voucher_numbers',
  'voucher_pairs',
]
const confidential = /hash|secret|token|password|counterpart_id|admin_notes/
const personColumns = ['user_id', 'created_by']
/** What the product works out, where the column only holds what somebody once typed. */
const workedOut: Record<string, SQL> = {
  'bank_accounts.current_balance': sql`(select balance from bank_balances where bank_account_id = bank_accounts.id)`,
}
/** Conversations with the assistant are their person's alone, also before the owner. */
const personal = /^(?:agent_(?!audit)|action_plans$|chat_goals$|skill_preferences$)/
/** Of what an owner takes along whole, the rows that aren't another person's alone. */
const sharedRows: Record<string, (userId: string) => SQL> = {
  file_links: isOfCompany,
  files: (userId) => sql`created_by = ${userId} or exists (
    select from file_links where file_links.workspace_id = files.workspace_id and file_id = files.id and ${isOfCompany()}
  )`,
}
const rowsAtOnce = 500
/** Books are gathered one after the other; whoever reads them may take as long as they like. */
const inTurn = fairTurns('exports of accounts', { atOnce: 2, perPerson: 1, perCompany: 1 })

interface Table extends Record<string, unknown> {
  name: string
  columns: string[]
  counted: string[]
  /** Columns that hold a person's id. */
  people: string[]
}

interface Exported {
  service: Service
  user: SignedIn
  address: string
  requestId: string
  now: Date
}

type Write = (text: string) => Promise<unknown>

/**
 * Sent piece by piece: fifty thousand vouchers never stand in memory. Readers may take as long as they like, so none of
 * them holds a transaction open.
 */
export function exportData(exported: Exported): Response {
  const { readable, writable } = new TransformStream<string, string>()
  const writer = writable.getWriter()
  const gone = new AbortController()
  writer.closed.catch(() => gone.abort())
  const write = (text: string) => writer.write(text)
  writeAll({ ...exported, signal: gone.signal }, write)
    .then(
      () => writer.close(),
      (error: unknown) => {
        if (gone.signal.aborted) return
        logError(error, { job: 'data export' })
        // A torn answer can't be mistaken for a whole one.
        return writer.abort(error).catch(() => {})
      },
    )
    .catch(() => {})
  return new Response(readable.pipeThrough(new TextEncoderStream()), {
    headers: { 'content-type': 'application/json; charset=utf-8' },
  })
}

async function writeAll(exported: Exported & { signal: AbortSignal }, write: Write): Promise<void> {
  const { service, user, address, requestId, now, signal } = exported
  const { account, workspaceIds } = await service.database.transact({ userId: user.id }, (db) =>
    readAccount(db, user.id),
  )
  await write(`{"exported_at":${JSON.stringify(now)},"amounts":${JSON.stringify(amountsExplained)},"account":`)
  await write(JSON.stringify(account))
  await write(',"workspaces":[')
  let separator = ''
  for (const workspaceId of workspaceIds) {
    const draft = await draftFile(service.settings.DATA_DIR)
    try {
      const scope = { userId: user.id, workspaceId, address, requestId, now }
      const gather = async (db: Db) => {
        // The transaction may run again.
        await draft.truncate()
        const member = await membershipIn(db, workspaceId, exported)
        if (!member) return false
        await writeWorkspace(db, member, user.id, (text) => {
          // Nothing is gathered for somebody who has left.
          signal.throwIfAborted()
          return draft.appendFile(text)
        })
        const entityDescription = member.role === 'owner' ? '全部账簿和记录' : '本人可查看的账簿和记录'
        await logAct(db, { action: 'export', entityType: 'workspace', entityId: workspaceId, entityDescription })
        return true
      }
      const isMember = await inTurn({ ...scope, signal }, () => service.database.transact(scope, gather))
      if (!isMember) continue
      await write(separator)
      for await (const text of draft.createReadStream({ start: 0, encoding: 'utf8', autoClose: false }))
        await write(text)
      separator = ','
    } finally {
      await draft.close()
    }
  }
  await write(']}')
}

/** Has no name any more, so it goes with its handle, whatever ends the process. */
async function draftFile(folder: string) {
  await mkdir(folder, { recursive: true })
  const path = join(folder, `export-${newId()}`)
  const draft = await open(path, 'ax+', 0o600)
  await rm(path)
  return draft
}

async function readAccount(db: Db, userId: string) {
  const [user] = await db.select().from(users).where(eq(users.id, userId))
  const signIns = await db.select().from(sessions).where(eq(sessions.userId, userId))
  const settings = await db.select().from(userSettings).where(eq(userSettings.userId, userId))
  const memberships = await db
    .select({ id: workspaceMembers.workspaceId })
    .from(workspaceMembers)
    .where(eq(workspaceMembers.userId, userId))
  const account = {
    id: userId,
    email: user?.email,
    name: user?.name,
    avatar_url: user?.avatarUrl,
    zuzezu_user_id: user?.zuzezuUserId,
    terms_accepted_version: user?.termsVersion,
    created_at: user?.createdAt,
    preferences: await readPreferences(db, userId),
    settings: Object.fromEntries(settings.map(({ type, settings: stored }) => [type, stored])),
    sign_ins: signIns.map((session) => ({
      device: deviceLabel(session),
      address: session.address,
      created_at: session.createdAt,
      ended_at: session.endedAt,
    })),
  }
  return { account, workspaceIds: memberships.map(({ id }) => id) }
}

/** Nothing of a company that doesn't let this person in at the moment. */
async function membershipIn(
  db: Db,
  workspaceId: string,
  { user, address, now }: Exported,
): Promise<Member | undefined> {
  const claims = { userId: user.id, sessionId: user.sessionId }
  try {
    return (await admit(db, { access: 'member', claims, workspaceId, address, now })).member
  } catch (error) {
    // Under maintenance nobody is let in anywhere, and a file without companies would pass for the whole.
    if (error instanceof Refusal && error.body.code !== MAINTENANCE) return undefined
    throw error
  }
}

async function writeWorkspace(db: Db, member: Member, userId: string, write: Write): Promise<void> {
  const { rows } = await db.execute<{ row: string }>(sql`select row_to_json(w)::text as row from workspaces w
    where id = ${member.workspaceId}`)
  const tables = await tenantTables(db)
  const { jurisdiction_profile: profile } = JSON.parse(rows[0]?.row ?? '{}')
  await write(`{"workspace":${rows[0]?.row},"role":${JSON.stringify(member.role)},`)
  await write(`"units":${JSON.stringify(unitsOf(tables, profile))},"records":{`)
  const viewed = viewedWith.flatMap(([permission, tables]) => (can(member, permission) ? tables : []))
  const named: SQL[] = []
  let separator = ''
  for (const table of tables) {
    const isWhole = (member.role === 'owner' && !personal.test(table.name)) || viewed.includes(table.name)
    const naming = personColumns.filter((column) => table.columns.includes(column))
    if (!isWhole && naming.length === 0) continue
    await write(`${separator}${JSON.stringify(table.name)}:[`)
    const own = sql.join(
      naming.map((column) => sql`${sql.identifier(column)} = ${userId}`),
      sql` or `,
    )
    const whole = sharedRows[table.name]?.(userId) ?? sql`true`
    const which = isWhole ? whole : own
    await writeRows(db, table, which, write)
    await write(']')
    separator = ','
    for (const column of table.people)
      named.push(sql`select ${sql.identifier(column)} from ${sql.identifier(table.name)} where ${which}`)
  }
  await write(`},"people":${JSON.stringify(await namesOf(db, named))}}`)
}

/** Records name people by their ids. */
async function namesOf(db: Db, named: readonly SQL[]): Promise<Record<string, string>> {
  const people = await db
    .select({ id: namedPerson.id, name: nameOnPapers, email: namedPerson.email })
    .from(namedPerson)
    .where(sql`${namedPerson.id} in (${sql.join([...named], sql` union `)})`)
  return Object.fromEntries(people.map((person) => [person.id, displayNameOf(person)]))
}

async function writeRows(db: Db, { name, columns }: Table, which: SQL, write: Write): Promise<void> {
  const shownAs = (column: string): SQL => {
    const own = sql.identifier(column)
    return sql`${workedOut[`${name}.${column}`] ?? own} as ${own}`
  }
  const shown = sql.join(columns.filter((column) => !confidential.test(column)).map(shownAs), sql`, `)
  await db.execute(sql`declare exported cursor for
    select row_to_json(r)::text as row from (select ${shown} from ${sql.identifier(name)} where ${which}) r`)
  for (let separator = ''; ; separator = ',') {
    const { rows } = await db.execute<{ row: string }>(sql.raw(`fetch ${rowsAtOnce} from exported`))
    if (rows.length > 0) await write(separator + rows.map(({ row }) => row).join(','))
    if (rows.length < rowsAtOnce) break
  }
  await db.execute(sql`close exported`)
}

/** Read from the database, so that the table of a new area is in the export from its first day. */
async function tenantTables(db: Db): Promise<Table[]> {
  const { rows } = await db.execute<Table>(sql`
    select table_name as name, array_agg(column_name::text order by ordinal_position) as columns,
      coalesce(array_agg(column_name::text) filter (where data_type = 'bigint'), '{}') as counted,
      array(select a.attname::text from pg_constraint k join pg_attribute a on a.attrelid = k.conrelid and a.attnum = k.conkey[1]
        where k.conrelid = to_regclass(table_name) and k.confrelid = 'users'::regclass) as people
    from information_schema.columns c
    join information_schema.tables using (table_schema, table_name)
    where table_schema = 'public' and table_type = 'BASE TABLE' and data_type <> 'bytea'
    group by table_name having bool_or(column_name = 'workspace_id') order by table_name`)
  return rows.filter(({ name }) => !technical.includes(name))
}
