/*
 * Tests what operators do with companies: listing and searching, suspending, and deleting.
 * Everything runs against one house, and rows stay between tests: the searches by name look for
 * the company that the first test creates, so that test has to run before them. Some helpers
 * prepare names and vouchers, others read back what an owner would notice, namely refused requests
 * and mails in the outbox.
 */
import { describe, expect, it, vi } from 'vitest'
import { memberNow } from '../../core/access/access.ts'
import { type Caller, openHouse, voucherOf } from '../../testing/house.ts'

const house = await openHouse()
const { request } = house
/**
 * The two operators differ in the deletion tests: staff hold only the permissions named here, and
 * that is not enough to delete a company together with its books.
 */
const superAdmin = await house.operator()
const staff = await house.operator('tenants:read', 'tenants:manage')

const named = async (name: string, email?: string) => {
  const owner = await house.owner()
  await house.superuser.query('update workspaces set name = $2 where id = $1', [owner.workspaceId, name])
  if (email) await house.superuser.query('update users set email = $2 where id = $1', [owner.id, email])
  return owner
}
/**
 * The voucher balances, 5.00 against 5.00. Its status is checked here, so that a failed
 * preparation does not show up later as a wrong count.
 */
const book = async (owner: Caller) => {
  const lines: Parameters<typeof voucherOf>[2] = [
    ['1001', '5.00', '0'],
    ['1002', '0', '5.00'],
  ]
  const { status } = await request('POST /api/journal-entries', owner, await voucherOf(house, owner, lines))
  expect(status).toBe(200)
}
/**
 * An ordinary request of a member, used as a probe: [200, undefined] means that the company is
 * open to them.
 */
const work = async (caller: Caller) => {
  const { status, body } = await request('GET /api/accounts', caller)
  return [status, body.reason_code]
}

/**
 * Sorted by subject and not by time, so the expected lists do not follow the order of events.
 */
const mailsTo = async ({ id }: Caller): Promise<string[]> => {
  const sent = 'select subject from outbox join users on email = recipient where users.id = $1 order by subject'
  return (await house.superuser.query(sent, [id])).rows.map(({ subject }) => subject)
}

describe('the lists of companies', () => {
  it('tell of each whose it is and what it holds, in either shape', async () => {
    // The per cent sign and the space in the name are there for the searches further down.
    const owner = await named('宁波海泊 100%', 'shen@haibo.example')
    await house.memberOf(owner.workspaceId, 'viewer')
    await book(owner)
    // Two members are the owner and the viewer added above; the one entry is the voucher just
    // booked.
    const common = { id: owner.workspaceId, name: '宁波海泊 100%', member_count: 2, entry_count: 1 }
    const { body } = await request('GET /api/admin/tenants?limit=1', staff)
    expect(body).toMatchObject({ page: 1, limit: 1 })
    expect(body.tenants).toMatchObject([{ ...common, owner_email: 'shen@haibo.example', is_suspended: false }])
    // The second route finds by part of the owner's address, in capitals, and names its list and
    // the owner's field differently.
    const other = await request('GET /api/admin/workspaces?search=SHEN@', staff)
    expect(other.body).toMatchObject({ total: 1, workspaces: [{ ...common, owner_name: '测试' }] })
    const one = await request(`GET /api/admin/tenants/${owner.workspaceId}`, staff)
    expect(one.body.tenant).toMatchObject({ ...common, policy_jurisdiction_code: 'CN' })
    expect(one.body.tenant.account_count).toBeGreaterThan(10)
  })

  // '%25' is an encoded per cent sign. The second row searches for '%1', which as a wildcard would
  // match the 1 in '100%', so zero results show that it is taken literally. The third row has
  // spaces at both ends and mixed case, and still finds the owner's address.
  it.each([
    ['search=100%25', 1],
    ['search=%251', 0],
    ['search=%20haibo.EX%20', 1],
    ['search=haibo&status=suspended', 0],
    ['search=haibo&status=active', 1],
  ])('find by %s what was typed, to the letter', async (query, total) => {
    expect((await request(`GET /api/admin/tenants?${query}`, staff)).body.total).toBe(total)
  })

  // Spaces, hyphens and case do not matter: the first row comes down to 91440300MA5DK32X, the
  // beginning of the stored number, and the second is a piece from its middle. The third belongs
  // to the company abroad, whose number stands in its jurisdiction profile.
  it.each([
    ['91440300 MA5D-K3 2X', 1],
    ['ma5dk32x', 1],
    ['12-3456789', 1],
    ['99-9999999', 0],
  ])('find a company by the tax number %s', async (search, total) => {
    const [mainland, abroad] = [await house.owner(), await house.owner('US')]
    // The case has no else, so the company abroad gets null here and can be found only by the
    // identifier in its profile.
    await house.superuser.query(
      `update workspaces set unified_social_credit_code =
      case when id = $1 then '91440300MA5DK32X00' end where id in ($1, $2)`,
      [mainland.workspaceId, abroad.workspaceId],
    )
    await house.superuser.query(
      `update workspaces set
      jurisdiction_profile = jurisdiction_profile || '{"tax_identifier": "12-3456789"}' where id = $1`,
      [abroad.workspaceId],
    )
    const found = await request(`GET /api/admin/tenants?search=${encodeURIComponent(search)}`, staff)
    expect(found.body.total).toBe(total)
    // Each row of the table makes its own pair of companies. Left in place, they would make the
    // next search find two where one is expected.
    await house.superuser.query('delete from workspaces where id in ($1, $2)', [
      mainland.workspaceId,
      abroad.workspaceId,
    ])
  })

  it('go back to the last page when the rows of a later one have gone', async () => {
    const { total } = (await request('GET /api/admin/tenants?limit=1', staff)).body
    const { body } = await request('GET /api/admin/tenants?limit=1&page=99', staff)
    // With one company to a page the last page has the same number as the total: of three
    // companies, page 99 falls back to page 3.
    expect(body).toMatchObject({ page: total, total, tenants: [expect.any(Object)] })
  })
})

