/*
 * Serves the agent's audit events as single pages and as one JSON download. Both read through the
 * same function, whose cursor holds the time and id of the last row given out; the export follows
 * that cursor until none is left, each page in a transaction of its own.
 */
import { and, desc, eq, or, type SQL, sql } from 'drizzle-orm'
import { type AgentAuditEvent, type AgentEventFilter, agentAuditEventsApi } from '#domain/audit/api.ts'
import { agentAuditEvents as events } from '../agent/tables.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { contains } from '../core/database/matching.ts'
import { fields } from '../core/fields.ts'
import { apart, serve, type Transact } from '../core/http/serve.ts'
import { downloadOf } from './download.ts'

const found = (text: string): SQL | undefined =>
  or(
    ...[events.action, events.reasonCode, events.resourceType, events.resourceId].map((column) =>
      contains(column, text),
    ),
  )

interface Wanted extends AgentEventFilter {
  /**
   * Comes from the member and is spread in last by both handlers, so the query can't replace it.
   */
  workspaceId: string
  cursor?: string | undefined
  page_size: number
}

interface EventPage {
  items: AgentAuditEvent[]
  pagination: { next_cursor: string | null }
}

/** The next page begins behind the last row of this one, so events that happen meanwhile shift nothing. */
async function readEvents(db: Db, { workspaceId, site, decision, run, search, cursor, page_size }: Wanted) {
  // A cursor is an ISO time and a UUID joined by an underscore, which occurs in neither, so the
  // split gives exactly two parts.
  const [time = '', id] = cursor?.split('_') ?? []
  const rows = await db
    .select()
    .from(events)
    .where(
      and(
        eq(events.workspaceId, workspaceId),
        site === 'all' ? undefined : eq(events.siteKey, site),
        decision === 'all' ? undefined : eq(events.decision, decision),
        run ? eq(events.runId, run) : undefined,
        search ? found(search) : undefined,
        cursor ? sql`(${events.createdAt}, ${events.id}) < (${new Date(time)}::timestamptz, ${id}::uuid)` : undefined,
      ),
    )
    .orderBy(desc(events.createdAt), desc(events.id))
    .limit(page_size + 1)
  const items = rows.slice(0, page_size).map(toEvent)
  const last = items.at(-1)
  // One row more than the page was read to learn whether anything follows. With a page size of 2
  // and 3 rows found, the third is dropped and the cursor points at the second; with just 2 found
  // it is null, which spares an empty last page.
  const next_cursor = last && rows.length > page_size ? `${last.occurred_at}_${last.id}` : null
  return { items, pagination: { next_cursor } } satisfies EventPage
}

const eventFields = fields(
  'id site_key action resource_type resource_id decision auth_channel run_id reason_code policy_version',
)

const toEvent = (row: typeof events.$inferSelect): AgentAuditEvent => ({
  ...eventFields.toPayload(row),
  occurred_at: row.createdAt.toISOString(),
})

const rowsAtATime = 2000

async function* exportedEvents(transact: Transact, filter: Omit<Wanted, 'page_size'>, now: Date) {
  yield `{"exported_at":${JSON.stringify(now)},"workspace_id":${JSON.stringify(filter.workspaceId)},"events":[`
  let cursor: string | null = null
  do {
    const wanted: Wanted = { ...filter, cursor: cursor ?? undefined, page_size: rowsAtATime }
    const { items, pagination }: EventPage = await transact((db) => readEvents(db, wanted))
    // The comma goes before each later page, not after a page, so the list never ends in one.
    // Without any events a bare line break is written and the JSON stays valid.
    yield (cursor ? ',\n' : '\n') + items.map((item) => JSON.stringify(item)).join(',\n')
    cursor = pagination.next_cursor
  } while (cursor)
  yield '\n]}\n'
}

export const agentEventRoutes = serve(agentAuditEventsApi, {
  list: ({ db, member, query }) => readEvents(db, { ...query, workspaceId: member.workspaceId }),
  exported: apart(async ({ member, now, query: { workspace: _, ...filter }, transact }) => {
    const { workspaceId } = member
    const act = { action: 'agent_audit_export', entityType: 'audit_log', metadata: { filters: filter } } as const
    // Logged before the first byte is sent, so a download that is broken off is on record too.
    await transact((db) => logAct(db, act))
    return downloadOf('agent-audit.json', 'application/json', exportedEvents(transact, { ...filter, workspaceId }, now))
  }),
})
