/*
 * Tries the conversation and folder routes by requests to a test house whose model answers from a
 * script. House, owner and one specialist are shared by the tests, and what they create stays, so
 * some expectations on whole lists hold only in this order. Tests that need an empty list to begin
 * with make a member of their own.
 */
import { expect, it } from 'vitest'
import { type Caller, openHouse } from '../../testing/house.ts'
import { calls, payment, says, scriptedModel } from '../../testing/scripted-model.ts'

/**
 * The function gives the answer for questions that no test has scripted; what is pushed to
 * `script` is meant for the next ones.
 */
const { script, asked, settings } = await scriptedModel(() => says('好的。'))
const house = await openHouse(settings)
const owner = await house.owner()
const person = await house.memberOf(owner.workspaceId, 'finance_specialist')

/**
 * Time moves on before each request, so conversations made one after another sort by age and not
 * by their ids.
 */
const create = async (caller: Caller, custom_name?: string, more: object = {}): Promise<string> => {
  house.later(1000)
  return (await house.request('POST /api/agent/sessions', caller, { custom_name, ...more })).body.session.id
}
const list = async (caller: Caller, query = '') =>
  (await house.request(`GET /api/agent/sessions?${query}`, caller)).body
const names = async (caller: Caller, query = '') =>
  (await list(caller, query)).items.map(
    ({ customName, sessionName }: Record<string, string>) => customName ?? sessionName,
  )
/**
 * A new key each time, so that a repeated question counts as another one and not as a retry.
 */
const ask = async (caller: Caller, question: string, session_id?: string) =>
  house.request('POST /api/agent/chat', caller, { question, session_id, idempotency_key: crypto.randomUUID() })

it('shows every conversation once, page by page, the pinned ones first whatever their age', async () => {
  const member = await house.memberOf(owner.workspaceId, 'finance_specialist')
  const [first, , third] = [await create(member, '一'), await create(member, '二'), await create(member, '三')]
  await create(member, '四')
  for (const id of [first, third]) await house.request(`PATCH /api/agent/sessions/${id}/pin`, member, { pinned: true })
  const seen: string[] = []
  // The empty string stands for the first page and adds no cursor to the address; null from the
  // server ends the loop.
  for (let cursor: string | null = ''; cursor !== null; ) {
    const page = await list(member, `page_size=1${cursor && `&cursor=${encodeURIComponent(cursor)}`}`)
    seen.push(...page.items.map(({ customName }: { customName: string }) => customName))
    cursor = page.pagination.next_cursor
  }
  // Pinned are 一 and 三, newest first, then the rest, newest first. Pinning doesn't count as
  // activity, or 四 and 二 would still follow but the pinned pair could change places.
  expect(seen).toEqual(['三', '一', '四', '二'])
  // The second has the right three parts, but Postgres knows no year 0, so it has to be refused as
  // bad input instead of failing in the query.
  for (const cursor of ['x', `true 0000-01-01T00:00:00Z ${owner.id}`]) {
    const address = `GET /api/agent/sessions?cursor=${encodeURIComponent(cursor)}`
    expect((await house.request(address, member)).status).toBe(422)
  }
})

it('names a conversation by its first question, and finds it by either name', async () => {
  const id = await create(person)
  expect((await list(person)).items[0]).toMatchObject({ sessionName: null, runState: 'idle', jurisdiction: 'CN' })
  await ask(person, '进项税额\n怎么抵扣', id)
  await ask(person, '再问一句', id)
  const body = { custom_name: ' 增值税 VAT ' }
  const { session } = (await house.request(`PATCH /api/agent/sessions/${id}/rename`, person, body)).body
  // The line break in the first question became a space, the second question didn't rename
  // anything, and the custom name lost its outer spaces.
  expect(session).toMatchObject({ sessionName: '进项税额 怎么抵扣', customName: '增值税 VAT', totalTurns: 2 })
  // The three searches cover another letter case, the name taken from the question, and a text
  // with a space in it.
  for (const search of ['vat', '抵扣', '税 VAT'])
    expect(await names(person, `search=${search}`)).toEqual(['增值税 VAT'])
  // %25 arrives as a percent sign, which would match everything if it reached the pattern as a
  // wildcard.
  expect(await names(person, 'search=%25')).toEqual([])
  expect(await names(person, 'run_state=completed&source=cloud')).toEqual(['增值税 VAT'])
  expect(await names(person, 'source=local')).toEqual([])
})

it('keeps conversations in folders, which let them go when they are removed', async () => {
  const folder = async (name: string, sort_order?: number) =>
    (await house.request('POST /api/agent/session-folders', person, { name, sort_order })).body.folder.id
  // The folder with the higher sort_order is made first, so the expected order can't come from the
  // time of creation.
  const [late, early] = [await folder('年报', 2), await folder('日常', 1)]
  const folders = async () => (await house.request('GET /api/agent/session-folders', person)).body.folders
  expect((await folders()).map(({ name }: { name: string }) => name)).toEqual(['日常', '年报'])
  const id = await create(person, '归类', { folder_id: late })
  const move = (caller: Caller, folder_id: string | null) =>
    house.request(`PATCH /api/agent/sessions/${id}/move`, caller, { folder_id })
  expect((await move(person, early)).body.session.folderId).toBe(early)
  await house.request(`PATCH /api/agent/session-folders/${early}`, person, { name: '每天' })
  expect((await house.request(`DELETE /api/agent/session-folders/${early}`, person)).status).toBe(200)
  expect((await list(person, 'search=归类')).items[0].folderId).toBeNull()
  expect((await move(person, early)).status).toBe(404)
  // Null asks for no folder, so this 404 can only come from the conversation, which isn't the
  // owner's.
  expect((await move(owner, null)).status).toBe(404)
})

