/*
 * Sends requests to a shared test house to check two rules that a company can set for its members:
 * the idle timeout and the list of allowed addresses. Each test sets up its own company, but all
 * share one clock that later() moves on, so the minutes add up from step to step and the order of
 * requests matters.
 */
import { describe, expect, it } from 'vitest'
import { openHouse } from '../../testing/house.ts'
import { isSignedIn } from '../../testing/people.ts'

const house = await openHouse()
const { later } = house
const minute = 60_000

describe('what a company asks of its members', () => {
  const secured = async (security: object) => {
    const owner = await house.owner()
    const settings = JSON.stringify({ security })
    // Written straight to the table, so no endpoint checks the values, and before the member makes
    // a first request.
    await house.superuser.query('update workspaces set settings = $2 where id = $1', [owner.workspaceId, settings])
    return { owner, member: await house.memberOf(owner.workspaceId, 'member') }
  }

  it('ends a session after the set time without a person at work', async () => {
    const { member } = await secured({ session_timeout_minutes: 5 })
    const work = () => house.request('GET /api/accounts', member)
    later(4 * minute)
    expect((await work()).status).toBe(200)
    later(4 * minute)
    expect((await house.request('GET /api/auth/profile', member)).status, 'asked by the page itself').toBe(200)
    // Eight minutes have passed since the start, more than the five allowed, so this passes only
    // because the first request for accounts was noted as work four minutes ago.
    expect((await work()).status, 'work counts').toBe(200)
    later(6 * minute)
    expect((await house.request('GET /api/workspace-members/me', member)).status).toBe(401)
    expect(await isSignedIn(house, member.token)).toBe(false)
  })

  it('is not evaded by work elsewhere', async () => {
    const { owner, member } = await secured({ session_timeout_minutes: 5 })
    const other = await house.owner()
    await house.superuser.query(
      `insert into workspace_members (workspace_id, user_id, role, role_id)
       select workspace_id, $2, name, id from workspace_roles where workspace_id = $1 and name = 'member'`,
      [other.workspaceId, member.id],
    )
    later(6 * minute)
    expect((await house.request('GET /api/auth/mfa/status', owner)).status).toBe(200)
    expect((await house.request('GET /api/accounts', owner)).body.code).toBe('SESSION_IDLE')
    // Six idle minutes exceed the first company's limit of five. Work in the other company renews
    // the session's activity but also puts the first on the session's idle list, so two minutes
    // later the first still refuses.
    const elsewhere = () => house.request('GET /api/accounts', { ...member, workspaceId: other.workspaceId })
    expect((await elsewhere()).status).toBe(200)
    later(2 * minute)
    expect((await elsewhere()).status).toBe(200)
    expect((await house.request('GET /api/accounts', member)).body.code).toBe('SESSION_IDLE')
  })

  it('keeps people of other addresses out, but for those who can mend a wrong entry', async () => {
    const { owner, member } = await secured({ ip_whitelist: ['10.0.0.0/24'] })
    expect((await house.request('GET /api/accounts', owner)).body.code).toBe('ADDRESS_NOT_ALLOWED')
    expect((await house.request('GET /api/workspace-members/me', owner)).status).toBe(200)
    expect((await house.request('GET /api/workspace-members/me', member)).status).toBe(403)
    const mend = { settings: { security: { ip_whitelist: ['127.0.0.1'] } } }
    const mistyped = { settings: { security: { ip_whitelist: ['127.0.0.1', '999.1.1.1'] } } }
    // One entry that can't be read fails the whole change, even beside a good one.
    expect((await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, mistyped)).status).toBe(422)
    expect((await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, member, mend)).status).toBe(403)
    expect((await house.request(`PATCH /api/workspaces/${owner.workspaceId}`, owner, mend)).status).toBe(200)
    expect((await house.request('GET /api/accounts', member)).status).toBe(200)
    // The range doesn't cover this machine; the entry localhost alone lets the request in.
    const open = await secured({ ip_whitelist: ['10.0.0.0/24', 'localhost'] })
    expect((await house.request('GET /api/accounts', open.member)).status).toBe(200)
  })
})
