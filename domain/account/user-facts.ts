import { roleLabel } from '../role-label.ts'
import { displayNameOf } from './display-name.ts'
import { isMessagingAppAccount } from './messaging-app.ts'

/** What phones tell people of themselves, and of their part in the open company. */
export const userFacts = (
  user: { name: string | null; email: string } | null,
  member: { role: string } | null | undefined,
) => ({
  name: (user && displayNameOf(user)) || '用户',
  account: !user ? '' : isMessagingAppAccount(user.email) ? '微信账号' : user.email,
  role: member ? roleLabel(member.role) : '',
})
