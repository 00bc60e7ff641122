/*
 * Drives members, roles, invitations and ownership through requests to one house that is opened
 * once and shared by the tests. Each test makes owners of its own and adds its other people to
 * their workspaces, so that its counts and lists hold no one from another test. What the requests
 * don't show, such as a user's address or the text of a message, is read by superuser queries,
 * which also plant unusual names. Invitations are opened and accepted by calling the functions
 * inside a transaction, with the time handed in. Since the routes take a role's id, tests look it
 * up by name first.
 */
import { describe, expect, it } from 'vitest'
import type { WorkspaceRole, WorkspaceRoleCatalog } from '#domain/workspaces/members.ts'
import { type Caller, openHouse } from '../testing/house.ts'
import { acceptInvitation, openInvitation } from './index.ts'

/**
 * Awaited at the top level, so the tests are registered only once the house is open.
 */
const house = await openHouse()
type Here = Required<Caller>

const catalogue = async (caller: Here): Promise<WorkspaceRoleCatalog> =>
  (await house.request('GET /api/workspace-roles', caller)).body
/**
 * Throws on an unknown name, so that a test stops there instead of sending an undefined role_id.
 */
const roleNamed = async (caller: Here, name: string): Promise<WorkspaceRole> => {
  const role = (await catalogue(caller)).roles.find((one) => one.name === name)
  if (!role) throw new Error(`no role ${name}`)
  return role
}
const emailOf = async ({ id }: Caller): Promise<string> =>
  (await house.superuser.query('select email from users where id = $1', [id])).rows[0].email
/**
 * The status isn't looked at, so callers must pass codes that they may give: a refusal's body
 * would be taken for a role.
 */
const newRole = async (caller: Here, name: string, permission_codes: string[]): Promise<WorkspaceRole> =>
  (await house.request('POST /api/workspace-roles', caller, { name, display_name: name, permission_codes })).body

describe('members', () => {
  it('feel a new role and a removal at their next request', async () => {
    const owner = await house.owner()
    const member = await house.memberOf(owner.workspaceId, 'member')
    // The same caller asks before and after, so only the stored role can turn the 200 into a
    // refusal.
    expect((await house.request('GET /api/journal-entries', member)).status).toBe(200)

    const role_id = (await roleNamed(owner, 'employee')).id
    const path = `/api/workspace-members/${member.id}`
    expect((await house.request(`PATCH ${path}`, owner, { role_id })).body).toMatchObject({ role: 'employee' })
    expect((await house.request('GET /api/journal-entries', member)).body.reason_code).toBe('PERMISSION_NOT_GRANTED')

    expect((await house.request(`DELETE ${path}`, owner)).status).toBe(200)
    // The reason differs from the one above: now the membership itself is missing, not a
    // permission within it.
    expect((await house.request('GET /api/workspace-members/me', member)).body.reason_code).toBe('MEMBERSHIP_NOT_FOUND')
    const { body: left } = await house.request('GET /api/workspace-members', owner)
    expect(left.map(({ user_id }: { user_id: string }) => user_id)).toEqual([owner.id])
  })

  it('are told without the made-up address of an account of the messaging app', async () => {
    const owner = await house.owner()
    // With no name, the address is what a display name might fall back on; it must appear neither
    // there nor as the e-mail.
    const change = `update users set name = null, email = 'o1@wechat.placeholder' where id = $1`
    await house.superuser.query(change, [owner.id])
    const { body } = await house.request('GET /api/workspace-members', owner)
    expect(body).toMatchObject([{ display_name: '微信用户', email: null }])
  })

  it('can neither touch the owner nor themselves, nor pass on what they lack', async () => {
    const owner = await house.owner()
    const admin = await house.memberOf(owner.workspaceId, 'admin')
    const [employee, assigner] = [
      await house.memberOf(owner.workspaceId, 'employee'),
      await house.memberOf(owner.workspaceId, 'viewer'),
    ]
    // Its holder may assign roles but has little else to give, which sets the rule on passing on
    // rights apart from the right to assign.
    const own = await newRole(owner, 'assigner', ['members:roles_assign', 'members:invite'])
    await house.request(`PATCH /api/workspace-members/${assigner.id}`, owner, { role_id: own.id })
    const role = async (name: string) => (await roleNamed(owner, name)).id
    const assign = (caller: Here, target: Here, role_id: string) =>
      house.request(`PATCH /api/workspace-members/${target.id}`, caller, { role_id })

    // Each of these is stopped by a rule and not by a missing permission: the target is the owner,
    // the target is the caller, or the role is the owner's.
    expect((await assign(admin, owner, await role('viewer'))).body.code).toBe('OWNER_PROTECTED')
    expect((await house.request(`DELETE /api/workspace-members/${owner.id}`, admin)).status).toBe(409)
    expect((await assign(admin, admin, await role('viewer'))).body.code).toBe('OWN_MEMBERSHIP')
    expect((await assign(admin, employee, await role('owner'))).body.code).toBe('OWNER_ROLE')
    // The last two requests differ only in the role. Admin holds more than the assigner does,
    // hence 403; the assigner's own role adds nothing that they lack, hence 200.
    expect((await assign(assigner, employee, await role('admin'))).status).toBe(403)
    expect((await assign(assigner, employee, own.id)).status).toBe(200)
  })
})

