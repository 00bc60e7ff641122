import { isMessagingAppAccount } from './messaging-app.ts'

/** What a person is called on the screen, whether or not they have told us. */
export const displayNameOf = ({ name, email }: { name: string | null; email: string }): string =>
  name || (isMessagingAppAccount(email) ? '微信用户' : (email.split('@')[0] ?? ''))
