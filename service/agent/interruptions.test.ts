/*
 * Interrupts runs of the assistant while the model is still thinking: by cancelling, by deleting
 * the conversation and by ending the process. A question for which `script` holds no answer stays
 * open, which gives a test time to step in; `asked` tells when the model has been reached. House,
 * script and `asked` are shared, so tests empty `asked` before they count.
 */
import { expect, it } from 'vitest'
import { toolbox } from '../routes.ts'
import { openHouse } from '../testing/house.ts'
import { says, scriptedModel } from '../testing/scripted-model.ts'
import { keepRunsGoing, work } from './engine.ts'

const { script, asked, settings } = await scriptedModel()
const house = await openHouse(settings)
const owner = await house.owner()

const ask = (question: string, more: object = {}) => {
  // The idempotency key becomes the id of the run, so a test can look the run up before any answer
  // has come.
  const sent = { question, idempotency_key: crypto.randomUUID(), ...more }
  return { id: sent.idempotency_key, answer: house.request('POST /api/agent/chat', owner, sent) }
}
const isAsked = (times: number) => expect.poll(() => asked.length, { timeout: 10_000 }).toBe(times)
/**
 * Whether a lease is over is measured by the clock of the house, not by that of the database.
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
  asked.length = 0
  const first = ask('慢慢想', { session_id, chat_id })
  await isAsked(1)
  const second = ask('然后呢', { session_id, chat_id })
  // The second question must be in the queue before the first is cancelled, or nothing would be
  // handed over.
  await expect.poll(() => runs(second.id)).toMatchObject([{ status: 'queued' }])
  // Pushed this late on purpose: any earlier, the first question could have taken this answer and
  // would no longer be there to cancel.
  script.push(says('第二个回答'))
  await house.request(`POST /api/agent/runs/${first.id}/cancel`, owner)
  expect((await first.answer).status).toBe(503)
  expect((await second.answer).body.answer).toBe('第二个回答')
})

it('leaves nobody listening when the conversation is gone before its answer', async () => {
  const { database } = house.service
  const { subscribe } = database
  let listeners = 0
  // Counts up with each subscription and down when it is left, and otherwise passes everything on
  // to the real one.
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
  await house.superuser.query(
    'delete from agent_sessions where id = (select session_id from agent_runs where id = $1)',
    [id],
  )
  // Wakes those who wait for the run; they look for it, find it gone and answer 404.
  await house.superuser.query(`select pg_notify('signals', 'agent run ' || $1)`, [id])
  expect((await answer).status).toBe(404)
  await expect.poll(() => listeners).toBe(0)
  // The house serves the next test too, so the real function goes back.
  database.subscribe = subscribe
})

it('hands its work on when the process ends: at once, without a failure, and whoever waits is told', async () => {
  asked.length = 0
  const leave = keepRunsGoing(house.service, toolbox)
  const sent = ask('慢慢想')
  const stream = house.request('POST /api/agent/chat/stream', owner, { question: '也慢慢想' })
  await isAsked(2)
  await leave()
  expect(await sent.answer).toMatchObject({ status: 503, body: { code: 'SERVICE_RESTARTING' } })
  expect((await stream).body).not.toContain('done')
  // Still `running`, but with its lease over and no try used up: another process may take it at
  // once.
  expect(await runs(sent.id)).toMatchObject([{ status: 'running', tries: 0, is_free: true }])

  // A question that still arrives waits for the next process too.
  const late = ask('还在吗')
  expect((await late.answer).status).toBe(503)
  expect(await runs(late.id)).toMatchObject([{ status: 'running', tries: 0 }])

  // Never aborted, so `work` can play the next process and finish what was left.
  const { signal } = new AbortController()
  for (const id of [sent.id, late.id]) {
    // One answer right before each run, so that none is left over or missing.
    script.push(says('想好了'))
    await work(house.service, toolbox, { workspaceId: owner.workspaceId, id }, signal)
  }
  expect(await runs(sent.id, late.id)).toMatchObject([{ status: 'completed' }, { status: 'completed' }])
})
