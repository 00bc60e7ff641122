import { isMessagingAppAccount } from './messaging-app.ts'

export const unnamedInMessagingApp = '微信用户'

/** What a person is called on the screen, whether or not they have told us. */
export const displayNameOf = ({ name, email }: { name: string | null; email: string }): string =>
  name || (isMessagingAppAccount(email) ? unnamedInMessagingApp : (email.split('@')[0] ?? ''))
