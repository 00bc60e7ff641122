import { isMessagingAppAccount } from './rules.ts'

/** What a person is called on the screen, whether or not they have told us. */
export const displayNameOf = ({ name, email }: { name: string | null; email: string }): string =>
  name || (isMessagingAppAccount(email) ? '微信用户' : (email.split('@')[0] ?? ''))

/** An emoji is one character to people, but two to a string. */
const firstOf = (text: string): string => Array.from(text)[0] ?? ''

export function initialsOf(displayName: string): string {
  if (displayName === '') return 'U'
  const first = firstOf(displayName)
  if (/[一-龥]/.test(displayName)) return first
  const words = displayName.split(' ')
  return (words.length > 1 ? first + firstOf(words.at(-1) ?? '') : first).toUpperCase()
}
