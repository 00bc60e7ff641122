/*
 * Walks a local tool through the OAuth code flow: the consent page, a denial, an approval, the
 * exchange of the code, and then requests with the token it bought. The first test is one story
 * whose steps need each other: the approval yields the code, the code the tool's session, and the
 * user ends that session at the close. The second test spoils a sound request in one parameter at
 * a time and expects a refusal.
 */
import { expect, it } from 'vitest'
import { hashOf } from '../core/secrets.ts'
import { openHouse } from '../testing/house.ts'

const house = await openHouse()
const verifier = 'v'.repeat(43)
/**
 * The redirect address has a query of its own, to show that it survives beside what the answer
 * adds.
 */
const asked = {
  response_type: 'code',
  client_id: 'zelmora-cli',
  redirect_uri: 'http://127.0.0.1:4711/done?from=cli',
  scope: 'entries:view entries:create workspace:delete',
  state: 'as it was',
  code_challenge: hashOf(verifier),
  code_challenge_method: 'S256',
}
const address = (changes: Record<string, string> = {}) =>
  `GET /oauth/authorize?${new URLSearchParams({ ...asked, ...changes })}`

it('lets a local tool into one workspace, with what its user holds and may hand on', async () => {
  const owner = await house.owner()
  const other = await house.owner()
  const { workspaceId } = owner
  const user = { id: owner.id, token: owner.token }
  expect((await house.request(address(), user)).body).toMatchObject({
    client: { name: 'Zelmora CLI' },
    workspace_id: null,
    granted_scopes: [],
    workspaces: [{ id: workspaceId }],
  })
  // A scope that cannot be handed on is listed as denied and does not spoil the rest of the
  // request.
  expect((await house.request(address({ workspace_id: workspaceId }), user)).body).toMatchObject({
    workspace_name: '测试公司',
    granted_scopes: ['entries:view', 'entries:create'],
    denied_scopes: ['workspace:delete'],
  })
  expect((await house.request(address({ workspace_id: other.workspaceId }), user)).body.error).toBe('access_denied')

  const decide = (decision: string) =>
    house.request('POST /oauth/authorize/consent', user, { ...asked, workspace_id: workspaceId, decision })
  const denied = new URL((await decide('deny')).body.redirect_uri)
  expect(Object.fromEntries(denied.searchParams)).toEqual({ from: 'cli', error: 'access_denied', state: 'as it was' })
  const approved = new URL((await decide('approve')).body.redirect_uri)
  expect(approved.searchParams.get('state')).toBe('as it was')

  const exchange = (code_verifier: string) => {
    const { client_id, redirect_uri } = asked
    const code = approved.searchParams.get('code') ?? ''
    const form = new URLSearchParams({ grant_type: 'authorization_code', code, client_id, redirect_uri, code_verifier })
    return house.request('POST /oauth/token', undefined, String(form), {
      'content-type': 'application/x-www-form-urlencoded',
    })
  }
  // A wrong verifier leaves the code usable: the two calls that follow present the same one.
  expect((await exchange('w'.repeat(43))).body.error).toBe('invalid_grant')
  // Two exchanges race for one code. Only one may get it, so the sorted statuses are 200 and 400,
  // whichever call wins.
  const answers = await Promise.all([exchange(verifier), exchange(verifier)])
  expect(answers.map(({ status }) => status).sort()).toEqual([200, 400])
  const { access_token: token } = answers.find(({ status }) => status === 200)?.body ?? {}

  const tool = { id: owner.id, token, workspaceId }
  expect((await house.request('GET /api/journal-entries', tool)).status).toBe(200)
  expect((await house.request('GET /api/audit-logs', tool)).status, 'not among its scopes').toBe(403)
  expect((await house.request('GET /api/auth/profile', { id: '', token })).status).toBe(403)
  const news = await house.request('POST /api/agent/tools/notifications.query/invoke', tool, { arguments: {} })
  expect(news.body.error, 'a person reads them').toMatch(/缺少所需的权限范围/)
  for (const path of ['agent', 'local-agent']) {
    // The user's id serves as a well-formed id that belongs to no plan. Confirming must fail
    // because of who asks, before the plan is looked for; cancelling gets as far as not finding
    // it.
    const plan = `/api/${path}/action-plans/${owner.id}`
    expect((await house.request(`POST ${plan}/confirm`, tool)).body.code, 'a person confirms').toBe('PERSON_REQUIRED')
    expect((await house.request(`POST ${plan}/cancel`, tool)).status).toBe(404)
  }
  // The session is handed another scope directly in the database, so that the next refusal cannot
  // be put down to a missing one.
  await house.superuser.query(`update sessions set tool_scopes = '{tax:file}' where tool_workspace_id = $1`, [
    workspaceId,
  ])
  const submission = `POST /api/tax-correction-tasks/${owner.id}/confirm-submission`
  expect((await house.request(submission, tool, {})).body.code, 'whatever the tool may do').toBe('PERSON_REQUIRED')
  // The same token, pointed at a workspace it was not issued for.
  const intruder = { ...tool, workspaceId: other.workspaceId }
  expect((await house.request('POST /api/accounts', intruder, {})).status).toBe(403)
  const { rows } = await house.superuser.query('select user_id from audit_logs where workspace_id = $1', [
    other.workspaceId,
  ])
  expect(rows, 'a stranger leaves no trace in the log of a company').toEqual([])
  const devices = (await house.request('GET /api/auth/profile/sessions', user)).body.groups
  // The tool's session stands among the user's own devices, and ending it there turns the next
  // request with its token into a 401.
  const [itsSession] = devices.find((group: { device_label: string }) => group.device_label === '本机工具').session_ids
  await house.request(`DELETE /api/auth/profile/sessions/${itsSession}`, user)
  expect((await house.request('GET /api/journal-entries', tool)).status).toBe(401)
})

// The app address in the fourth row is a registered one, but it belongs to a different client.
it.each([
  ['an unknown tool', { client_id: 'other' }],
  ['an address elsewhere', { redirect_uri: 'https://evil.example.com/' }],
  ['a script for an address', { redirect_uri: 'javascript:alert(1)' }],
  ['another app', { redirect_uri: 'zelmora://oauth/callback' }],
  ['no proof of possession', { code_challenge_method: 'plain' }],
])('refuses %s', async (_, changes) => {
  const answer = await house.request(address(changes), await house.person())
  // The pattern asks for at least one Chinese character, since the description is meant for the
  // person.
  expect(answer).toMatchObject({ status: 400, body: { error_description: expect.stringMatching(/[一-鿿]/) } })
})
