/*
 * Lets members list, file and extend appeals, for the HTTP routes as well as the assistant's
 * tools. Filing checks the related records, counts the attempt, keeps the row, logs it and then
 * tells the operators; whatever throws stops the steps after it. Extending locks the appeal first
 * and writes only while it is open. No query here names a workspace, so the db handed in has to be
 * confined to the member's company.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { AuditAction } from '#domain/audit/labels.ts'
import {
  type AlgorithmAppeal,
  AppealStatusLabels,
  algorithmAppealsApi,
  isAppealOpen,
  longestAppeal,
  priorityOfAppeal,
} from '#domain/governance/appeals.ts'
import { agentSessions } from '../agent/tables.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { can, type Member } from '../core/access/access.ts'
import { countAttempt } from '../core/access/attempts.ts'
import { logAct } from '../core/audit/audit.ts'
import type { Db } from '../core/database/database.ts'
import { fields } from '../core/fields.ts'
import { type CallOf, serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { type Queue, tellOperators } from '../core/news/tell-operators.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../core/refusal.ts'
import { algorithmAppeals } from './tables.ts'

export type AppealRow = typeof algorithmAppeals.$inferSelect

/**
 * These go out with each appeal; toAppeal adds the optional ones only when they hold something, so
 * empty columns don't appear as null.
 */
const appealFields = fields('id workspace_id appeal_type subject description status priority created_at')

/** Without the operators' notes, which the company never sees. */
export const toAppeal = (row: AppealRow): AlgorithmAppeal => ({
  ...appealFields.toPayload(row),
  ...(row.expectedResult && { expected_result: row.expectedResult }),
  ...(row.actualResult && { actual_result: row.actualResult }),
  ...(row.conversationId && { related_conversation_id: row.conversationId }),
  ...(row.entryId && { related_entry_id: row.entryId }),
  ...(row.resolution && { resolution: row.resolution }),
  ...(row.resolvedAt && { resolved_at: row.resolvedAt.toISOString() }),
})

/** People read every one of them, those of all companies in one queue. */
const perMember = { most: 20, minutes: 24 * 60 }

const queue: Queue = { access: 'appeals:manage', type: 'appeal_received', what: '新的算法申诉', act: '请及时处理' }

/** By a screen or through the assistant. */
interface Writer {
  db: Db
  user: { id: string }
  member: Member
  /**
   * One instant serves the id, the time of filing, the daily count and the message to operators.
   */
  now: Date
}
type NewAppeal = CallOf<typeof algorithmAppealsApi.submit>['body']

/** Conversations are their person's alone; a voucher is open to whoever may read the books. */
export async function checkIsOpen({ db, user, member }: Omit<Writer, 'now'>, body: NewAppeal): Promise<void> {
  const { related_conversation_id: conversation, related_entry_id: entry } = body
  // Without a conversation this stays falsy and nothing is looked up. Ownership is part of the
  // condition, so another person's conversation gets the same answer as a missing one.
  const isOwn = conversation && and(eq(agentSessions.id, conversation), eq(agentSessions.userId, user.id))
  if (isOwn && (await db.$count(agentSessions, isOwn)) === 0) throw notFound('相关对话')
  // The right is checked first: whoever lacks it gets the same answer whether the voucher exists
  // or not.
  if (entry && !(can(member, 'entries:view') && (await db.$count(vouchers, eq(vouchers.id, entry)))))
    throw notFound('相关凭证')
}

type Wanted = CallOf<typeof algorithmAppealsApi.list>['query']

