/*
 * Exercises the console's work on people and roles through requests to the service: listing users,
 * banning, setting passwords, erasing accounts and granting rights. One house serves the whole
 * run, so records of earlier tests remain and names must not clash. The tests on rights are tables
 * of roads, functions that prepare whoever is acted on and return the request to try; the test
 * then compares the status and, for ordinary operators, the rights they hold afterwards.
 */
import { TOTP } from 'otpauth'
import { beforeEach, describe, expect, it } from 'vitest'
import type { ConsoleCode } from '#domain/admin/codes.ts'
import { type Caller, openHouse } from '../../testing/house.ts'
import { isSignedIn, lastMail, password, personWithPassword, signIn } from '../../testing/people.ts'
import { makeSuperAdmin } from './super-admins.ts'

const house = await openHouse()
const { request } = house
const users = (caller: Caller, query = '') => request(`GET /api/admin/users?${query}`, caller)
const newPassword = { new_password: '另一个更长的密码 9' }
const codesOf = async (caller: Caller) => (await request('GET /api/admin/me/permissions', caller)).body.permissions

let superAdmin: Caller
// Made anew each time, since some tests ban or demote this one.
beforeEach(async () => {
  superAdmin = await house.operator()
})
const roleWith = async (...permissions: ConsoleCode[]) => {
  // The name is random because role names are unique and the house keeps the roles of earlier
  // tests; slice(2) cuts off the leading 0 and point.
  const role = { name: `role_${Math.random().toString(36).slice(2)}`, display_name: '测试', permissions }
  return (await request('POST /api/admin/roles', superAdmin, role)).body
}

describe('the list of users', () => {
  it('tells of each how they sign in, where they belong and whether they are at work', async () => {
    const owner = await house.owner()
    const wechat = await house.person('abc@wechat.placeholder')
    await request(`POST /api/admin/users/${wechat.id}/ban`, superAdmin)
    // The newest come first, so the two made last fill the page and the super-administrator made
    // before them falls outside. The total is left open, as it depends on who else the house
    // holds.
    const { body } = await users(superAdmin, 'limit=2')
    expect(body).toMatchObject({ page: 1, limit: 2, total: expect.any(Number) })
    expect(body.users).toMatchObject([
      { id: wechat.id, has_wechat: true, has_password: false, is_banned: true, workspace_count: 0, active_sessions: 0 },
      {
        id: owner.id,
        has_wechat: false,
        is_super_admin: false,
        is_banned: false,
        workspace_count: 1,
        active_sessions: 1,
      },
    ])
  })

  // %25 is a typed percent sign and %20 a space. As SQL wildcards, 100% would also find the
  // address with 1000, and a_b the one with axb; the search has to take both signs literally,
  // ignore case and trim the ends.
  it.each([
    ['search=100%25', ['100%@example.com']],
    ['search=a_B', ['a_b@example.com']],
    ['search=%20A_B%20', ['a_b@example.com']],
    ['search=a_b&status=banned', []],
    ['search=a_b&status=active', ['a_b@example.com']],
  ])('finds by %s what was typed, to the letter', async (query, found) => {
    // Runs for each row of the table; from the second on the addresses exist already, which the
    // conflict clause lets pass.
    for (const email of ['100%@example.com', '1000@example.com', 'a_b@example.com', 'axb@example.com'])
      await house.superuser.query(
        'insert into users (id, email) values (gen_random_uuid(), $1) on conflict do nothing',
        [email],
      )
    const { body } = await users(superAdmin, query)
    expect(body.users.map(({ email }: { email: string }) => email)).toEqual(found)
    expect(body.total).toBe(found.length)
  })
})

