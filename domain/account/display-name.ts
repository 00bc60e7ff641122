import { isMessagingAppAccount } from './rules.ts'

/** What a person is called on the screen, whether or not they have told us. */
export const displayNameOf = ({ name, email }: { name: string | null; email: string }): string =>
  name || (isMessagingAppAccount(email) ? '微信用户' : (email.split('@')[0] ?? ''))

export function initialsOf(displayName: string): string {
  if (displayName === '') return 'U'
  const first = displayName.charAt(0)
  if (/[一-龥]/.test(displayName)) return first
  const words = displayName.split(' ')
  return (words.length > 1 ? first + (words.at(-1)?.charAt(0) ?? '') : first).toUpperCase()
}