describe('ownership', () => {
  it('has one holder however many transfers run at once', async () => {
    const owner = await house.owner()
    const heirs: Here[] = []
    // Made one after another beforehand, so that only the transfers race.
    while (heirs.length < 5) heirs.push(await house.memberOf(owner.workspaceId, 'member'))
    // All five leave before an answer is awaited, and each is sent as the owner. The first to get
    // through makes the sender an admin, so the other four must fail.
    const answers = await Promise.all(
      heirs.map(({ id }) =>
        house.request(`POST /api/workspaces/${owner.workspaceId}/transfer-owner`, owner, { target_user_id: id }),
      ),
    )
    expect(answers.filter(({ status }) => status === 200)).toHaveLength(1)
    const { body: members } = await house.request('GET /api/workspace-members', owner)
    const roles = members.map(({ user_id, role }: { user_id: string; role: string }) => [user_id, role])
    expect(roles.filter(([, role]: string[]) => role === 'owner')).toHaveLength(1)
    // The former owner stays on as admin and can therefore still list the members above.
    expect(roles).toContainEqual([owner.id, 'admin'])
  })

  it('never gets lost when the heir is removed at the same moment', async () => {
    // Fresh people in each of eight rounds, since a single race might show only one of the two
    // orders.
    for (let round = 0; round < 8; round += 1) {
      const owner = await house.owner()
      const admin = await house.memberOf(owner.workspaceId, 'admin')
      const heir = await house.memberOf(owner.workspaceId, 'member')
      // The answers are ignored because either request may win. If the removal does, the owner
      // keeps the role; if the transfer does, the heir is the owner and can't be removed.
      await Promise.all([
        house.request(`DELETE /api/workspace-members/${heir.id}`, admin),
        house.request(`POST /api/workspaces/${owner.workspaceId}/transfer-owner`, owner, { target_user_id: heir.id }),
      ])
      // The admin asks, as their membership is the one that neither request touches.
      const { body: left } = await house.request('GET /api/workspace-members', admin)
      expect(left.filter(({ role }: { role: string }) => role === 'owner')).toHaveLength(1)
    }
  })

  it('stays when the other is no member', async () => {
    const owner = await house.owner()
    // A user who exists but isn't in the workspace, so the refusal rests on membership and not on
    // an unknown id.
    const stranger = await house.person()
    const path = `POST /api/workspaces/${owner.workspaceId}/transfer-owner`
    expect((await house.request(path, owner, { target_user_id: stranger.id })).status).toBe(409)
    expect((await house.request('GET /api/workspace-members/me', owner)).body.role).toBe('owner')
  })
})