export async function listAppeals(
  { db, user, member }: Omit<Writer, 'now'>,
  { status, limit, offset }: Wanted,
): Promise<{ appeals: AlgorithmAppeal[]; total: number }> {
  // Whoever may resolve appeals gets no condition on the person and so sees the whole company's.
  // Undefined parts drop out of the condition.
  const wanted = and(
    can(member, 'appeal:resolve') ? undefined : eq(algorithmAppeals.userId, user.id),
    status && eq(algorithmAppeals.status, status),
  )
  // Ids are made from the time of filing, so sorting by them puts the newest first.
  const rows = await db
    .select()
    .from(algorithmAppeals)
    .where(wanted)
    .orderBy(desc(algorithmAppeals.id))
    .limit(limit)
    .offset(offset)
  // Counts under the same condition but without limit and offset, so the total covers all pages.
  return { appeals: rows.map(toAppeal), total: await db.$count(algorithmAppeals, wanted) }
}

const logAppeal = (db: Db, action: AuditAction, { id, subject }: AppealRow) =>
  logAct(db, { action, entityType: 'algorithm_appeal', entityId: id, entityDescription: subject })

export async function fileAppeal(writer: Writer, body: NewAppeal): Promise<AlgorithmAppeal> {
  // Comes before the count, so a wrong reference doesn't use up one of the day's twenty attempts.
  await checkIsOpen(writer, body)
  const { db, user, member, now } = writer
  // The key holds the person alone, so colleagues don't share a limit.
  await countAttempt(db, `appeal:${user.id}`, perMember, now)
  // Empty results are kept as null, and the priority is derived from the type rather than taken
  // from the request.
  const [row] = await db
    .insert(algorithmAppeals)
    .values({
      workspaceId: member.workspaceId,
      id: newId(now.getTime()),
      userId: user.id,
      appealType: body.appeal_type,
      subject: body.subject,
      description: body.description,
      expectedResult: body.expected_result || null,
      actualResult: body.actual_result || null,
      conversationId: body.related_conversation_id,
      entryId: body.related_entry_id,
      priority: priorityOfAppeal(body.appeal_type),
      createdAt: now,
    })
    .returning()
  if (!row) throw new Error('the appeal was not kept')
  await logAppeal(db, 'create', row)
  await tellOperators(db, queue, now)
  return toAppeal(row)
}

/** One's own, while nobody has decided it. */
export async function openAppeal({ db, user }: Pick<Writer, 'db' | 'user'>, id: string): Promise<AppealRow> {
  // Another person's appeal is reported as not found, even to someone who could see it in the
  // list.
  const isOwn = and(eq(algorithmAppeals.id, existingId(id, '申诉')), eq(algorithmAppeals.userId, user.id))
  // The lock holds until the caller's transaction ends, so no decision can slip in between this
  // check and the write in addToAppeal.
  const [row] = await db.select().from(algorithmAppeals).where(isOwn).for('update')
  if (!row) throw notFound('申诉')
  if (isAppealOpen(row)) return row
  throw changedMeanwhile(`该申诉当前为“${AppealStatusLabels[row.status]}”，不能再补充`)
}

/** Operators may have read it already, so what was said stays and more is added to it. */
export async function addToAppeal(writer: Pick<Writer, 'db' | 'user'>, id: string, more: string): Promise<void> {
  const row = await openAppeal(writer, id)
  // Refuses a text that is too long before anything is written.
  const description = withMore(row, more)
  await writer.db.update(algorithmAppeals).set({ description }).where(eq(algorithmAppeals.id, row.id))
  await logAppeal(writer.db, 'update', row)
}

export function withMore({ description }: AppealRow, more: string): string {
  // The separator takes five characters itself: two line breaks and three for the label. With a
  // limit of 2000, a description of 1500 leaves room for 495 more.
  const whole = `${description}\n\n补充：${more}`
  if (whole.length <= longestAppeal.description) return whole
  throw refuse(422, 'APPEAL_TOO_LONG', `详细描述加上补充最多 ${longestAppeal.description} 个字符，请缩短补充内容`)
}

export const appealRoutes = serve(algorithmAppealsApi, {
  // The call itself brings db, user, member and now, so it serves as the writer.
  list: (call) => listAppeals(call, call.query),
  submit: (call) => fileAppeal(call, call.body),
})
