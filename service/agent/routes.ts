/*
 * Binds the agent's HTTP API to the services behind it: questions and runs, direct tool calls,
 * plan decisions, sessions, goals and preferences. Handlers given a `db` work on it directly,
 * while those wrapped in `apart` open their own transactions through `transact`. The latter
 * matters wherever something must happen after a commit: starting a run, waiting for its end, or
 * refusing without undoing what was stored.
 */
import { and, eq, inArray } from 'drizzle-orm'
import {
  actionPlansApi,
  agentChatApi,
  agentPreferencesApi,
  agentRunsApi,
  agentSessionsApi,
  agentToolsApi,
  chatGoalsApi,
} from '#domain/agent/api.ts'
import { isLiveRun, LiveRunStatuses } from '#domain/agent/conversations/records.ts'
import type { Db } from '../core/database/database.ts'
import { signal } from '../core/database/signals.ts'
import { apart, type Served, serve, type Transact } from '../core/http/serve.ts'
import { notFound, type Refusal, refuse } from '../core/refusal.ts'
import type { Service } from '../core/service.ts'
import { branch } from './conversations/branches.ts'
import { type Caller, personOf } from './conversations/caller.ts'
import {
  addChat,
  chatAmong,
  chatsOf,
  conversationOf,
  historyOf,
  lockChat,
  type Person,
  pendingRuns,
  type RunRow,
  runOf,
  toChat,
  topicOf,
  toRun,
} from './conversations/conversations.ts'
import { changeGoal, clearGoal, goalOf, ownChat, setGoal, toGoal } from './conversations/goals.ts'
import { conversationListRoutes } from './conversations/list-routes.ts'
import { changePreferences, preferencesOf } from './conversations/preferences.ts'
import { countExpiring } from './conversations/retention.ts'
import { statisticsOf } from './conversations/statistics.ts'
import { cancelPlan, confirmPlan, invoke, type Outcome } from './plans/plans.ts'
import { type Asked, accept, channelOf, mayAsk } from './runs/accept.ts'
import { forgetSteps, leavingOf, nextOf, start } from './runs/engine.ts'
import { listen } from './runs/feed.ts'
import { localRunRoutes } from './runs/local-runs.ts'
import { streamRun } from './runs/stream.ts'
import { skillRoutes } from './skills/routes.ts'
import { agentChats, agentRuns } from './tables.ts'
import type { Toolbox, Working } from './tool.ts'

/**
 * Sets no run, so obstacleTo finds no mode to enforce, and plans made through it are stored
 * without a run id, which is how ownPlansOf recognises them.
 */
const workingFor = (db: Db, { now, ...caller }: Caller & { now: Date }): Working => ({
  db,
  member: caller.member,
  userId: caller.user.id,
  now,
  channel: channelOf(caller),
})

/**
 * Has to be called after the transaction has ended. confirmPlan returns its refusal instead of
 * throwing it so that the plan's new status is committed; throwing inside `transact` would roll
 * that status back.
 */
function settled({ plan, refusal }: Outcome) {
  if (!refusal) return { action_plan: plan }
  // The refusal tells how the plan stands, so that the page needn't ask again.
  throw Object.assign(refusal, { body: { ...refusal.body, action_plan: plan } }) as Refusal
}

