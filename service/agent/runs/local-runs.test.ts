/*
 * Follows runs whose answer is made on the person's own machine: they are admitted with a token,
 * then renewed and reported with nothing but the run's secret. The tests play that machine through
 * the HTTP routes, and call `work` themselves where the engine should look at a run again. They
 * share one house whose clock is moved by hand, so the test that moves it by a day stands last.
 */
import { expect, it } from 'vitest'
import { toolbox } from '../../routes.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { payment } from '../../testing/scripted-model.ts'
import { work } from './engine.ts'

const house = await openHouse()
const owner = await house.owner()

/**
 * Each call is a new run unless `more` brings a key of its own.
 */
const admit = (caller: Caller, more: object = {}) =>
  house.request('POST /api/local-agent/runs', caller, {
    question: '这个文件夹里有什么',
    idempotency_key: crypto.randomUUID(),
    ...more,
  })
/** As the shell sends it: without anybody's token. */
const report = (run: { run_id: string; secret: string }, outcome: object, workspace_id = owner.workspaceId) =>
  house.request(`POST /api/local-agent/runs/${run.run_id}/outcome`, undefined, {
    workspace_id,
    secret: run.secret,
    ...outcome,
  })
const messages = async (caller: Caller, { session_id }: { session_id: string }) =>
  (await house.request(`GET /api/agent/sessions/${session_id}`, caller)).body.session.messagesHistory

it('keeps the first outcome of a run, also when the person’s token has died meanwhile', async () => {
  const anna = await house.memberOf(owner.workspaceId, 'finance_specialist')
  const key = { idempotency_key: crypto.randomUUID() }
  const { body: run } = await admit(anna, key)
  expect(run).toMatchObject({ run_id: key.idempotency_key, jurisdiction: 'CN' })
  expect(run.messages[0].content).toContain('今天是 2026-12-23')
  expect(run.tools.map(({ name }: { name: string }) => name)).toContain('propose_journal_entry')
  // Repeating the admission with the same key returns the same run and the same secret, as after a
  // lost response. Another person with that key gets a conflict, and a second run in the same
  // conversation is refused while the first is open.
  expect((await admit(anna, key)).body).toMatchObject({ run_id: run.run_id, secret: run.secret })
  expect((await admit(owner, key)).status).toBe(409)
  expect((await admit(anna, { session_id: run.session_id })).body.code).toBe('CHAT_BUSY')

  const completed = { status: 'completed', answer: '有两份合同。' }
  // A wrong secret and a wrong workspace both look like a run that doesn't exist.
  expect((await report({ ...run, secret: 'guessed' }, completed)).status).toBe(404)
  expect((await report(run, completed, (await house.owner()).workspaceId)).status).toBe(404)
  // Ends all of her sessions, so what follows can rest on the secret alone.
  await house.superuser.query('update sessions set ended_at = now() where user_id = $1', [anna.id])
  // Sent together on purpose: both callers have to hear the same outcome, and the rows below show
  // that the answer was stored once.
  const answers = await Promise.all([report(run, completed), report(run, completed)])
  expect(answers.map(({ body }) => body)).toEqual(Array(2).fill({ ...completed, error: null }))
  // A later report is answered with what is stored, not with what it says.
  expect((await report(run, { status: 'failed', error: '晚了' })).body).toEqual({ ...completed, error: null })
  const { rows } = await house.superuser.query(
    'select content from agent_messages where run_id = $1 order by position',
    [run.run_id],
  )
  expect(rows.map(({ content }) => content)).toEqual(['这个文件夹里有什么', '有两份合同。'])
})

it('shows a plan as the service has it, and only one of the same person', async () => {
  const invoke = async (caller: Caller) => {
    const { body } = await house.request('POST /api/agent/tools/propose_journal_entry/invoke', caller, {
      arguments: payment(),
    })
    return body.action_plan.id
  }
  const stranger = await house.memberOf(owner.workspaceId, 'finance_specialist')
  // The same steps with two makers of the plan. The run is the owner's, so the stranger's plan is
  // left out of the message although its id exists.
  for (const [caller, status] of [
    [owner, 'pending'],
    [stranger, undefined],
  ] as const) {
    const { body: run } = await admit(owner)
    await report(run, { status: 'completed', answer: '请确认。', action_plan_id: await invoke(caller) })
    expect((await messages(owner, run)).at(-1).actionPlan?.status).toBe(status)
  }
})

it('goes on with the next question once the machine has fallen silent, and still takes its outcome for a day', async () => {
  const { body: run } = await admit(owner)
  const { body: other } = await admit(owner)
  // Not awaited: it stays queued behind the local run until that one is given up.
  const next = house.request('POST /api/agent/chat', owner, { question: '你好', session_id: run.session_id })
  const leaving = new AbortController()
  // Lets the engine look at a run as it would by itself; what it returns is the next turn, if
  // there is one.
  const goOn = ({ run_id: id }: { run_id: string }) =>
    work(house.service, toolbox, { workspaceId: owner.workspaceId, id }, leaving.signal)
  const status = async () => (await house.request(`GET /api/agent/runs/${run.run_id}`, owner)).body.run.status
  const renew = (secret: string) =>
    house.request(`POST /api/local-agent/runs/${run.run_id}/lease`, undefined, {
      workspace_id: owner.workspaceId,
      secret,
    })
  const waiting = `select 1 from agent_runs where session_id = $1 and status = 'queued'`
  await expect.poll(async () => (await house.superuser.query(waiting, [run.session_id])).rowCount).toBe(1)
  expect((await renew('guessed')).status).toBe(404)
  // Five minutes in all, renewed every minute: the engine looks each time and has to leave the run
  // alone.
  for (let minute = 0; minute < 5; minute++) {
    house.later(60_000)
    expect((await renew(run.secret)).status).toBe(200)
    await goOn(run)
  }
  expect(await status()).toBe('running')

  house.later(150_000)
  // This run is given up as well, and is kept for the last check, where its day is over.
  await goOn(other)
  const turn = await goOn(run)
  if (!turn) throw new Error('nobody has the next turn')
  await work(house.service, toolbox, turn, leaving.signal)
  expect((await next).status).toBe(200)
  // Given up, so the next question could be answered; the outcome below is still accepted and
  // turns this failure into a completed run.
  expect(await status()).toBe('failed')

  const completed = { status: 'completed', answer: '有两份合同。' }
  expect((await report(run, completed)).body).toEqual({ ...completed, error: null })
  const told = (await messages(owner, run)).map(({ content }: { content: string }) => content)
  // The late answer stands before the next question, where it belongs, and not where its time of
  // arrival would put it.
  expect(told.slice(0, 3)).toEqual(['这个文件夹里有什么', '有两份合同。', '你好'])
  // The clock is already 7.5 minutes past the admission (5 × 60 s + 150 s), so one more day lies
  // beyond the 24 hours and the run stays failed.
  house.later(86_400_000)
  expect((await report(other, completed)).body).toMatchObject({ status: 'failed', error: expect.any(String) })
})
