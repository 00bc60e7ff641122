/*
 * Turns a question that somebody sends into a stored run, or refuses it. One transaction carries
 * all of it: the right to ask, the hold on the question's key, the search for an earlier run, the
 * chat, the run, and then the person's message with its files. The run's status says whether its
 * turn has come: it is queued while the chat has a live run, and otherwise it starts as running.
 * Nothing here asks a model.
 */
import { and, eq, inArray } from 'drizzle-orm'
import type { AgentQuestion } from '#domain/agent/api.ts'
import { objectiveIn } from '#domain/agent/conversations/goal-continuation.ts'
import { LiveRunStatuses } from '#domain/agent/conversations/records.ts'
import type { Member } from '../../core/access/access.ts'
import { sessions } from '../../core/access/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { signal } from '../../core/database/signals.ts'
import { hold } from '../../core/hold.ts'
import type { Transact } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { conversationsOf } from '../../core/news/notify.ts'
import { refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { workspaces } from '../../core/tables.ts'
import type { ChatModule } from '../chat-module.ts'
import { takeFiles } from '../conversations/attachments.ts'
import { type Caller, personOf } from '../conversations/caller.ts'
import { addMessage, chatFor, type RunRow } from '../conversations/conversations.ts'
import { continueGoal } from '../conversations/goals.ts'
import { agentRuns } from '../tables.ts'
import { mayUse, type Toolbox } from '../tool.ts'
import { withoutHiddenPages } from './open-pages.ts'

/** By which way somebody asks, as the audit tells it. */
export const channelOf = ({ user, http }: Pick<Caller, 'user' | 'http'>): string => {
  // The kind of caller decides before the header does, so a tool that sends the mobile header
  // still counts as a local connection. A missing or unknown header value means web chat.
  if (user.isTool) return 'local_connection'
  return http.req.header('x-zelm-channel') === 'mobile_chat' ? 'mobile_chat' : 'web_chat'
}

export interface Asked extends Caller {
  body: AgentQuestion
  service: Service
  now: Date
  transact: Transact
}

/** Whoever may use the module, while the company wants AI at all. */
export async function mayAsk(db: Db, member: Member, module: ChatModule | undefined): Promise<void> {
  // A name that no module has arrives here as undefined and is measured by the general permission,
  // like a question without a module.
  if (!mayUse(member, module ?? { permission: 'ai:use' })) {
    throw refuse(403, 'FORBIDDEN', '您的角色没有使用该 AI 功能的权限，请联系管理员授予', {
      reason_code: 'PERMISSION_NOT_GRANTED',
    })
  }
  // Having no row counts as switched off.
  const [company] = await db.select({ isOn: workspaces.aiFeaturesEnabled }).from(workspaces)
  if (!company?.isOn) throw refuse(403, 'AI_DISABLED', '当前工作区已关闭 AI 功能，请联系管理员在“AI 配置”中开启')
}

/**
 * Stores the question with its run; what is sent twice under one key is asked once. `localUntil` is for one that an
 * agent on the person's own machine answers: it doesn't wait for its turn.
 */
export const accept = (
  { body, user, member, http, now, transact }: Omit<Asked, 'service'>,
  { modules }: Toolbox,
  localUntil?: Date,
): Promise<RunRow> =>
  transact(async (db) => {
    await mayAsk(db, member, modules.get(body.module ?? ''))
    const person = personOf({ user, member })
    // The key becomes the run's own id, which is what makes a repeat findable. Without a key each
    // sending gets a fresh id and so a run of its own.
    const id = body.idempotency_key ?? newId(now.getTime())
    // Of two that arrive at the same time, the second finds the first.
    await hold(db, `question ${id}`)
    const [earlier] = await db.select().from(agentRuns).where(eq(agentRuns.id, id))
    // Only the person and the local flag are compared, not the words: another question under the
    // same key gets the first run back.
    if (earlier?.userId === person.userId && earlier.isLocal === !!localUntil) return earlier
    if (earlier) throw refuse(409, 'CONFLICT', '这次发送已被使用，请重新发送')
    const [session] = await db
      .select({ scopes: sessions.toolScopes })
      .from(sessions)
      .where(eq(sessions.id, user.sessionId))
    const source = localUntil ? 'local' : user.isTool ? 'external' : 'cloud'
    const chat = await chatFor(db, person, body, source, now)
    if (objectiveIn(body.question) !== undefined) await continueGoal(db, person, chat.id, now)
    // Counted before the insert, since a new run would otherwise find itself among the live ones
    // and queue behind itself.
    const isBusy =
      (await db.$count(agentRuns, and(eq(agentRuns.chatId, chat.id), inArray(agentRuns.status, LiveRunStatuses)))) > 0
    // A local answer can't be queued, so it is refused while the cloud question would wait.
    if (isBusy && localUntil) throw refuse(409, 'CHAT_BUSY', '此聊天还有问题正在处理，请等待完成或停止后再试')
    // The session's scopes are copied onto the run, because the answer is made later and reads
    // them from there. A cloud run's lease ends at the moment of storing, a local one's at
    // `localUntil`.
    const [run] = await db
      .insert(agentRuns)
      .values({
        ...person,
        id,
        sessionId: chat.sessionId,
        chatId: chat.id,
        question: withoutHiddenPages(body),
        module: body.module ?? 'general',
        mode: body.runtime_context?.mode ?? 'agent',
        surface: body.runtime_context?.surface ?? 'workspace',
        status: isBusy ? 'queued' : 'running',
        isLocal: !!localUntil,
        leaseUntil: localUntil ?? now,
        skills: body.context_envelope?.skills.flatMap((skill) => (skill.source === 'cloud' ? [skill.id] : [])),
        toolScopes: session?.scopes,
        channel: channelOf({ user, http }),
        createdAt: now,
      })
      .returning()
    if (!run) throw new Error('the run was not stored')
    const { question: content, attachment_urls: addresses = [] } = body
    const attachments = await takeFiles(db, { user, member }, id, addresses)
    const fields = attachments.length > 0 ? { attachments } : {}
    const asked = { ...person, chatId: chat.id, runId: id, role: 'user' as const, content, module: run.module }
    await addMessage(db, { ...asked, fields, createdAt: now })
    await signal(db, conversationsOf(person.userId))
    return run
  })
