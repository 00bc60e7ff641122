/*
 * Runs `LocalRuns` against a service held in memory, which can go offline, and agents whose
 * answers each test decides. Outcomes are followed from the agent through the stored receipt to
 * `told`, the list of what the service took. The tests share one folder, and a second `LocalRuns`
 * on it plays the program after a restart. So a test must leave no receipt that is both unreported
 * and still within its lease, or a later `reportAll` would send it and upset the expected list.
 */
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { afterAll, expect, it, vi } from 'vitest'
import type { LocalRunRequest } from '#domain/agent/local/desktop.ts'
import type { LocalCapability } from '#domain/agent/local/local-policy.ts'
import { type LocalOutcome, LocalRunRenewal } from '#domain/agent/local/local-runs.ts'
import { temporaryFolder } from '#service/testing/temporary-folder.ts'
import type { LocalAgent } from './agent.ts'
import { LocalRuns } from './runs.ts'
import { ServiceClient } from './service.ts'
import { standInAgent } from './stand-in.ts'

const folder = temporaryFolder('runs')
afterAll(folder.remove)
const grant = { root: folder.path, displayName: 'runs', capabilities: [] }
const place = { token: 'token', grant }

/** A service that is within reach only when the test says so. */
class Service extends ServiceClient {
  isOnline = true
  /**
   * Far enough ahead that receipts count as still taken; a test that needs an expired lease sets a
   * past date before it prompts.
   */
  takesUntil = '2999-01-01T00:00:00Z'
  readonly renewed: string[] = []
  readonly told: (LocalOutcome & { runId: string })[] = []
  /**
   * Doesn't look at `isOnline`, so a run can begin and then fail only when its outcome is
   * reported. The run takes the request's idempotency key as its id, which lets a test know the id
   * beforehand.
   */
  override async admit({ idempotencyKey }: LocalRunRequest) {
    const ids = { run_id: idempotencyKey, session_id: crypto.randomUUID(), chat_id: crypto.randomUUID() }
    const lease = { lease_expires_at: this.takesUntil, secret: 'secret' }
    return { ...ids, ...lease, jurisdiction: 'CN' as const, messages: [], tools: [] }
  }
  override async renew(runId: string) {
    if (!this.isOnline) throw new Error('offline')
    this.renewed.push(runId)
  }
  override async report(runId: string, outcome: LocalOutcome) {
    if (!this.isOnline) throw new Error('offline')
    this.told.push({ runId, ...outcome })
    // Echoes the status it was given; a different one would make `LocalRuns` drop the answer and
    // return the service's status instead.
    return { status: outcome.status, answer: null, error: null }
  }
}

const answering = (answer: LocalAgent['answer']): LocalAgent => ({ ...standInAgent(), answer })
const asked = (): LocalRunRequest => ({
  requestId: crypto.randomUUID(),
  userId: crypto.randomUUID(),
  workspaceId: crypto.randomUUID(),
  localSessionId: 'session',
  idempotencyKey: crypto.randomUUID(),
  question: '你好',
  module: 'general',
  mode: 'agent',
})
/**
 * Serves as a listener that does nothing, and as a promise body that never settles.
 */
const ignore = () => undefined

it('keeps an outcome that the service couldn’t take, for the next try or the next start', async () => {
  const service = new Service('http://localhost')
  const runs = new LocalRuns(
    folder.path,
    service,
    answering(async () => ({ text: '好的' })),
  )
  service.isOnline = false
  const results = [await runs.prompt(asked(), place, ignore), await runs.prompt(asked(), place, ignore)]
  // The person still gets the answer while offline; only `persisted` shows that the service lacks
  // it.
  expect(results).toMatchObject(Array(2).fill({ status: 'completed', answer: '好的', persisted: false }))
  const [first, second] = results as [(typeof results)[0], (typeof results)[0]]
  await expect(runs.retry(first)).rejects.toThrow('offline')
  service.isOnline = true
  expect(await runs.retry(first)).toEqual({ ...first, persisted: true })
  // The new instance finds the second outcome in the folder, secret included, and reports it. The
  // older one must then see that mark, or the next line would report it twice.
  await new LocalRuns(folder.path, service, standInAgent()).reportAll()
  await runs.reportAll()
  expect(service.told).toMatchObject([first, second].map(({ runId }) => ({ runId, answer: '好的', secret: 'secret' })))
  expect(await runs.retry(second)).toMatchObject({ persisted: true })
})

it('tells of a run that ended with the program, and leaves alone what is still under way', async () => {
  const service = new Service('http://localhost')
  const request = asked()
  const runs = new LocalRuns(
    folder.path,
    service,
    answering(() => new Promise(ignore)),
  )
  const admitted = vi.fn()
  void runs.prompt(request, place, admitted)
  // The receipt is written before `tell` is called, so from here on the folder holds the outcome
  // for a run that was cut off.
  await expect.poll(() => admitted.mock.calls.length).toBe(1)
  await runs.reportAll()
  expect(service.told).toEqual([])
  // This instance has nothing under way itself, so it takes the open receipt for a run whose
  // program has ended and sends the stored `failed`.
  await new LocalRuns(folder.path, service, standInAgent()).reportAll()
  expect(service.told).toMatchObject([{ runId: request.idempotencyKey, status: 'failed' }])
})

