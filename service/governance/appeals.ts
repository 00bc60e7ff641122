import { and, desc, eq } from 'drizzle-orm'
import { type AlgorithmAppeal, algorithmAppealsApi, priorityOfAppeal } from '#domain/governance/appeals.ts'
import { agentSessions } from '../agent/tables.ts'
import { vouchers } from '../bookkeeping/tables.ts'
import { can } from '../core/access/access.ts'
import { countAttempt } from '../core/access/attempts.ts'
import { logAct } from '../core/audit/audit.ts'
import { fields } from '../core/fields.ts'
import { type CallOf, serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { type Queue, tellOperators } from '../core/news/tell-operators.ts'
import { notFound } from '../core/refusal.ts'
import { algorithmAppeals } from './tables.ts'

export type AppealRow = typeof algorithmAppeals.$inferSelect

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

type Filing = CallOf<typeof algorithmAppealsApi.submit>

/** Conversations are their person's alone; a voucher is open to whoever may read the books. */
async function checkIsOpen({ db, user, member, body }: Filing): Promise<void> {
  const { related_conversation_id: conversation, related_entry_id: entry } = body
  const isOwn = conversation && and(eq(agentSessions.id, conversation), eq(agentSessions.userId, user.id))
  if (isOwn && (await db.$count(agentSessions, isOwn)) === 0) throw notFound('相关对话')
  if (entry && !(can(member, 'entries:view') && (await db.$count(vouchers, eq(vouchers.id, entry)))))
    throw notFound('相关凭证')
}

export const appealRoutes = serve(algorithmAppealsApi, {
  list: async ({ db, user, member, query }) => {
    const { status, limit, offset } = query
    const wanted = and(
      can(member, 'appeal:resolve') ? undefined : eq(algorithmAppeals.userId, user.id),
      status && eq(algorithmAppeals.status, status),
    )
    const rows = await db
      .select()
      .from(algorithmAppeals)
      .where(wanted)
      .orderBy(desc(algorithmAppeals.id))
      .limit(limit)
      .offset(offset)
    return { appeals: rows.map(toAppeal), total: await db.$count(algorithmAppeals, wanted) }
  },

  submit: async (filing) => {
    await checkIsOpen(filing)
    const { db, user, member, body, now } = filing
    await countAttempt(db, `appeal:${user.id}`, perMember, now)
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
    const { id: entityId, subject: entityDescription } = row
    await logAct(db, { action: 'create', entityType: 'algorithm_appeal', entityId, entityDescription })
    await tellOperators(db, queue, now)
    return toAppeal(row)
  },
})
