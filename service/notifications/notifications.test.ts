/*
 * Tries the news from end to end: notices are written or caused through the API, then looked for
 * in the lists, on real WebSockets, in mail and at a small HTTP server that stands in for the push
 * gateway. One house, one owner and one array of pushes serve all the tests. Each test therefore
 * makes its own members or companies where counts matter, and empties what was collected before
 * the step it wants to observe. What must not arrive can only be shown by waiting a moment and
 * finding nothing.
 */
import { once } from 'node:events'
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { afterAll, expect, it, vi } from 'vitest'
import { WebSocket } from 'ws'
import type { AppNotification } from '#domain/notifications/notification.ts'
import { familiesFor } from '../changes.ts'
import { signAccessToken } from '../core/access/tokens.ts'
import { changesIn } from '../core/database/changes.ts'
import { signal, signalText } from '../core/database/signals.ts'
import { runJobsDue } from '../core/jobs/jobs.ts'
import { type Notice, notify } from '../core/news/notify.ts'
import { jobs } from '../jobs.ts'
import { type Caller, openHouse, voucherOf } from '../testing/house.ts'
import { lastMail } from '../testing/people.ts'
import { listenForSockets } from '../testing/sockets.ts'
import { workspaceSocket } from './socket.ts'

const pushed: { token: string; title: string }[] = []
/**
 * Keeps the body of what is pushed and answers 410 when the last one was for the token 'gone',
 * otherwise 200. That lets a test see what becomes of a phone that the gateway no longer knows.
 */
const gateway = createServer((request, response) => {
  request.on('data', (data) => pushed.push(JSON.parse(String(data))))
  request.on('end', () => response.writeHead(pushed.at(-1)?.token === 'gone' ? 410 : 200).end())
}).listen(0, '127.0.0.1')
// Port 0 leaves the choice to the system, so the address can be read only once the server listens,
// and the house needs it to open.
await once(gateway, 'listening')
const { port } = gateway.address() as AddressInfo
afterAll(() => void gateway.close())

const house = await openHouse({ PUSH_URL: `http://127.0.0.1:${port}` })
const address = await listenForSockets(house, [workspaceSocket(familiesFor)])

const owner = await house.owner()

/**
 * Writes a notice straight through notify, in a transaction of its own. The given fields replace
 * the default type and title, and another time can be given to place news on a certain day.
 */
const tell = (people: Caller[], notice: Partial<Notice> = {}, now = house.clock.now) =>
  house.database.transact({}, (db) =>
    notify(
      db,
      people.map(({ id }) => id),
      { type: 'workspace_updated', title: '资料已更新', ...notice },
      now,
    ),
  )
const list = async (caller: Caller, query = ''): Promise<AppNotification[]> =>
  (await house.request(`GET /api/notifications${query}`, caller)).body.notifications
const unread = async (caller: Caller): Promise<number> =>
  (await house.request('GET /api/notifications/unread-count', caller)).body.count

/** A socket, what it has heard, which answers it was told to read anew, and the code that closed it. */
async function listen({ token, workspaceId }: Caller) {
  // The server accepts the connection before it judges the token, so even a refused listener sees
  // the socket open first and learns the reason from the closing code.
  const socket = new WebSocket(`${address}/ws/${workspaceId}?token=${token}`)
  const heard: string[] = []
  const changes: { families: string[]; requests?: string[] }[] = []
  socket.on('message', (data) => {
    const text = String(data)
    // Changes are parsed and kept apart; the rest stays as raw text, so that tests can compare
    // whole messages and aren't disturbed by the changes their own writes cause.
    if (text.includes('"changed"')) changes.push(JSON.parse(text))
    else heard.push(text)
  })
  // Set up before waiting for the opening, or a close that follows at once could be missed and the
  // promise would never settle.
  const closed = new Promise<number>((done) => socket.on('close', done))
  await once(socket, 'open')
  return { socket, heard, changes, closed }
}
const moment = () => new Promise((done) => setTimeout(done, 200))
/** However long it takes, and a moment for what mustn't follow. */
async function toHear(heard: string[]) {
  await vi.waitFor(() => expect(heard).not.toEqual([]), 20_000)
  await moment()
}