describe('support', () => {
  it('bans somebody from the next request on, until they are let in again', async () => {
    const support = await house.operator('users:manage')
    const person = await personWithPassword(house)
    expect(await isSignedIn(house, person.token)).toBe(true)
    expect((await request(`POST /api/admin/users/${person.id}/ban`, support)).status).toBe(200)
    expect(await isSignedIn(house, person.token)).toBe(false)
    expect((await signIn(house, person.email)).status).toBe(403)
    await request(`POST /api/admin/users/${person.id}/unban`, support)
    expect(await isSignedIn(house, person.token), 'what was ended').toBe(false)
    expect((await signIn(house, person.email)).status).toBe(200)
  })

  it('sets a password, of which its owner learns, and with which they have new tries', async () => {
    const support = await house.operator('users:manage')
    const person = await personWithPassword(house)
    // Asked for before support steps in, so that a link is still open when the password is set.
    await request('POST /api/auth/forgot-password', undefined, { email: person.email })
    const [, link = ''] = /token=(\S+)/.exec(await lastMail(house, person.email)) ?? []
    house.later(1000)
    // More wrong tries than are allowed, so that even the right password is answered with 429; the
    // reset by support has to lift that.
    for (let tries = 0; tries < 21; tries += 1) await signIn(house, person.email, 'x')
    expect((await signIn(house, person.email)).status).toBe(429)

    expect((await request(`POST /api/admin/users/${person.id}/reset-password`, support, newPassword)).status).toBe(200)
    expect(await isSignedIn(house, person.token)).toBe(false)
    expect(await lastMail(house, person.email)).toContain('平台客服已为您的账号设置一次性密码')
    // The link from the first mail has to be worthless after the reset, or whoever holds an older
    // mail could still choose the password.
    const old = { token: link, password }
    expect((await request('POST /api/auth/reset-password', undefined, old)).status, 'an open link').toBe(400)

    house.later(1000)
    const typed = await signIn(house, person.email, newPassword.new_password)
    // toEqual allows no further field, so the one-time password yields a reset token and no access
    // token.
    expect(typed.body).toEqual({ own_password_required: true, reset_token: expect.any(String) })
    // A second sign-in shows that the one-time password isn't used up until an own one is chosen.
    // The token used below comes from this sign-in, to go with the code in the latest mail.
    const { body: again } = await signIn(house, person.email, newPassword.new_password)
    const choose = async (code?: string) => {
      const chosen = { token: again.reset_token, password, ...(code && { code }) }
      return (await request('POST /api/auth/reset-password', undefined, chosen)).status
    }
    const code = /\d{6}/.exec(await lastMail(house, person.email))?.[0] ?? ''
    // First no code, then one that is sure to be wrong: were the real one 000000, 000001 is tried
    // instead. The two failures must not use up the token, as the right code follows with the same
    // one.
    for (const wrong of [undefined, code === '000000' ? '000001' : '000000']) expect(await choose(wrong)).toBe(400)
    expect(await choose(code)).toBe(200)
    expect((await signIn(house, person.email, newPassword.new_password)).status, 'a second time').toBe(400)
    const { body } = await signIn(house, person.email)
    const own = await request('GET /api/auth/profile/security-events', { id: person.id, token: body.accessToken })
    expect(own.body.map(({ action }: { action: string }) => action)).toContain('password_set_by_support')
    // The event belongs to the person whose password was set, not to the operator who set it.
    expect((await request('GET /api/auth/profile/security-events', support)).body, "the operator's own").toEqual([])
  })

  it('lets the installation bring back a super-administrator who has lost the second factor', async () => {
    const person = await personWithPassword(house)
    const { secret } = (await request('POST /api/auth/mfa/setup', person)).body
    // Worked out for the house's clock, which tests can move on, and not for the real time, as the
    // code depends on the moment.
    const code = new TOTP({ secret }).generate({ timestamp: house.clock.now.getTime() })
    await request('POST /api/auth/mfa/verify-setup', person, { code })
    expect((await signIn(house, person.email)).body).toHaveProperty('mfa_token')
    const bringBack = () => house.database.transact({}, (db) => makeSuperAdmin(db, person.email))
    // The elements are awaited one after the other: the first call takes the second factor away
    // and says so, the second finds none left to take.
    expect([await bringBack(), await bringBack()]).toEqual([{ wasProtected: true }, { wasProtected: false }])
    const { accessToken: token } = (await signIn(house, person.email)).body
    expect((await users({ id: person.id, token })).status).toBe(200)
  })

  it("erases an account in the person's own companies, never an owner's", async () => {
    const support = await house.operator('users:manage')
    const owner = await house.owner()
    const member = await house.memberOf(owner.workspaceId, 'viewer')
    const stranger = await house.person()
    const erase = ({ id }: Caller) => request(`DELETE /api/admin/users/${id}`, support)
    expect(await erase(owner)).toMatchObject({ status: 409, body: { code: 'OWNS_WORKSPACES' } })
    expect(await isSignedIn(house, owner.token)).toBe(true)
    expect((await erase(stranger)).body).toEqual({ erasure_status: 'erased' })
    // Either outcome is accepted for a member; what counts is that the membership is gone, which
    // the query below checks.
    expect((await erase(member)).body.erasure_status).toMatch(/erased|anonymized/)
    const { rows } = await house.superuser.query('select user_id from workspace_members where workspace_id = $1', [
      owner.workspaceId,
    ])
    expect(rows).toEqual([{ user_id: owner.id }])
    // The act has to stay in the log after the account is gone: the entity is the erased person,
    // the user the operator.
    const log = `select user_id, workspace_id from audit_logs where entity_id = $1 and action = 'erase_account'`
    expect((await house.superuser.query(log, [stranger.id])).rows).toEqual([
      { user_id: support.id, workspace_id: '00000000-0000-0000-0000-000000000000' },
    ])
  })
})

