/** In whole days: how long a sign-in may last without a password. */
export const TOKEN_LIFETIME_RANGE = { min: 1, max: 365 } as const
export const DEFAULT_TOKEN_LIFETIME = 30
export const TokenLifetimeDays = [1, 3, 7, 14, 30, 60, 90, 180, 365] as const

export const tokenLifetimeLabel = (days: number): string =>
  days === TOKEN_LIFETIME_RANGE.max ? `${days} 天（最长）` : `${days} 天`
