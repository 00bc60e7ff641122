/*
 * Follows one invitation from the mail that carries its link to the moment the guest is a member,
 * and checks on the way that the link fits only the invited address, can be accepted twice at once
 * without harm, and is spent afterwards.
 */
import { expect, it } from 'vitest'
import { openHouse } from '../testing/house.ts'
import { lastMail } from '../testing/people.ts'

const house = await openHouse()

it('lets an invited person in, and nobody else', async () => {
  const owner = await house.owner()
  const roles = (await house.request('GET /api/workspace-roles', owner)).body
  const role = (roles.roles ?? roles).find(({ name }: { name: string }) => name === 'employee')
  const invitation = { email: 'Guest@example.com', role_id: role.id }
  expect((await house.request('POST /api/invitations/send', owner, invitation)).status).toBe(200)
  const token = /token=([\w.-]+)/.exec(await lastMail(house, 'guest@example.com'))?.[1] ?? ''
  const validate = async () => (await house.request(`GET /api/invitations/validate?token=${token}`)).body
  expect(await validate()).toMatchObject({ valid: true, invited_email: 'guest@example.com', role: '员工' })

  const guest = await house.person('guest@example.com')
  const accept = async (person: typeof guest) => house.request('POST /api/invitations/accept', person, { token })
  expect((await accept(await house.person())).status).toBe(403)
  // A double click: both requests get the same answer, and neither fails because the other came
  // first.
  expect((await Promise.all([accept(guest), accept(guest)])).map(({ body }) => body)).toEqual(
    Array(2).fill({ workspace_id: owner.workspaceId }),
  )
  expect(await validate()).toEqual({ valid: false, error: expect.stringContaining('已被使用') })
  expect(
    (await house.request('GET /api/workspace-members/me', { ...guest, workspaceId: owner.workspaceId })).status,
  ).toBe(200)
  // The owner reads the entry, so it must have been recorded for their company.
  const { body: joined } = await house.request('GET /api/audit-logs?action=accept_invitation', owner)
  expect(joined[0]).toMatchObject({ user_email: 'guest@example.com', status: 'success' })
})
