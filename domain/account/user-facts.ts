import { displayNameOf } from './display-name.ts'
import { isMessagingAppAccount } from './messaging-app.ts'

const roleNames: Readonly<Record<string, string>> = { owner: '管理员', admin: '管理员', member: '成员' }

/** What phones tell people of themselves, and of their part in the open company. */
export const userFacts = (
  user: { name: string | null; email: string } | null,
  member: { role: string } | null | undefined,
) => ({
  name: (user && displayNameOf(user)) || '用户',
  account: !user ? '' : isMessagingAppAccount(user.email) ? '微信账号' : user.email,
  role: roleNames[member?.role ?? ''] ?? '',
})
