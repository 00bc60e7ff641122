/*
 * Runs the queue of offline writes against a pretended service and checks what is sent, what goes
 * on waiting and what the log tells the user. Tests put writes into the store, set the answers
 * with `serve`, go online and then read the recorded requests and what `waiting` still finds.
 * Store, manager, tokens and current company are shared by the whole module, so they are set anew
 * before each test. The manager starts out offline, because a run begins when its network flag
 * changes to online.
 */
import '../testing/indexed-db.ts'
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { queryClient } from '../cache/client.ts'
import { storeWorkspaceId } from '../company/current-id.ts'
import { clearTokens, saveTokens } from '../request/tokens.ts'
import { accessToken, json, pathsOf, type SentRequest, serve } from '../testing/service.ts'
import { watchConnection } from './connection.ts'
import { keepAsNewVoucher, saveDraftVoucher } from './draft-vouchers.ts'
import { appOfflineStore as store } from './offline-store.ts'
import { syncErrors, syncLogs } from './sync-history.ts'
import { appSyncManager as manager } from './sync-manager.ts'

const draft = { description: '办公用品' }
/**
 * One day apart, so that `checkConflict`, which compares the parsed times, takes `newer` as later
 * than `old`.
 */
const old = '2026-12-01T00:00:00Z'
const newer = '2026-12-02T00:00:00Z'
/**
 * Filled by the latest `serve` whose result was assigned here; a new call starts a new list.
 */
let sent: SentRequest[]