// Four notices, of which the reader may see two: the one of the open company and the one of none.
// Opening a company they don't belong to leaves only the latter.
it('shows people their own news: of the open company, and of none', async () => {
  const reader = await house.memberOf(owner.workspaceId, 'member')
  const elsewhere = await house.owner()
  await tell([reader], { workspaceId: owner.workspaceId, title: '这里' })
  await tell([reader], { workspaceId: elsewhere.workspaceId, title: '不再是成员' })
  await tell([reader], { type: 'announcement', title: '公告' })
  await tell([owner], { workspaceId: owner.workspaceId, title: '给别人' })
  expect((await list(reader)).map(({ title }) => title).sort()).toEqual(['公告', '这里'])
  expect((await list({ ...reader, workspaceId: elsewhere.workspaceId })).map(({ title }) => title)).toEqual(['公告'])
  expect(await unread(reader)).toBe(2)

  // Marking somebody else's notification, or an id that isn't one, answers 200 but touches
  // nothing: the owner still has one unread.
  const [foreign] = await list(owner)
  expect((await house.request(`PATCH /api/notifications/${foreign?.id}/read`, reader)).status).toBe(200)
  expect((await house.request('PATCH /api/notifications/no-id/read', reader)).status).toBe(200)
  expect(await unread(owner)).toBe(1)
  await house.request('PATCH /api/notifications/read-all', reader)
  expect([await unread(reader), await unread(owner)]).toEqual([0, 1])
})

it('groups what is of one kind and mainland day, and counts groups as the limit', async () => {
  const reader = await house.memberOf(owner.workspaceId, 'member')
  const { workspaceId } = owner
  // Midnight on the mainland is 16:00 UTC. The first moment is therefore 23:59 on the 20th, the
  // second 00:01 on the 21st, and the last two fall on the 21st as well: one entry alone, and a
  // group of three.
  const moments = ['2026-12-20T15:59:00Z', '2026-12-20T16:01:00Z', '2026-12-21T10:00:00Z', '2026-12-21T11:00:00Z']
  for (const at of moments) await tell([reader], { workspaceId, title: at }, new Date(at))
  // Lies between the last two moments, yet is listed after the group, which stands at its newest
  // entry of 11:00. The limit of two then cuts off the single entry of the 20th.
  await tell([reader], { workspaceId, type: 'period_closed' }, new Date('2026-12-21T10:30:00Z'))
  const groups = await list(reader, '?grouped=true&limit=2')
  expect(groups).toMatchObject([
    { title: moments[3], is_group: true, group_count: 3, unread_count: 3, is_read: false },
    { type: 'period_closed' },
  ])
  const [group] = groups
  expect(group?.details?.map(({ id }) => id)).toEqual(group?.notification_ids)
  // A group's id is made from its kind, day and company, so it must not be taken for that of a
  // notification.
  expect(group?.notification_ids).not.toContain(group?.id)
  expect(await list(reader, '?grouped=true')).toHaveLength(3)

  // Reads the newest two of three: the unread count falls from 3 to 1, while the group keeps its
  // id.
  await house.request('PATCH /api/notifications/read-batch', reader, { ids: group?.notification_ids?.slice(0, 2) })
  expect(await list(reader, '?grouped=true&limit=1')).toMatchObject([{ id: group?.id, unread_count: 1 }])
  // Of the group only the entry of 16:01 is still unread. It stands alone now and is older than
  // the closed period of 10:30 the next day, which moves to the front.
  expect(await list(reader, '?grouped=true&unread=true')).toMatchObject([{ type: 'period_closed' }, {}, {}])
  expect(await list(reader, '?limit=2')).toHaveLength(2)
})

// Three transactions race with the same key and leave one notification and one message. The fourth
// fails after notify, and neither its row nor its signal may outlive it.
it('tells the same news once, and nothing of a transaction that failed', async () => {
  const reader = await house.memberOf(owner.workspaceId, 'member')
  const { heard } = await listen(reader)
  await moment()
  heard.length = 0
  await Promise.all([1, 2, 3].map(() => tell([reader], { key: 'reminder 1' })))
  await house.database
    .transact({}, async (db) => {
      await notify(db, [reader.id], { type: 'announcement', title: '撤回' }, house.clock.now)
      throw new Error('changed my mind')
    })
    .catch(() => {})
  await toHear(heard)
  expect(await unread(reader)).toBe(1)
  expect(heard).toEqual(['{"type":"notification"}'])
})

