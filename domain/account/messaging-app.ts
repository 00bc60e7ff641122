/** People who came through the messaging app have this in place of an address, and no password. */
export const placeholderSuffix = '@wechat.placeholder'

export const isMessagingAppAccount = (email: string | null | undefined): boolean =>
  !email || email.endsWith(placeholderSuffix)