describe('an invitation', () => {
  // Gives the tokens sent to an address, oldest first, so that the place in the list tells which
  // sending each came from. A token is URL-encoded in the text and ends at the first white space;
  // a text without one yields an empty string.
  const tokens = async (email: string): Promise<string[]> => {
    const { rows } = await house.superuser.query('select text from outbox where recipient = $1 order by created_at', [
      email,
    ])
    return rows.map(({ text }) => decodeURIComponent(/token=(\S+)/.exec(text)?.[1] ?? ''))
  }
  // The address is passed apart from the user, so that a test can present a token under another
  // one. The transaction names no workspace, as the guest isn't in it yet.
  const accept = (user: Caller, email: string, token: string) =>
    house.database.transact({ userId: user.id }, (db) =>
      acceptInvitation(db, { id: user.id, email, name: null }, token, house.clock.now),
    )

  it('leads one person into the role that it names, once', async () => {
    const owner = await house.owner()
    const guest = await house.person()
    const email = await emailOf(guest)
    const role_id = (await roleNamed(owner, 'finance_specialist')).id
    // Sent in capitals but looked up below in the stored spelling: capitals must not make another
    // guest.
    const send = () => house.request('POST /api/invitations/send', owner, { email: email.toUpperCase(), role_id })
    await send()
    // Moves the clock between the sendings, because tokens orders by created_at alone.
    house.later(1000)
    await send()
    const [replaced = '', token = ''] = await tokens(email)
    const open = (text: string) => house.database.transact({}, (db) => openInvitation(db, text, house.clock.now))
    // Sending again replaces the invitation: the first token is unknown from then on, and one
    // invitation is pending, not two.
    await expect(open(replaced)).rejects.toMatchObject({ status: 404 })
    expect(await open(token)).toMatchObject({ workspaceName: '测试公司', email, role: 'finance_specialist' })
    expect((await house.request('GET /api/invitations/pending', owner)).body).toHaveLength(1)

    // A refusal for the wrong address must not use the token up, as the guest accepts with it
    // next.
    await expect(accept(await house.person(), 'somebody@example.com', token)).rejects.toMatchObject({ status: 403 })
    // Two acceptances at once both succeed with the same workspace, so the later one is answered
    // like the first instead of failing.
    const accepted = await Promise.all([accept(guest, email, token), accept(guest, email, token)])
    expect(accepted.map(({ workspaceId }) => workspaceId)).toEqual([owner.workspaceId, owner.workspaceId])
    const me = await house.request('GET /api/workspace-members/me', { ...guest, workspaceId: owner.workspaceId })
    expect(me.body.role).toBe('finance_specialist')
    expect((await house.request('GET /api/invitations/pending', owner)).body).toEqual([])
    expect((await send()).body.code).toBe('ALREADY_MEMBER')

    // Once the member has been removed, the used token is no way back in: the repeat that
    // succeeded above now gets 410.
    await house.request(`DELETE /api/workspace-members/${guest.id}`, owner)
    await expect(accept(guest, email, token)).rejects.toMatchObject({ status: 410 })
  })

  // Each row holds the company's name, the inviter's name and the expected sentence. Line breaks
  // in a name shrink to one space, so it can't start a line of its own. A web address in either
  // name, even with a full-width dot, drops both names in favour of a general sentence, while
  // plain digits may stay.
  it.each([
    ['杭州云起', '李雷', '李雷 邀请您以“员工”身份加入工作区「杭州云起」。'],
    ['退税请加微信 12345', '李\n\n雷', '李 雷 邀请您以“员工”身份加入工作区「退税请加微信 12345」。'],
    ['领奖 https://prizes.test/win', '李雷', '邀请您加入一个工作区。'],
    ['杭州云起', '登录 prizes．test 领奖', '邀请您加入一个工作区。'],
  ])('into %s by %s names them in its text alone', async (company, name, sentence) => {
    const owner = await house.owner()
    await house.superuser.query('update workspaces set name = $2 where id = $1', [owner.workspaceId, company])
    await house.superuser.query('update users set name = $2 where id = $1', [owner.id, name])
    // The owner's id makes the address unique to this row of the table, so rows[0] is its message.
    const email = `guest-${owner.id}@example.org`
    const role_id = (await roleNamed(owner, 'employee')).id
    expect((await house.request('POST /api/invitations/send', owner, { email, role_id })).status).toBe(200)
    const { rows } = await house.superuser.query('select subject, text from outbox where recipient = $1', [email])
    // The subject is the same for every row, which keeps both names out of it.
    expect(rows[0].subject).toBe('Zelmora：您收到一份工作区邀请 / Invitation to a workspace')
    expect(rows[0].text.split('\n')[0]).toContain(sentence)
    // Searches the whole text, where the check before it reads the first line only.
    expect(rows[0].text).not.toMatch(/prizes/)
  })

  it('sent to many tells each address its own outcome', async () => {
    const owner = await house.owner()
    const member = await emailOf(await house.memberOf(owner.workspaceId, 'member'))
    const role_id = (await roleNamed(owner, 'member')).id
    // One address for each outcome; the last repeats the first in other letters and counts as a
    // duplicate. The results keep the order and spelling of the request.
    const emails = ['new@example.com', member, 'no address', 'NEW@example.com']
    const { body } = await house.request('POST /api/invitations/bulk', owner, { emails, role_id })
    expect(body.results).toEqual([
      { email: 'new@example.com', ok: true },
      { email: member, ok: false, error: '对方已经是此工作区的成员' },
      { email: 'no address', ok: false, error: '邮箱格式不正确' },
      { email: 'NEW@example.com', ok: false, error: '邮箱重复' },
    ])
    // Eleven addresses are refused as a whole, without a result for each.
    const many = Array.from({ length: 11 }, (_, index) => `p${index}@example.com`)
    expect((await house.request('POST /api/invitations/bulk', owner, { emails: many, role_id })).status).toBe(422)
  })

  it('floods no mailbox, and keeps no other company from inviting somebody', async () => {
    const [owner, other] = [await house.owner(), await house.owner()]
    const send = async (email: string, from = owner) => {
      const role_id = (await roleNamed(from, 'viewer')).id
      return house.request('POST /api/invitations/send', from, { email, role_id })
    }
    const answers: number[] = []
    // One after another, so that the statuses stand in order: ten pass and the eleventh gets 429.
    while (answers.length < 11) answers.push((await send('flooded@example.com')).status)
    expect(answers).toEqual([...Array(10).fill(200), 429])
    // The refused sending leaves no message behind.
    expect(await tokens('flooded@example.com')).toHaveLength(10)
    // The limit belongs to a company and an address together: the same owner may write to another
    // address, and another owner to this one.
    expect((await send('another@example.com')).status).toBe(200)
    expect((await send('flooded@example.com', other)).status).toBe(200)
  })

  it('ends by itself and when it is taken back', async () => {
    const owner = await house.owner()
    const role_id = (await roleNamed(owner, 'viewer')).id
    const send = (email: string) => house.request('POST /api/invitations/send', owner, { email, role_id })
    const { body: sent } = await send('gone@example.com')
    await send('late@example.com')
    expect((await house.request(`DELETE /api/invitations/${sent.id}`, owner)).status).toBe(200)
    // Taking an invitation back leaves its message in the outbox, so its token can still be tried.
    const [[gone = ''], [late = '']] = [await tokens('gone@example.com'), await tokens('late@example.com')]
    const inTime = house.clock.now
    // Thirty days in milliseconds, handed in as the present; the house's own clock stays put.
    const nextMonth = new Date(inTime.getTime() + 30 * 86_400_000)
    const open = (token: string, now: Date) => house.database.transact({}, (db) => openInvitation(db, token, now))
    // A withdrawn invitation is as unknown as a replaced one, 404, while one that has run out gets
    // 410.
    await expect(open(gone, inTime)).rejects.toMatchObject({ status: 404 })
    await expect(open(late, nextMonth)).rejects.toMatchObject({ status: 410 })
  })
})