describe('a suspension', () => {
  it('closes the company to all at their next request, and to the assistant, until it is taken back', async () => {
    const owner = await house.owner()
    const member = await house.memberOf(owner.workspaceId, 'admin')
    let heard = 0
    const stop = house.database.subscribe(`access ${member.id}`, () => {
      heard += 1
    })
    // Whoever begins to listen is woken once, for what they may have missed.
    await vi.waitFor(() => expect(heard).toBe(1))
    const { workspaceId, id: userId } = owner
    const now = house.clock.now
    // Asks for the membership without an HTTP request, in a transaction of its own. Every call
    // looks anew, so the same function is refused during the suspension and answers after it.
    const helper = () =>
      house.database.transact({ workspaceId }, (db) => memberNow(db, { userId, workspaceId, scopes: null, now }))

    expect((await request(`POST /api/admin/tenants/${workspaceId}/suspend`, staff)).body).toEqual({ id: workspaceId })
    expect(await work(owner)).toEqual([403, 'WORKSPACE_SUSPENDED'])
    expect(await work(member)).toEqual([403, 'WORKSPACE_SUSPENDED'])
    await expect(helper()).rejects.toThrow('该工作区已被平台停用，请联系客服')
    // The owner's list of workspaces, asked for with none chosen, still shows the company and
    // marks it as suspended.
    const { body: own } = await request('GET /api/workspaces', { ...owner, workspaceId: '' })
    expect(own).toMatchObject([{ id: workspaceId, is_suspended: true }])
    // The first wake came from subscribing, so the second is the suspension's.
    await vi.waitFor(() => expect(heard, 'sockets look again').toBe(2))
    stop()

    // Whoever clicks again tells nobody anew.
    for (const act of ['suspend', 'activate']) await request(`POST /api/admin/tenants/${workspaceId}/${act}`, staff)
    expect(await work(owner)).toEqual([200, undefined])
    // Three acts that succeeded or changed nothing, but two mails: the repeated suspension sent
    // none. The order is that of the subjects, so the later mail stands first.
    expect(await mailsTo(owner)).toEqual(['Zelmora：您的工作区已恢复启用', 'Zelmora：您的工作区已被平台停用'])
    expect(await helper()).toMatchObject({ role: 'owner' })
  })
})

describe('a deletion', () => {
  // PostgreSQL allows a select without columns; only the number of rows matters here.
  const countOf = async ({ workspaceId }: Caller) =>
    (await house.superuser.query('select from workspaces where id = $1', [workspaceId])).rowCount

  it('spares a company with vouchers, unless a super-administrator means all its books', async () => {
    const [empty, busy] = [await house.owner(), await house.owner()]
    await book(busy)
    expect((await request(`DELETE /api/admin/tenants/${empty.workspaceId}`, staff)).status).toBe(200)
    // The voucher stops this route with a conflict, although the same operator has just deleted
    // the empty company.
    expect(await request(`DELETE /api/admin/tenants/${busy.workspaceId}`, staff)).toMatchObject({
      status: 409,
      body: { code: 'HAS_VOUCHERS' },
    })
    expect([await countOf(empty), await countOf(busy)]).toEqual([0, 1])
    // The other route does delete a company with its books, but turns staff away with 403.
    expect((await request(`DELETE /api/admin/workspaces/${busy.workspaceId}`, staff)).status).toBe(403)
    expect((await request(`DELETE /api/admin/workspaces/${busy.workspaceId}`, superAdmin)).status).toBe(200)
    expect(await countOf(busy)).toBe(0)
    // The owners' accounts outlive their companies, so their mails can still be found. The busy
    // one's owner got a single mail, hence none for the two refused attempts.
    for (const owner of [empty, busy]) expect(await mailsTo(owner)).toEqual(['Zelmora：您的工作区已被平台删除'])
    expect((await request(`DELETE /api/admin/workspaces/${busy.workspaceId}`, superAdmin)).status).toBe(404)
    // Looked up by the deleted company's id. The log entry must still be there, and it names the
    // super-administrator alone.
    const log = `select user_id from audit_logs where entity_id = $1 and action = 'delete' and status = 'success'`
    expect((await house.superuser.query(log, [busy.workspaceId])).rows, 'outlives it').toEqual([
      { user_id: superAdmin.id },
    ])
  })

  it('and a voucher at the same moment: only one of them succeeds', async () => {
    // Which request wins depends on timing, so the race is run five times with a fresh company
    // each.
    for (let round = 0; round < 5; round++) {
      const owner = await house.owner()
      const voucher = await voucherOf(house, owner, [
        ['1001', '5.00', '0'],
        ['1002', '0', '5.00'],
      ])
      // If the booking comes first, the deletion must find the voucher and refuse; if the deletion
      // does, there is no company left to book in.
      const [booked, removed] = await Promise.all([
        request('POST /api/journal-entries', owner, voucher),
        request(`DELETE /api/admin/tenants/${owner.workspaceId}`, staff),
      ])
      expect([booked.status === 200, removed.status === 200].filter(Boolean)).toHaveLength(1)
      // The survivor must match the winner: one company if the voucher was booked, none if the
      // deletion went through.
      expect(await countOf(owner)).toBe(booked.status === 200 ? 1 : 0)
    }
  })
})