describe('no road leads an operator to rights that he was not given:', () => {
  const support = ['users:read', 'users:manage', 'roles:manage'] as const satisfies ConsoleCode[]
  // A function, because the tables are built while tests are being collected, before beforeEach
  // has made superAdmin. Whoever the road needs can be made only once the test runs.
  type Road = (operator: Caller) => Promise<[route: string, body?: unknown]>
  const other = (...codes: ConsoleCode[]) => house.operator(...codes)
  const details = { display_name: '新', permissions: ['ai:manage'] }

  // What decides is whether the target holds a code that the operator lacks, not whether he would
  // gain by the act: emptying a role with ai:read and letting a banned person back in are refused
  // too. Somebody within his own rights may be handled, hence the rows with 200. ofSystem is
  // declared further down, which works because a road runs after the whole module has been
  // evaluated.
  it.each<[string, number, Road]>([
    [
      'a password of one who holds more',
      403,
      async () => [`POST /api/admin/users/${(await other('ai:manage')).id}/reset-password`, newPassword],
    ],
    [
      'a password of a super-administrator',
      403,
      async () => [`POST /api/admin/users/${(await other()).id}/reset-password`, newPassword],
    ],
    [
      'a password of an equal',
      200,
      async () => [`POST /api/admin/users/${(await other('users:read')).id}/reset-password`, newPassword],
    ],
    ['banning one who holds more', 403, async () => [`POST /api/admin/users/${(await other('ai:manage')).id}/ban`]],
    [
      'letting one in who holds more',
      403,
      async () => [`POST /api/admin/users/${(await other('ai:manage')).id}/unban`],
    ],
    ['erasing one who holds more', 403, async () => [`DELETE /api/admin/users/${(await other('ai:manage')).id}`]],
    ['erasing a super-administrator', 403, async () => [`DELETE /api/admin/users/${(await other()).id}`]],
    [
      'the flag for himself',
      403,
      async ({ id }) => [`POST /api/admin/users/${id}/toggle-admin`, { is_super_admin: true }],
    ],
    ['a new role with more', 403, async () => ['POST /api/admin/roles', { ...details, name: 'more' }]],
    [
      'more for a role of his own',
      403,
      async () => [`PUT /api/admin/roles/${(await roleWith('users:read')).id}`, details],
    ],
    [
      'a change of a role that has more',
      403,
      async () => [`PUT /api/admin/roles/${(await roleWith('ai:read')).id}`, { ...details, permissions: [] }],
    ],
    ['the end of a role that has more', 403, async () => [`DELETE /api/admin/roles/${(await roleWith('ai:read')).id}`]],
    [
      'a role with more for himself',
      403,
      async ({ id }) => [`POST /api/admin/roles/users/${id}/assign`, { role_id: (await roleWith('ai:read')).id }],
    ],
    [
      'a role within his own for somebody',
      200,
      async () => [
        `POST /api/admin/roles/users/${(await house.person()).id}/assign`,
        { role_id: (await roleWith('users:read')).id },
      ],
    ],
    [
      'the role of super-administrators',
      403,
      async ({ id }) => [
        `POST /api/admin/roles/users/${id}/assign`,
        { role_id: '00000000-0000-4000-8000-000000000001' },
      ],
    ],
    [
      'a system role',
      409,
      async () => [`PUT /api/admin/roles/${(await ofSystem('customer_support')).id}`, { ...details, permissions: [] }],
    ],
  ])('%s is answered with %i', async (_, status, road) => {
    const operator = await house.operator(...support, 'tenants:read')
    // Taken before the road is walked and compared after it, so that a right gained on the way
    // shows even where the status is the expected one.
    const before = await codesOf(operator)
    const [route, body] = await road(operator)
    expect(await request(route, operator, body)).toMatchObject({ status })
    expect(await codesOf(operator)).toEqual(before)
  })

  // The row with capital letters is there because Postgres reads a uuid in either case: comparing
  // the ids as plain text would miss that it is the same account.
  it.each<[string, number, Road]>([
    ['ban', 409, async ({ id }) => [`POST /api/admin/users/${id}/ban`]],
    ['demote', 409, async ({ id }) => [`POST /api/admin/users/${id}/toggle-admin`, { is_super_admin: false }]],
    ['ban by another spelling', 409, async ({ id }) => [`POST /api/admin/users/${id.toUpperCase()}/ban`]],
    ['erase', 409, async ({ id }) => [`DELETE /api/admin/users/${id}`]],
    [
      'set a password without the old one for',
      409,
      async ({ id }) => [`POST /api/admin/users/${id}/reset-password`, newPassword],
    ],
  ])('super-administrators cannot %s themselves', async (_, status, road) => {
    const [route, body] = await road(superAdmin)
    expect(await request(route, superAdmin, body)).toMatchObject({ status, body: { code: 'OWN_ACCOUNT' } })
  })

  it('nobody takes a right of his own, by whatever road', async () => {
    const operator = await house.person()
    // Both roles give roles:manage, and held alone gives users:read. So losing held would take a
    // right away, while losing kept would not.
    const [kept, held] = [await roleWith('roles:manage'), await roleWith('roles:manage', 'users:read')]
    for (const { id } of [kept, held]) {
      await request(`POST /api/admin/roles/users/${operator.id}/assign`, superAdmin, { role_id: id })
    }
    const roads: [string, object?][] = [
      [`PUT /api/admin/roles/${held.id}`, { display_name: '空', permissions: ['roles:manage'] }],
      [`DELETE /api/admin/roles/${held.id}`],
      [`DELETE /api/admin/roles/users/${operator.id}/roles/${held.id}`],
    ]
    // Each road would cost the operator users:read. The refusals leave held in place, so the next
    // road starts from the same rights.
    for (const [route, body] of roads) {
      expect(await request(route, operator, body), route).toMatchObject({ status: 409, body: { code: 'OWN_ACCOUNT' } })
    }
    const spare = `DELETE /api/admin/roles/users/${operator.id}/roles/${kept.id}`
    expect((await request(spare, operator)).status, 'what another role gives too').toBe(200)
  })

  it.each<[string, string, body?: object]>([
    ['take each other the flag', 'toggle-admin', { is_super_admin: false }],
    ['ban each other', 'ban'],
  ])('somebody is left when two super-administrators %s at once', async (_, act, body) => {
    const second = await house.operator()
    const shutOut = (whom: Caller, by: Caller) => request(`POST /api/admin/users/${whom.id}/${act}`, by, body)
    // Sent together, so that both may start while the other is still in office. Exactly one has to
    // succeed: with two, both would be shut out. Super-administrators of earlier tests can still
    // be in the house, so just this pair is judged.
    const answers = await Promise.all([shutOut(second, superAdmin), shutOut(superAdmin, second)])
    expect(answers.filter(({ status }) => status === 200)).toHaveLength(1)
  })
})