// Three listeners: one who may read journal entries, one of the same company who may not, and one
// of another company. Only the first may hear of the entries.
it('names the answers that a colleague has changed, to those who may read them', async () => {
  const boss = await house.owner()
  const reads = await listen(await house.memberOf(boss.workspaceId, 'finance_specialist'))
  const mayNot = await listen(await house.memberOf(boss.workspaceId, 'employee'))
  const elsewhere = await listen(await house.owner())
  await moment()
  for (const { changes } of [reads, mayNot, elsewhere]) changes.length = 0
  const voucher = await voucherOf(house, boss, [
    ['1002', '100', '0'],
    ['5001', '0', '100'],
  ])
  const saved = await Promise.all([1, 2, 3].map(() => house.request('POST /api/journal-entries', boss, voucher)))
  expect(saved.map(({ status }) => status)).toEqual([200, 200, 200])
  await vi.waitFor(() => expect(reads.changes).not.toEqual([]), 20_000)
  await moment()
  // Writes close together may share a message, but none may be lost: the requests named over all
  // messages still number three.
  expect(reads.changes.length, 'of many writes at once in one go').toBeLessThan(3)
  expect(reads.changes[0]?.families).toEqual(expect.arrayContaining(['journal-entries', 'account-balances']))
  expect(reads.changes.flatMap(({ requests = [] }) => requests)).toHaveLength(3)
  expect(mayNot.changes.flatMap(({ families }) => families)).not.toContain('journal-entries')
  expect(elsewhere.changes).toEqual([])

  // Neither reading nor a refused write may be announced, whereas submitting an entry is, in
  // exactly one message.
  reads.changes.length = 0
  expect((await house.request('GET /api/journal-entries', boss)).status).toBe(200)
  expect((await house.request('POST /api/journal-entries', boss, { lines: [] })).status).not.toBe(200)
  await moment()
  expect(reads.changes, 'nothing has changed').toEqual([])
  await house.request(`POST /api/journal-entries/${saved[0]?.body.id}/submit-review`, boss)
  await vi.waitFor(() => expect(reads.changes).toHaveLength(1), 20_000)
  reads.changes.length = 0

  // Takes the permissions away while the socket stays open. The families must follow the role as
  // it is now, not as it was when the listener was admitted.
  await house.superuser.query(`update workspace_roles set permissions = '{}' where workspace_id = $1 and name = $2`, [
    boss.workspaceId,
    'finance_specialist',
  ])
  await moment()
  await house.request('POST /api/journal-entries', boss, voucher)
  await moment()
  expect(reads.changes.flatMap(({ families }) => families)).not.toContain('journal-entries')
})

it('tells afterwards what has changed while a listener was being admitted', async () => {
  const { workspaceId } = owner
  const reader = await house.memberOf(workspaceId, 'finance_specialist')
  // Holds up the admission, which has to read the roles, until the commit below.
  await house.superuser.query('begin; lock table workspace_roles in access exclusive mode')
  const { changes } = await listen(reader)
  // The change may be sent only when the admission is really waiting; otherwise the test would
  // pass without trying the gap.
  await vi.waitFor(async () => expect(await house.countWaiting()).toBe(1))
  const change = signalText(changesIn(workspaceId), JSON.stringify({ kinds: ['journal_entry'] }))
  await house.database.transact({}, (db) => signal(db, change))
  await moment()
  // Nothing is told yet, as it isn't known what this listener may read. After the commit the
  // change that was held back must still arrive.
  expect(changes).toEqual([])
  await house.superuser.query('commit')
  await vi.waitFor(() => expect(changes.at(-1)?.families).toContain('journal-entries'), 20_000)
})

it("brings a reviewer's decision to the author's screen, mailbox and phone", async () => {
  const author = await house.memberOf(owner.workspaceId, 'finance_specialist')
  const { rows } = await house.superuser.query('select email from users where id = $1', [author.id])
  // Two phones for one author. Both are pushed to, and the one answered with 410 must be gone from
  // the table afterwards.
  for (const token of ['phone', 'gone'])
    await house.request('POST /api/push-tokens', author, { token, platform: 'ios' })
  const { heard } = await listen(author)
  await moment()
  heard.length = 0
  const voucher = await voucherOf(house, author, [
    ['1002', '100', '0'],
    ['5001', '0', '100'],
  ])
  const { id } = (await house.request('POST /api/journal-entries', author, voucher)).body
  await house.request(`POST /api/journal-entries/${id}/submit-review`, author)
  const answer = await house.request(`POST /api/journal-entries/${id}/reject`, owner, { reason: '缺少附件' })
  expect(answer.status).toBe(200)
  await toHear(heard)
  expect(heard).toEqual(['{"type":"notification"}'])
  expect(await list(author)).toMatchObject([{ type: 'journal_entry_rejected', metadata: { entry_id: id } }])
  expect(await lastMail(house, rows[0].email)).toContain('缺少附件')
  // Pushes are sent by jobs, so these have to run before the gateway can have heard anything. The
  // tokens are sorted because their order isn't promised.
  await runJobsDue(house.service, jobs)
  expect(pushed.map(({ token }) => token).sort()).toEqual(['gone', 'phone'])
  expect((await house.superuser.query('select token from push_tokens')).rows).toEqual([{ token: 'phone' }])
})

