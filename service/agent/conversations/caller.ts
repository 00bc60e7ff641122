/*
 * Joins the signed-in user, their membership and the HTTP side, and reduces the first two to
 * stored ids.
 */
import type { Member, SignedIn } from '../../core/access/access.ts'
import type { Http } from '../../core/http/serve.ts'
import type { Person } from './conversations.ts'

export interface Caller {
  user: SignedIn
  member: Member
  http: Http
}
export const personOf = ({ user, member }: Omit<Caller, 'http'>): Person => ({
  workspaceId: member.workspaceId,
  userId: user.id,
})