describe('roles of one’s own', () => {
  it('take only codes that their maker may give, and changes of the version that was read', async () => {
    const owner = await house.owner()
    // May make and edit roles, but of the codes given out below holds only tax:view.
    const maker = await newRole(owner, 'role_maker', [
      'roles:create',
      'roles:edit',
      'roles:permissions_assign',
      'tax:view',
    ])
    const person = await house.memberOf(owner.workspaceId, 'viewer')
    await house.request(`PATCH /api/workspace-members/${person.id}`, owner, { role_id: maker.id })

    const beyond = { name: 'too_much', display_name: '越权', permission_codes: ['entries:post'] }
    expect((await house.request('POST /api/workspace-roles', person, beyond)).status).toBe(403)
    // Made by the owner, so it can hold a code that the maker lacks.
    const mixed = await newRole(owner, 'mixed', ['entries:post', 'tax:view'])
    const edit = (caller: Here, expected_version: number, permission_codes: string[]) =>
      house.request(`PATCH /api/workspace-roles/${mixed.id}`, caller, {
        expected_version,
        display_name: '混合',
        permission_codes,
      })
    // A code that the role already has may stay although the editor lacks it. The edit takes
    // tax:view away and raises the version from 1 to 2.
    expect((await edit(person, 1, ['entries:post'])).body).toMatchObject({ version: 2, permissions: ['entries:post'] })
    // Still names version 1, so even the owner is refused and the edit before it isn't
    // overwritten.
    expect((await edit(owner, 1, [])).body.code).toBe('CHANGED_MEANWHILE')
    // The version is right this time; adding entries:view, which the editor lacks, is what fails.
    expect((await edit(person, 2, ['entries:post', 'entries:view'])).status).toBe(403)
  })

  it('shut their members out when they are deactivated; system roles and one’s own can’t be', async () => {
    const owner = await house.owner()
    // Has roles:delete, so that the refusal to end it comes from its being the caller's own role,
    // and roles:view, so that later only its inactive state shuts the member out.
    const role = await newRole(owner, 'shortlived', ['roles:delete', 'roles:view'])
    const person = await house.memberOf(owner.workspaceId, 'viewer')
    await house.request(`PATCH /api/workspace-members/${person.id}`, owner, { role_id: role.id })
    const end = (caller: Here, { id, version }: WorkspaceRole) =>
      house.request(`DELETE /api/workspace-roles/${id}?expected_version=${version}`, caller)
    expect((await end(person, role)).body.code).toBe('OWN_ROLE')
    expect((await end(owner, await roleNamed(owner, 'viewer'))).body.code).toBe('SYSTEM_ROLE')
    expect((await end(owner, role)).body.status).toBe('inactive')
    expect((await house.request('GET /api/workspace-roles', person)).body.reason_code).toBe('ROLE_INACTIVE')
    // The ended role stays in the catalogue, after the eight system roles.
    expect((await catalogue(owner)).roles.map(({ name }) => name)).toEqual([
      'owner',
      'admin',
      'member',
      'finance_specialist',
      'tax_specialist',
      'legal_specialist',
      'viewer',
      'employee',
      'shortlived',
    ])
  })
})