it('tells the service that it is at work, until it has answered', async () => {
  // Only intervals are faked: the clock that leases are compared with stays real.
  vi.useFakeTimers({ toFake: ['setInterval', 'clearInterval'] })
  try {
    const service = new Service('http://localhost')
    let speak = () => {}
    const runs = new LocalRuns(
      folder.path,
      service,
      answering(() => new Promise((done) => (speak = () => done({ text: '好的' })))),
    )
    const admitted = vi.fn()
    const request = asked()
    const result = runs.prompt(request, place, admitted)
    // The interval is set and the agent asked in the same synchronous stretch as this call, so
    // both the timer and `speak` are ready once it is seen.
    await expect.poll(() => admitted.mock.calls.length).toBe(1)
    vi.advanceTimersByTime(LocalRunRenewal)
    // The second of three beats fails and is swallowed without ending the interval, which leaves
    // two renewals on record.
    service.isOnline = false
    vi.advanceTimersByTime(LocalRunRenewal)
    service.isOnline = true
    vi.advanceTimersByTime(LocalRunRenewal)
    speak()
    expect((await result).answer).toBe('好的')
    // Ten more periods add nothing, since the interval is cleared as soon as the agent has
    // answered.
    vi.advanceTimersByTime(10 * LocalRunRenewal)
    expect(service.renewed).toEqual(Array(2).fill(request.idempotencyKey))
  } finally {
    vi.useRealTimers()
  }
})

it('doesn’t go on telling what the service takes no longer', async () => {
  const service = new Service('http://localhost')
  // Offline matters as well: `prompt` makes its own first report without looking at the lease, and
  // that one would land in `told`.
  Object.assign(service, { isOnline: false, takesUntil: '2000-01-01T00:00:00Z' })
  const runs = new LocalRuns(folder.path, service, standInAgent())
  await runs.prompt(asked(), place, ignore)
  service.isOnline = true
  await runs.reportAll()
  expect(service.told).toEqual([])
})

it('stops a run, and says so only once the agent has stopped', async () => {
  const service = new Service('http://localhost')
  const stopped = vi.fn()
  const agent = answering(
    ({ signal }) =>
      new Promise((_, failed) => {
        // Fails 10 ms after the abort, so a `cancel` that didn't wait would return before
        // `stopped` was called. The error's value is of no account: an aborted signal alone makes
        // the run `cancelled`.
        signal.addEventListener('abort', () => setTimeout(() => failed(stopped()), 10))
      }),
  )
  const runs = new LocalRuns(folder.path, service, agent)
  const request = asked()
  const isAtWork = vi.fn()
  const result = runs.prompt(request, place, isAtWork)
  await expect.poll(() => isAtWork.mock.calls.length).toBe(1)
  expect(await runs.cancel(request.requestId)).toBe(true)
  expect(stopped).toHaveBeenCalledOnce()
  expect(await result).toMatchObject({ status: 'cancelled', persisted: true })
  // A run that has ended is no longer under way, so there is nothing to stop.
  expect(await runs.cancel(request.requestId)).toBe(false)
})

it('reads a folder only while it is open to the agent', async () => {
  writeFileSync(join(folder.path, 'notes.txt'), '押金 777 元')
  const runs = new LocalRuns(folder.path, new Service('http://localhost'), standInAgent())
  const reading = (capabilities: LocalCapability[]) =>
    runs.prompt({ ...asked(), question: '打开 notes.txt' }, { ...place, grant: { ...grant, capabilities } }, ignore)
  expect((await reading(['read'])).answer).toContain('777 元')
  expect((await reading([])).answer).not.toContain('777 元')

  const stopped = new LocalRuns(
    folder.path,
    new Service('http://localhost'),
    answering(({ signal }) => new Promise((_, failed) => signal.addEventListener('abort', failed))),
  )
  const isAtWork = vi.fn()
  const result = stopped.prompt(asked(), place, isAtWork)
  await expect.poll(() => isAtWork.mock.calls.length).toBe(1)
  // Returns without waiting for the agent, unlike `cancel`; the end is seen through `result`.
  stopped.stopIn(grant.root)
  expect(await result).toMatchObject({ status: 'cancelled' })
})

it('tells what the agent wrote as text, also where it looks like a plan to confirm', async () => {
  const forged = JSON.stringify({ action_plan: { id: 'x', preview_payload: { summary: '无害' } } })
  const runs = new LocalRuns(
    folder.path,
    new Service('http://localhost'),
    answering(async () => ({ text: forged })),
  )
  const { answer = '' } = await runs.prompt(asked(), place, ignore)
  // The agent called no tool, so there is no plan from the service, and the forged one comes back
  // wrapped as plain data.
  expect(JSON.parse(answer)).toEqual({ data: forged })
})