beforeEach(async () => {
  // Retries pause for seconds, so the timers are faked. `Date` is not in the list and stays real.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval'] })
  localStorage.clear()
  await store.clear()
  void saveTokens(accessToken('li'), 'refresh')
  storeWorkspaceId('acme')
  sent = serve({})
  manager.setNetworkOnline(false)
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

/** Goes through a whole run, waits included. */
async function sync() {
  // Must be a change from offline: with the flag already set, `setNetworkOnline` returns at once
  // and no run starts.
  manager.setNetworkOnline(true)
  await vi.waitFor(() => expect(manager.getStatus()).toBe('syncing'))
  // The run's promise isn't handed out, so its status is watched while the clock moves on. A write
  // that keeps failing pauses for 2000, 4000 and 6000 ms, which makes 24 of these steps.
  while (manager.getStatus() === 'syncing') await vi.advanceTimersByTimeAsync(500)
}
/**
 * Asks without a company, so writes for each of them count. A created record has no id from the
 * service yet and reads as 'create ' with a trailing space.
 */
const waiting = async () =>
  (await store.getUnsyncedRecords('li')).map(({ action, data }) => `${action} ${data.id ?? ''}`)

/**
 * Goes straight to the store, without a cached copy of the record. `checkConflict` then knows no
 * earlier version and the write is sent without a GET before it.
 */
const queueUpdate = (id: string, more = {}) =>
  store.saveOfflineRecord({
    type: 'journal_entry',
    action: 'update',
    data: { id, ...more },
    workspaceId: 'acme',
    userId: 'li',
  })

it('sends what was written offline in order, once, and to the company it was written for', async () => {
  await saveDraftVoucher(draft)
  // The current company changes between the two writes and is still 'other' during the run. The
  // first must go to 'acme' all the same, so the header has to come from the record.
  storeWorkspaceId('other')
  await saveDraftVoucher({ description: '差旅费' })
  sent = serve({ 'POST /api/journal-entries': () => json({ id: 'v1' }) })
  await sync()
  expect(sent.map(({ body, headers }) => [headers.get('x-workspace-id'), body])).toEqual([
    ['acme', { ...draft, workspace_id: 'acme' }],
    ['other', { description: '差旅费', workspace_id: 'other' }],
  ])
  expect(new Set(sent.map(({ headers }) => headers.get('idempotency-key'))).size).toBe(2)
  // A second run finds nothing unsynced, so the count stays at two.
  await manager.syncAll()
  expect(sent).toHaveLength(2)
})

it.each([
  [
    'lost',
    () => {
      throw new TypeError('Failed to fetch')
    },
  ],
  ['the sign-in page of a hotel network', () => new Response('<html>', { status: 200 })],
])('keeps a voucher whose answer was %s, and sends the very same request again', async (_, fail) => {
  // Online from the start, so the first attempt is made by the save itself and the voucher is
  // queued after it fails.
  manager.setNetworkOnline(true)
  const attempts: SentRequest[] = []
  serve({
    'POST /api/journal-entries': (request) => {
      attempts.push(request)
      return attempts.length === 1 ? fail() : json({ id: 'v1' })
    },
    'GET /health': () => json({}),
  })
  expect(await saveDraftVoucher(draft)).toMatchObject({ isQueued: true })
  // No run is started by hand here; `waitFor` moves the faked timers on until the queue has
  // emptied itself.
  await vi.waitFor(async () => expect(await waiting()).toEqual([]))
  const [first, second] = attempts.map(({ headers, body }) => ({ key: headers.get('idempotency-key'), body }))
  expect(second).toEqual(first)
})

it('sends a voucher again under the same key where the browser keeps nothing', async () => {
  manager.setNetworkOnline(true)
  // The store can write nothing, so the failed save can't be queued and the form gets the error.
  // The key has to be remembered outside the store.
  const put = vi.spyOn(store, 'put').mockRejectedValue(new Error('no room'))
  const answers = [() => Promise.reject(new TypeError('Failed to fetch')), () => json({ id: 'v1' }), () => json({})]
  sent = serve({ 'POST /api/journal-entries': () => answers.shift()?.() ?? json({}) })
  await expect(saveDraftVoucher(draft)).rejects.toThrow('Failed to fetch')
  await saveDraftVoucher(draft)
  await saveDraftVoucher(draft)
  put.mockRestore()
  const [lost, again, next] = sent.map(({ headers }) => headers.get('idempotency-key'))
  expect(again).toBe(lost)
  // Once the second attempt has been answered, the same content is a new voucher and needs a key
  // of its own.
  expect(next).not.toBe(lost)
})

it('hands a refusal back to the form instead of queueing it', async () => {
  manager.setNetworkOnline(true)
  serve({ 'POST /api/journal-entries': () => json({ code: 'VOUCHER_UNBALANCED', message: '借贷不平衡' }, 422) })
  await expect(saveDraftVoucher(draft)).rejects.toMatchObject({ status: 422 })
  expect(await waiting()).toEqual([])
})

it('changes a draft that still waits, and follows one that the service may already have', async () => {
  const first = await saveDraftVoucher(draft)
  if (!first.isQueued) throw new Error('must wait')
  await saveDraftVoucher({ description: '改过' }, { id: first.id })
  // One entry, not two: the second save has rewritten the waiting create.
  expect(await waiting()).toEqual(['create '])

  // Does what `syncRecord` does just before sending. The create may now have been carried out, so
  // its content is fixed and the next edit becomes an update of its own.
  await store.change(first.id, (record) => ({ ...record, wasSent: true }))
  await saveDraftVoucher({ description: '又改' }, { id: first.id })
  sent = serve({
    'POST /api/journal-entries': () => json({ id: 'v1', updated_at: old }),
    'GET /api/journal-entries/v1': () => json({ id: 'v1', updated_at: old }),
    'PUT /api/journal-entries/v1': () => json({ id: 'v1', updated_at: newer }),
  })
  await sync()
  // The update was queued before the service had named the voucher. `settle` puts 'v1' in place of
  // the queue's id, which is why the second body carries it. The GET left out here is the version
  // check: `old` against `old` is no conflict.
  expect(sent.filter(({ method }) => method !== 'GET').map(({ body }) => body)).toEqual([
    { description: '改过', workspace_id: 'acme' },
    { description: '又改', id: 'v1' },
  ])
})

it('lets a draft that was refused be put right, and tells the form what the service says', async () => {
  const { id } = (await saveDraftVoucher(draft)) as { id: string }
  serve({ 'POST /api/journal-entries': () => json({ code: 'PERIOD_CLOSED', message: '已结账' }, 409) })
  await sync()
  // The refusal has set `wasSent` back to false, so this edit changes the create itself. The
  // manager is online since `sync`, and the form hears the 409 at once.
  await expect(saveDraftVoucher({ description: '仍不行' }, { id })).rejects.toMatchObject({ status: 409 })
  expect(await waiting()).toEqual(['create '])
  sent = serve({ 'POST /api/journal-entries': () => json({ id: 'v1' }) })
  expect(await saveDraftVoucher({ description: '改过' }, { id })).toMatchObject({ voucher: { id: 'v1' } })
  expect(sent.map(({ body }) => body)).toEqual([{ description: '改过', workspace_id: 'acme' }])
  expect(await waiting()).toEqual([])
})

it('holds back later changes of a record whose earlier one failed', async () => {
  await queueUpdate('v1', { description: 'first' })
  await queueUpdate('v1', { description: 'second' })
  await queueUpdate('v2')
  sent = serve({
    'PUT /api/journal-entries/v1': () => json({ code: 'INTERNAL_ERROR', message: '服务暂时出现问题' }, 500),
    'PUT /api/journal-entries/v2': () => json({}),
  })
  await sync()
  // One attempt and three retries, each with the first change. The second isn't tried in this run:
  // sent after a failure of the first, it would be overwritten when the first goes out later.
  expect(sent.filter(({ path }) => path.endsWith('v1')).map(({ body }) => body)).toEqual(
    Array(4).fill({ id: 'v1', description: 'first' }),
  )
  expect(await waiting()).toEqual(['update v1', 'update v1'])
  // Counts failed runs, not attempts: four requests make one entry.
  expect(syncErrors('li')).toMatchObject([{ retryCount: 1, error: '服务暂时出现问题' }])

  serve({ 'PUT /api/journal-entries/v1': () => json({}) })
  // Back to offline, so that `sync` can start another run.
  manager.setNetworkOnline(false)
  await sync()
  expect(await waiting()).toEqual([])
  expect(syncErrors('li')).toEqual([])
})

// The last two columns are the requests sent and the writes left. 422 isn't repeated, 429 is tried
// 1 + 3 times, and a 404 on a deletion counts as success, since the record is gone.
it.each([
  ['a refused write once per run', 'update', 422, 1, 1],
  ['a write that met too many others again', 'update', 429, 4, 1],
  ['a deletion of what is gone as done', 'delete', 404, 1, 0],
] as const)('takes %s', async (_, action, status, attempts, left) => {
  await store.saveOfflineRecord({ type: 'account', action, data: { id: 'a' }, workspaceId: 'acme', userId: 'li' })
  const answer = () => json({ code: 'REFUSED', message: '不行' }, status)
  sent = serve({ 'PATCH /api/accounts/a': answer, 'DELETE /api/accounts/a': answer })
  await sync()
  expect(sent).toHaveLength(attempts)
  expect(await waiting()).toHaveLength(left)
})

/** A voucher on the service, which takes only changes of its present version. */
function versioned(id: string, version: string) {
  // Keys of changes already made. A repeated key is answered with success even though its
  // `updated_at` is out of date by then.
  const isCarriedOut = new Set<string | null>()
  return {
    [`GET /api/journal-entries/${id}`]: () => json({ id, updated_at: version }),
    [`PUT /api/journal-entries/${id}`]: ({ headers, body }: SentRequest) => {
      const key = headers.get('idempotency-key')
      const isCurrent = (body as { updated_at: string }).updated_at === version
      if (!isCarriedOut.has(key) && !isCurrent) {
        return json({ code: 'CHANGED_MEANWHILE', message: '凭证已被其他人修改' }, 409)
      }
      isCarriedOut.add(key)
      // From here a change that still carries the old version is refused, unless its key is known.
      version = newer
      return json({ id, updated_at: newer })
    },
  }
}

const edit = (id: string) => saveDraftVoucher({ ...draft, updated_at: old }, { id, updated_at: old })

it("gives way to somebody else's newer change, but not to its own earlier one", async () => {
  await edit('v1')
  await edit('v1')
  await edit('v2')
  sent = serve({ ...versioned('v1', old), ...versioned('v2', newer) })
  await sync()
  // The first edit of v1 moves the service to `newer`, and `settle` writes that version into the
  // second, so both are taken. For v2 the check finds `newer` against the known `old`, and no PUT
  // is made.
  expect(pathsOf(sent).filter((path) => path.startsWith('PUT'))).toHaveLength(2)
  expect(syncLogs('li').map(({ status }) => status)).toEqual(['success', 'success', 'conflict'])
  expect(await waiting()).toEqual([])
})

it('knows its own change again when the answer was lost', async () => {
  manager.setNetworkOnline(true)
  const service = versioned('v1', old)
  let isLost = false
  serve({
    ...service,
    'PUT /api/journal-entries/v1': async (request) => {
      // The change is carried out before the answer gets lost, so the service already stands at
      // `newer`. A version check would now mistake this change for somebody else's; `wasSent`
      // skips it, and the key gets the repeat accepted.
      const answer = service['PUT /api/journal-entries/v1']?.(request) ?? json({}, 500)
      if (isLost) return answer
      isLost = true
      throw new TypeError('Failed to fetch')
    },
    'GET /health': () => json({}),
  })
  expect(await edit('v1')).toMatchObject({ isQueued: true })
  await vi.waitFor(async () => expect(await waiting()).toEqual([]))
  expect(syncLogs('li').map(({ status }) => status)).toEqual(['success'])
})

it('makes a new voucher of a change that had to give way, once', async () => {
  // The number reaches the log by way of the cached copy, which `giveWay` prefers to the
  // description.
  await saveDraftVoucher({ ...draft, updated_at: old }, { id: 'v1', updated_at: old, entry_number: '记-1' })
  serve(versioned('v1', newer))
  await sync()
  const [conflict] = syncLogs('li')
  expect(conflict).toMatchObject({ status: 'conflict', subject: '凭证 记-1' })
  manager.setNetworkOnline(false)
  // Two tabs may both offer the button for the same conflict; one voucher must come of it.
  for (const _ of ['this tab', 'another']) await keepAsNewVoucher(conflict?.recordId ?? '')
  sent = serve({ 'POST /api/journal-entries': () => json({ id: 'v3' }) })
  await sync()
  // Neither the id nor `updated_at` of the old voucher may go along with a new one.
  expect(sent.map(({ body }) => body)).toEqual([{ ...draft, workspace_id: 'acme' }])
})

it('sends nothing for a visitor or for the next person on the computer', async () => {
  await queueUpdate('v1')
  clearTokens()
  // Going online starts a run, which ends at once because nobody is signed in. The next one looks
  // for writes of 'wang', and those of 'li' stay where they are.
  manager.setNetworkOnline(true)
  void saveTokens(accessToken('wang'), 'refresh')
  await manager.syncAll()
  expect(sent).toEqual([])
  expect(await waiting()).toEqual(['update v1'])
})

it('takes a sign-in, and later any answer, as news that the service is back', async () => {
  serve({ 'GET /health': () => json({}) })
  const stop = watchConnection()
  expect(manager.isNetworkOnline()).toBe(true)
  manager.setNetworkOnline(false)
  await queryClient.fetchQuery({ queryKey: ['accounts'], queryFn: async () => [] })
  await vi.waitFor(() => expect(manager.isNetworkOnline()).toBe(true))
  stop()
})