const ofSystem = async (name: string) =>
  (await request('GET /api/admin/roles', superAdmin)).body.roles.find((role: { name: string }) => role.name === name)

describe('roles', () => {
  it('bite at the next request, given, changed and taken', async () => {
    const person = await house.person()
    // The user list needs users:read, so its status tells whether the right is in force.
    const enter = async () => (await users(person)).status
    const isOperator = async () => (await request('GET /api/auth/profile', person)).body.is_operator
    expect([await enter(), await isOperator()]).toEqual([403, false])
    const role = await roleWith('users:read')
    await request(`POST /api/admin/roles/users/${person.id}/assign`, superAdmin, { role_id: role.id })
    expect([await enter(), await isOperator()]).toEqual([200, true])
    await request(`PUT /api/admin/roles/${role.id}`, superAdmin, { display_name: '空', permissions: [] })
    // An emptied role opens nothing, yet its holder still counts as an operator until the role
    // itself is taken away.
    expect([await enter(), await isOperator()]).toEqual([403, true])
    const { body } = await request('GET /api/admin/roles/users', superAdmin)
    expect(body.admin_users.find(({ id }: Caller) => id === person.id).roles).toEqual([
      { role_id: role.id, display_name: '空' },
    ])
    await request(`DELETE /api/admin/roles/users/${person.id}/roles/${role.id}`, superAdmin)
    expect((await request('GET /api/admin/me/permissions', person)).status).toBe(403)
  })

  it('of super-administrators is the flag itself', async () => {
    const person = await house.person()
    const role = await ofSystem('super_admin')
    await request(`POST /api/admin/roles/users/${person.id}/assign`, superAdmin, { role_id: role.id })
    // Giving this role sets the flag on the account, and taking it away below clears the flag
    // again.
    expect((await request('GET /api/auth/profile', person)).body.is_super_admin).toBe(true)
    await request(`DELETE /api/admin/roles/users/${person.id}/roles/${role.id}`, superAdmin)
    expect((await request('GET /api/auth/profile', person)).body).toMatchObject({
      is_super_admin: false,
      is_operator: false,
    })
  })

  it('keep one name each, and lose a description that is left out', async () => {
    const role = {
      name: 'content_moderator',
      display_name: '内容审核员',
      description: '看',
      permissions: ['content:read'],
    }
    const { body } = await request('POST /api/admin/roles', superAdmin, role)
    expect(body).toMatchObject({ ...role, is_system: false })
    expect(await request('POST /api/admin/roles', superAdmin, role)).toMatchObject({
      status: 409,
      body: { code: 'ROLE_EXISTS' },
    })
    // Name and description are set aside, so the change sends neither. It replaces the role's
    // details and doesn't merge them, hence null and not the old text.
    const { description: _, name: __, ...rest } = role
    expect((await request(`PUT /api/admin/roles/${body.id}`, superAdmin, rest)).body.description).toBeNull()
  })
})
