/*
 * Drives agent runs through their interruptions: a cancel, a reader that leaves, a deleted
 * conversation and a process that ends. One house, one owner and one scripted model serve all the
 * tests, so `script` (answers to come) and `asked` (what the model was asked) are shared, and
 * tests that count questions empty `asked` first. A test typically sends a question without
 * awaiting it, polls until the model has been asked, interrupts, and then checks the waiting
 * answer and the row in agent_runs. The handover test has to stay last: once its `leave()` has
 * run, a new question gets a 503.
 */
import { expect, it } from 'vitest'
import { ownMark } from '../../core/processes/holder.ts'
import { toolbox } from '../../routes.ts'
import { openHouse } from '../../testing/house.ts'
import { calls, payment, says, scriptedModel } from '../../testing/scripted-model.ts'
import { keepRunsGoing, takeOver, work } from './engine.ts'

const { script, asked, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()

/**
 * Returns at once, with the answer still a promise, so that a test can act while the run is open.
 * The idempotency key doubles as the id of the run, which is why it can be looked up before any
 * answer has come.
 */
const ask = (question: string, more: object = {}) => {
  const sent = { question, idempotency_key: crypto.randomUUID(), ...more }
  return { id: sent.idempotency_key, answer: house.request('POST /api/agent/chat', owner, sent) }
}
/**
 * Compares the exact number, so questions left over from an earlier test would keep it from ever
 * matching.
 */
const isAsked = (times: number) => expect.poll(() => asked.length).toBe(times)
/**
 * `is_free` measures the lease against the house's clock, which tests can move, and not against
 * the database's own time.
 */
const runs = async (...ids: string[]) => {
  const { rows } = await house.superuser.query(
    'select id, status, tries, lease_until <= $2 as is_free from agent_runs where id = any($1) order by created_at, id',
    [ids, house.clock.now],
  )
  return rows
}

it('gives the next question its turn in the transaction that ends the one before', async () => {
  script.push(says('第一个回答'))
  const { session_id, chat_id } = (await ask('你好').answer).body
  // The opening question has been counted already; without this, `isAsked(1)` would hold before
  // the slow one reached the model.
  asked.length = 0
  const first = ask('慢慢想', { session_id, chat_id })
  await isAsked(1)
  const second = ask('然后呢', { session_id, chat_id })
  await expect.poll(() => runs(second.id)).toMatchObject([{ status: 'queued' }])
  // Scripted before the cancel, since the cancel is what lets the queued question start.
  script.push(says('第二个回答'))
  await house.request(`POST /api/agent/runs/${first.id}/cancel`, owner)
  expect((await first.answer).status).toBe(503)
  expect((await second.answer).body.answer).toBe('第二个回答')
})

/** Hears the beginning of an answer and goes away, as a closed browser does. */
async function askAndLeave(question: string): Promise<void> {
  const headers = { authorization: `Bearer ${owner.token}`, 'x-workspace-id': owner.workspaceId }
  const response = await house.app.request('/api/agent/chat/stream', {
    method: 'POST',
    headers: { ...headers, 'content-type': 'application/json' },
    body: JSON.stringify({ question }),
  })
  const reader = response.body?.getReader()
  // One piece is read first, so that the stream has really begun when the reader leaves.
  await reader?.read()
  await reader?.cancel()
}

it('tells of a voucher draft that nobody waited for, with its conversation', async () => {
  const news = async () => (await house.request('GET /api/notifications', owner)).body.notifications
  script.push(calls('propose_journal_entry', payment()), says('请确认。'))
  const { body } = await ask('支付办公费 300 元').answer
  expect(body.action_plan.status).toBe('pending')
  // The counterpart: whoever waited for the answer has seen the draft and gets no notification.
  expect(await news()).toEqual([])

  // A placeholder. The promise below replaces it as soon as it is constructed, so the call to
  // `speak()` further down releases the proposal, and does so only after the reader has gone.
  let speak = () => {}
  const proposal = calls('propose_journal_entry', payment())
  script.push(new Promise((done) => (speak = () => done(proposal))), says('请确认。'))
  await askAndLeave('支付办公费 300 元')
  speak()
  await expect.poll(news).toHaveLength(1)
  const [{ type, content, metadata }] = await news()
  expect({ type, content }).toEqual({ type: 'ai_bookkeeping_complete', content: '2026-12-23 支付办公费' })
  // The notification leads back to the conversation: its `conversation_id` is used here as the id
  // of a session.
  const { session } = (await house.request(`GET /api/agent/sessions/${metadata.conversation_id}`, owner)).body
  expect(session.messagesHistory.at(-1).actionPlan.status).toBe('pending')
})

it('can be stopped from the moment that the question is stored, before any word has come', async () => {
  const sent = { question: '慢慢想', idempotency_key: crypto.randomUUID() }
  const stream = house.request('POST /api/agent/chat/stream', owner, sent)
  const cancel = () => house.request(`POST /api/agent/runs/${sent.idempotency_key}/cancel`, owner)
  // The cancel itself is repeated every millisecond until it is accepted. A run that isn't stored
  // yet can't be cancelled, so the first 200 falls close to the moment of storing.
  await expect.poll(async () => (await cancel()).status, { interval: 1 }).toBe(200)
  expect((await stream).body).toContain('"error":"已取消"')
  const { run } = (await house.request(`GET /api/agent/runs/${sent.idempotency_key}`, owner)).body
  expect(run).toMatchObject({ status: 'cancelled', response_data: null })
  const { session } = (await house.request(`GET /api/agent/sessions/${run.session_id}`, owner)).body
  // The question stays in the history, and no empty or partial answer is added to it.
  expect(session.messagesHistory).toMatchObject([{ role: 'user' }])
})

it('leaves nobody listening when the conversation is gone before its answer', async () => {
  const { database } = house.service
  const { subscribe } = database
  let listeners = 0
  // Wraps the real `subscribe` to count those listening: one more on entry, one less when the
  // returned function is called. The wrapper still passes both calls on, so signals arrive as
  // usual.
  database.subscribe = (...wanted) => {
    listeners++
    const leave = subscribe(...wanted)
    return () => {
      listeners--
      leave()
    }
  }
  asked.length = 0
  const { id, answer } = ask('慢慢想')
  await isAsked(1)
  expect(listeners).toBe(2)
  // Goes straight to the database, past the service, so the signal that makes the waiting request
  // look again is sent by hand below.
  await house.superuser.query(
    'delete from agent_sessions where id = (select session_id from agent_runs where id = $1)',
    [id],
  )
  await house.superuser.query(`select pg_notify('signals', 'agent run ' || $1)`, [id])
  expect((await answer).status).toBe(404)
  await expect.poll(() => listeners).toBe(0)
  // The house is shared, so the tests that follow need the original back.
  database.subscribe = subscribe
})

it('goes on at once with what a process was working on that has ended without a word', async () => {
  asked.length = 0
  const sent = ask('慢慢想')
  await isAsked(1)
  script.push(says('想好了'))
  // A second service object with the same members, hence the same database: it plays the process
  // that takes over.
  const other = { ...house.service }
  // This mark isn't the one that holds the run, so the run has to stay running and leased. Only
  // the call with `ownMark` may move it on, and the request that was already waiting then gets the
  // answer.
  await takeOver(other, toolbox, ['00000000'])
  expect(await runs(sent.id)).toMatchObject([{ status: 'running', is_free: false }])
  await takeOver(other, toolbox, [ownMark])
  expect((await sent.answer).body.answer).toBe('想好了')
})

it('hands its work on when the process ends: at once, without a failure, and whoever waits is told', async () => {
  asked.length = 0
  // The returned function ends this process's part in the work; awaiting it means that the runs
  // have been handed on.
  const leave = keepRunsGoing(house.service, toolbox)
  const sent = ask('慢慢想')
  const stream = house.request('POST /api/agent/chat/stream', owner, { question: '也慢慢想' })
  await isAsked(2)
  await leave()
  expect(await sent.answer).toMatchObject({ status: 503, body: { code: 'SERVICE_RESTARTING' } })
  expect((await stream).body).not.toContain('done')
  // Still `running`, as the run isn't over, but with its lease already due, so that another
  // process needn't wait for it to lapse. `tries` stays 0: a restart doesn't use up an attempt.
  expect(await runs(sent.id)).toMatchObject([{ status: 'running', tries: 0, is_free: true }])

  // A question that still arrives waits for the next process too.
  const late = ask('还在吗')
  expect((await late.answer).status).toBe(503)
  expect(await runs(late.id)).toMatchObject([{ status: 'running', tries: 0 }])

  // A signal that nobody aborts, for the process that comes next.
  const { signal } = new AbortController()
  // One answer is scripted and one run worked at a time, so neither run can take the other's
  // answer.
  for (const id of [sent.id, late.id]) {
    script.push(says('想好了'))
    await work(house.service, toolbox, { workspaceId: owner.workspaceId, id }, signal)
  }
  expect(await runs(sent.id, late.id)).toMatchObject([{ status: 'completed' }, { status: 'completed' }])
})