it('counts the conversations of each folder and lists them apart, pinned ones above all folders', async () => {
  const member = await house.memberOf(owner.workspaceId, 'finance_specialist')
  const { folder } = (await house.request('POST /api/agent/session-folders', member, { name: '税务' })).body
  const inside = { folder_id: folder.id }
  const [pinned, archived] = [await create(member, '固定', inside), await create(member, '归档', inside)]
  for (const name of ['甲', '乙']) await create(member, name, inside)
  await create(member, '散')
  await house.request(`PATCH /api/agent/sessions/${pinned}/pin`, member, { pinned: true })
  await house.request(`PATCH /api/agent/sessions/${archived}/archive`, member)
  // The pinned one is missing although its folder_id is set, and the archived one because the list
  // shows active conversations unless told otherwise.
  expect(await names(member, `folder_id=${folder.id}`)).toEqual(['乙', '甲'])
  expect(await names(member, 'folder_id=none')).toEqual(['固定', '散'])
  const listed = (await house.request('GET /api/agent/session-folders', member)).body
  // The pinned conversation is counted nowhere: folder_id=none lists two, yet unfiled_count is 1.
  expect(listed).toMatchObject({ folders: [{ name: '税务', sessionCount: 2 }], unfiled_count: 1 })
})

it('archives, restores and deletes several at once: only what belongs to the person, and says which', async () => {
  const [mine, archived, foreign] = [await create(person, '甲'), await create(person, '乙'), await create(owner, '丙')]
  expect((await house.request(`PATCH /api/agent/sessions/${archived}/archive`, person)).body.status).toBe('archived')
  const batch = async (action: string) =>
    (await house.request('POST /api/agent/sessions/batch', person, { action, session_ids: [mine, archived, foreign] }))
      .body
  // Of three ids one is already archived and one belongs to the owner, which leaves one to change.
  // Neither is an error.
  expect(await batch('archive')).toMatchObject({ affected_session_ids: [mine], affected_count: 1 })
  expect(await names(person, 'state=archived')).toEqual(['乙', '甲'])
  expect(await batch('restore')).toMatchObject({ affected_count: 2 })
  expect(await batch('delete')).toMatchObject({ affected_count: 2 })
  expect(await names(owner)).toEqual(['丙'])
  expect((await house.request(`DELETE /api/agent/sessions/${foreign}`, person)).status).toBe(404)
})

it('ends the answers of a conversation that is deleted, and whoever waits for them hears it', async () => {
  asked.length = 0
  const id = await create(person)
  // This answer never comes, so the run stays live until the deletion ends it.
  script.push(new Promise(() => {}))
  const waiting = ask(person, '慢慢想', id)
  // Only once the model has been asked is the first run surely under way, and the next question
  // has to queue behind it.
  await expect.poll(() => asked.length).toBe(1)
  const question = { question: '排队', session_id: id, idempotency_key: crypto.randomUUID() }
  const stream = house.request('POST /api/agent/chat/stream', person, question)
  await expect.poll(() => names(person, 'run_state=active')).toEqual(['慢慢想'])
  const count = async () => (await house.superuser.query('select from agent_runs where session_id = $1', [id])).rowCount
  await expect.poll(count).toBe(2)
  expect((await house.request(`DELETE /api/agent/sessions/${id}`, person)).body.status).toBe('deleted')
  // The plain request can still answer with a status, while the stream tells it in its body. The
  // runs are gone together with their conversation.
  expect((await waiting).status).toBe(404)
  expect((await stream).body).toContain('会话已被删除')
  expect(await count()).toBe(0)
})

it('cancels what is still to be confirmed in a conversation that is deleted', async () => {
  const id = await create(person)
  script.push(calls('propose_journal_entry', payment()), says('请确认。'))
  const { body } = await ask(person, '支付办公费 300 元', id)
  // A second plan, made by the person through the tool itself and not by the model. Its draft id
  // is what ties it to the conversation.
  const changed = { ...payment('支付房租'), draftSessionId: body.draft_session_id }
  const own = await house.request('POST /api/agent/tools/propose_journal_entry/invoke', person, { arguments: changed })
  await house.request(`DELETE /api/agent/sessions/${id}`, person)
  for (const plan of [body.action_plan, own.body.action_plan]) {
    const answer = await house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, person)
    // A 409 with the plan in it, not a 404: plans outlive the conversation and stay readable as
    // cancelled.
    expect(answer).toMatchObject({ status: 409, body: { action_plan: { status: 'cancelled' } } })
  }
})