export function agentRoutes(toolbox: Toolbox): Served[] {
  // A question may be accepted without running yet. Such a run isn't started here; nextOf can hand
  // one over when a run of the chat is cancelled.
  async function begin(asked: Asked): Promise<RunRow> {
    const run = await accept(asked, toolbox)
    if (run.status === 'running') start(asked.service, toolbox, run)
    return run
  }

  const chat = serve(agentChatApi, {
    stream: apart(async (asked) => {
      const run = await begin(asked)
      return streamRun({ service: asked.service, run, transact: asked.transact })
    }),
    send: apart(async (asked) => {
      const module = toolbox.modules.get(asked.body.module ?? '')
      // A module with its own `answer` makes no run: the right to ask is checked in a short
      // transaction, and the answer is then produced outside it. Modules without one take the
      // ordinary way through `begin`.
      if (module?.answer) {
        await asked.transact((db) => mayAsk(db, asked.member, module))
        return { module: module.name, ...(await module.answer({ ...asked, question: asked.body })) }
      }
      const run = await begin(asked)
      const { answer, errorCode, errorMessage } = await ended(asked, run)
      // A run can end without an answer. Its own error is passed on if it has one; otherwise the
      // reply says that it was stopped.
      if (!answer) throw refuse(503, errorCode ?? 'AGENT_CANCELLED', errorMessage ?? '已停止处理，请重新发送')
      return { ...answer, session_id: run.sessionId, chat_id: run.chatId, run_id: run.id }
    }),
  })

  const runs = serve(agentRunsApi, {
    one: async ({ db, params, ...caller }) => ({ run: toRun(await runOf(db, personOf(caller), params.id)) }),
    cancel: apart(async ({ params, now, service, transact, ...caller }) => {
      // The transaction must be committed before `start`, so cancelRun only returns the next run
      // and leaves starting it to this handler.
      const { run, next } = await transact((db) => cancelRun(db, personOf(caller), params.id, now))
      if (next) start(service, toolbox, next)
      // Judged by how the run stands, not by who changed it: cancelling twice succeeds both times,
      // while a run that ended otherwise gives 409 along with its final state.
      if (run.status !== 'cancelled') {
        throw refuse(409, 'AGENT_RUN_ENDED', '任务已经结束，无需停止', { run: toRun(run) })
      }
      return { run: toRun(run) }
    }),
  })

  const tools = serve(agentToolsApi, {
    invoke: async ({ db, params, body, record, ...caller }) => {
      const tool = toolbox.tools.get(params.tool)
      if (!tool) throw notFound('该工具')
      // Refusals and invalid arguments come back as an envelope with `error`, not as an exception,
      // so the lines below run for them too. No `prepared` is passed, so a tool that begins with
      // `prepare` answers that it works only in a conversation.
      const { envelope, text } = await invoke(workingFor(db, caller), tool, body.arguments, body.idempotency_key)
      record({ action: 'execute', entityType: 'agent_tool', entityId: tool.name, entityDescription: tool.title })
      return { ...envelope, text }
    },
  })

  const confirm = apart(async ({ params, service, transact, ...caller }: Deciding) => {
    // Applying a plan needs a clock besides the fixed `now`; cancelling does without it.
    const applying = (db: Db) => ({ ...workingFor(db, caller), clock: service.now })
    return settled(await transact((db) => confirmPlan(toolbox, applying(db), params.id)))
  })
  const cancel = apart(async ({ params, transact, ...caller }: Deciding) =>
    settled(await transact((db) => cancelPlan(workingFor(db, caller), params.id))),
  )
  const plans = serve(actionPlansApi, { confirm, cancel, confirmLocal: confirm, cancelLocal: cancel })

  return [
    ...chat,
    ...runs,
    ...localRunRoutes(toolbox),
    ...tools,
    ...plans,
    ...sessionRoutes,
    ...conversationListRoutes,
    ...skillRoutes(toolbox),
    ...goalRoutes,
    ...preferenceRoutes,
  ]
}

interface Deciding extends Caller {
  params: { id: string }
  now: Date
  service: Service
  transact: Transact
}

/** Waits without holding a transaction: the run goes on whether anybody waits or not. */
async function ended({ service, transact, ...caller }: Asked, asked: RunRow): Promise<RunRow> {
  const { id } = asked
  const leaving = leavingOf(service)
  // Collects what undoes each subscription, so that the `finally` below releases them whether the
  // wait succeeds or fails.
  const ends: (() => void)[] = []
  try {
    return await new Promise((done, failed) => {
      // Reads the run afresh each time, since a signal only says that something changed. While the
      // run is live nothing happens; once it has ended the promise resolves, and later looks have
      // no effect. A failed read rejects the wait.
      const look = () =>
        transact((db) => runOf(db, personOf(caller), id)).then((run) => isLiveRun(run) || done(run), failed)
      const giveUp = () => failed(refuse(503, 'SERVICE_RESTARTING', '服务正在重启，问题已保存，回答稍后会出现在会话中'))
      leaving.addEventListener('abort', giveUp)
      // Somebody waits for the answer, though not for its words.
      ends.push(listen(asked, () => {}))
      ends.push(() => leaving.removeEventListener('abort', giveUp), service.database.subscribe(topicOf(id), look))
      // An abort that came before the listener was added fires no event any more, so it is checked
      // by hand.
      if (leaving.aborted) giveUp()
      // The first look comes after subscribing. The other way round, a run ending between the two
      // would go unnoticed and the wait might never finish.
      void look()
    })
  } finally {
    for (const end of ends) end()
  }
}