// The invited person already has an account, so the invitation shows up in their list as well as
// by mail. Accepting it marks that notice as read without any request to do so, and tells the
// inviter.
it('tells people with an account of an invitation, and the inviter that they joined', async () => {
  const inviter = await house.owner()
  const invited = await house.person('invited@example.com')
  const { roles } = (await house.request('GET /api/workspace-roles', inviter)).body
  const role_id = roles.find(({ name }: { name: string }) => name === 'viewer').id
  await house.request('POST /api/invitations/send', inviter, { email: 'invited@example.com', role_id })
  const notice = { title: '您收到一份工作区邀请', content: expect.stringContaining('测试公司') }
  expect(await list(invited)).toMatchObject([{ type: 'member_invited', ...notice }])
  const [, token] = /token=(\S+)/.exec(await lastMail(house, 'invited@example.com')) ?? []
  expect((await house.request('POST /api/invitations/accept', invited, { token })).status).toBe(200)
  expect(await list(invited)).toMatchObject([{ type: 'member_invited', is_read: true }])
  expect(await list(inviter)).toMatchObject([{ type: 'member_joined', title: '测试 已加入工作区' }])
})

it('pushes to the last owner of a phone, and only while the session lives', async () => {
  const [first, second] = [await house.person(), await house.person()]
  const phone = { token: 'shared', platform: 'android' }
  // The same token is registered twice, and the second person takes it over. The first one's
  // request to remove it must then leave it alone.
  for (const person of [first, second]) await house.request('POST /api/push-tokens', person, phone)
  await house.request('DELETE /api/push-tokens', first, { token: 'shared' })
  pushed.length = 0
  await tell([first, second], { title: '第一条' })
  await house.superuser.query('update sessions set ended_at = now() where user_id = $1', [second.id])
  await tell([first, second], { title: '第二条' })
  await runJobsDue(house.service, jobs)
  // Both people were told twice, but one push is expected: the first notice, for the token's
  // present owner. The second was told after that person's session had ended.
  expect(pushed).toMatchObject([{ token: 'shared', title: '第一条' }])
})

// A token that doesn't hold closes with 4401, and lack of access with 1008.
it('closes a socket with the reason, at once when access is lost', async () => {
  const member = () => house.memberOf(owner.workspaceId, 'viewer')
  const stranger = { ...(await house.person()), workspaceId: owner.workspaceId }
  expect(await (await listen({ ...owner, token: 'made-up' })).closed).toBe(4401)
  expect(await (await listen(stranger)).closed).toBe(1008)

  const [removed, banned, signedOut, kept] = [await member(), await member(), await member(), await member()]
  const open = await Promise.all([removed, banned, signedOut, kept].map(listen))
  await moment()
  expect((await house.request(`DELETE /api/workspace-members/${removed.id}`, owner)).status).toBe(200)
  // Being banned and being signed out are told apart by the code: the first is 1008, as for the
  // removed member, the second 4401. The fourth member shows that the others' loss leaves a socket
  // open and answering.
  await house.superuser.query('update users set banned_at = now() where id = $1', [banned.id])
  await house.superuser.query('update sessions set ended_at = now() where user_id = $1', [signedOut.id])
  expect(await Promise.all(open.slice(0, 3).map(({ closed }) => closed))).toEqual([1008, 1008, 4401])
  open[3]?.socket.send('ping')
  await vi.waitFor(() => expect(open[3]?.heard).toContain('pong'), 20_000)

  const { rows } = await house.superuser.query('select id from sessions where user_id = $1', [kept.id])
  // Dates the token 14 minutes and 59 seconds back, so that its end is near and needn't be waited
  // for long.
  const almostOver = new Date(house.clock.now.getTime() - 15 * 60_000 + 1000)
  const claims = { userId: kept.id, sessionId: rows[0].id }
  const token = await signAccessToken(claims, house.service.settings.TOKEN_SECRET, almostOver)
  expect(await (await listen({ ...kept, token })).closed, 'the token ran out').toBe(4401)
})

it('offers each person the announcements that are meant for them', async () => {
  const [admin, visitor] = [await house.person(), await house.person()]
  await house.superuser.query('update users set is_super_admin = true where id = $1', [admin.id])
  // Only the first is pinned, so it leads every list that has it and the order is certain. The
  // last is meant for all but switched off, and nobody may get it.
  await house.superuser.query(`insert into announcements (id, title, content, type, target, is_active, is_pinned)
    select gen_random_uuid(), title, '', 'info', target, active, title = '全部' from (values
      ('全部', 'all', true), ('所有者', 'workspace_owners', true), ('管理员', 'admins', true), ('过期', 'all', false)
    ) news (title, target, active)`)
  const titles = async (caller: Caller) =>
    (await house.request('GET /api/announcements?active=true', caller)).body.announcements.map(
      ({ title }: { title: string }) => title,
    )
  expect(await titles(visitor)).toEqual(['全部'])
  expect(await titles(owner)).toEqual(['全部', '所有者'])
  expect(await titles(admin)).toEqual(['全部', '管理员'])
})