async function cancelRun(db: Db, person: Person, id: string, now: Date): Promise<{ run: RunRow; next?: RunRow }> {
  const before = await runOf(db, person, id)
  // The chat is locked before the status changes, so that ending this run and choosing the next
  // one happen as one step for whoever else takes the same lock.
  await lockChat(db, before.chatId)
  // The condition on live statuses decides the race with a run that is just finishing: if it ended
  // first, no row matches and its result stays untouched.
  const [run] = await db
    .update(agentRuns)
    .set({ status: 'cancelled', cancelledAt: now })
    .where(and(eq(agentRuns.id, before.id), inArray(agentRuns.status, LiveRunStatuses)))
    .returning()
  // Read again, because `before` dates from ahead of the lock and may still show the run as live.
  if (!run) return { run: await runOf(db, person, id) }
  await forgetSteps(db, run)
  await signal(db, topicOf(id))
  const next = await nextOf(db, run, now)
  return next ? { run, next } : { run }
}

const sessionRoutes = serve(agentSessionsApi, {
  one: async ({ db, params, query, now, ...caller }) => {
    const person = personOf(caller)
    const session = await conversationOf(db, person, params.id)
    const chats = await chatsOf(db, session.id)
    // History and pending runs below belong to this one chat; the session's other chats appear
    // only in the `chats` list.
    const chat = chatAmong(chats, query.chat)
    const { auto_resume_runs: isResuming } = await preferencesOf(db, person.userId)
    const { forkedSessionId, forkedChatId } = session
    // Without the person's wish to resume runs, the page is told of none, even if some are
    // pending.
    const pending = isResuming ? await pendingRuns(db, chat.id) : []
    const messagesHistory = await historyOf(db, person, chat.id, now)
    return {
      session: {
        id: session.id,
        chatId: chat.id,
        forkOrigin: forkedSessionId && forkedChatId ? { sessionId: forkedSessionId, chatId: forkedChatId } : null,
        chats: chats.map(toChat),
        messagesHistory,
        pending_runs: pending.map(toRun),
        last_run_id: messagesHistory.at(-1)?.run_id ?? null,
      },
    }
  },
  stats: async ({ db, params, query, service, ...caller }) => {
    const session = await conversationOf(db, personOf(caller), params.id)
    const statistics = await statisticsOf(db, session.id, query.chat, service.settings.AI_CONTEXT_TOKENS)
    return { session_name: session.customName ?? session.sessionName, ...statistics }
  },
  fork: ({ db, params, body, now, ...caller }) => branch(db, personOf(caller), params.id, body, now),
  addChat: async ({ db, params, now, ...caller }) => {
    const person = personOf(caller)
    const session = await conversationOf(db, person, params.id)
    return { chat: toChat(await addChat(db, person, session.id, now)) }
  },
  updateChat: async ({ db, params, body, ...caller }) => {
    const session = await conversationOf(db, personOf(caller), params.id)
    // Locks the session's chats, so that two closings at once take turns. Otherwise, with A and B
    // open, each could count on the other staying open and both would close.
    const chats = await chatsOf(db, session.id).for('update')
    const chat = chatAmong(chats, params.chat)
    // True when every other chat is closed. With A open and B closed, closing A is refused; with
    // both open it goes through. Other changes to A aren't held back by this.
    const isLastActive = chats.every(({ id, status }) => id === chat.id || status === 'closed')
    if (body.status === 'closed' && isLastActive) {
      throw refuse(409, 'LAST_CHAT', '会话至少保留一个聊天，请先新建聊天再关闭')
    }
    await db.update(agentChats).set(body).where(eq(agentChats.id, chat.id))
    return { chats: (await chatsOf(db, session.id)).map(toChat) }
  },
})

/**
 * Every handler first gets the chat through ownChat with the caller's person, and only then
 * touches its goal.
 */
const goalRoutes = serve(chatGoalsApi, {
  read: async ({ db, params, ...caller }) => {
    const goal = await goalOf(db, await ownChat(db, personOf(caller), params.id))
    return { goal: goal ? toGoal(goal) : null }
  },
  create: async ({ db, params, body, now, ...caller }) => {
    const person = personOf(caller)
    return { goal: await setGoal(db, person, await ownChat(db, person, params.id), body, now) }
  },
  change: async ({ db, params, body, ...caller }) => ({
    goal: await changeGoal(db, await ownChat(db, personOf(caller), params.id), body),
  }),
  clear: async ({ db, params, ...caller }) => ({
    cleared: await clearGoal(db, await ownChat(db, personOf(caller), params.id)),
  }),
})

const preferenceRoutes = serve(agentPreferencesApi, {
  read: async ({ db, user }) => ({ preferences: await preferencesOf(db, user.id) }),
  change: async ({ db, body, now, ...caller }) => ({
    preferences: await changePreferences(db, personOf(caller), body, now),
  }),
  // The days come from the query, so a period can be tried out before it is saved as a preference.
  countExpiring: async ({ db, query, user, now }) => ({
    count: await countExpiring(db, user.id, query.history_retention_days, now),
  }),
})
