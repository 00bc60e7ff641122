import { z } from 'zod'
import { endpoint, reply } from '../contract.ts'
import { UserPreferences } from '../preferences.ts'
import { DisplayName, EmailAddress, NewPassword, REGISTER_CODE_LENGTH } from './rules.ts'

export interface SessionTokens {
  accessToken: string
  refreshToken: string
}

export interface SignedInAnswer extends SessionTokens {
  termsAcceptedVersion: string | null
}

export interface Profile {
  id: string
  email: string
  name: string | null
  avatar_url: string | null
  is_super_admin: boolean
  zuzezu_user_id: string | null
  terms_accepted_version: string | null
}

const RefreshToken = z.string().min(1).max(500)

/** A wrong password or code is a 400: a 401 says only that the access token is dead. */
export const session = {
  login: endpoint('POST /api/auth/login', 'anyone', {
    body: z.object({ email: EmailAddress, password: z.string().min(1, '请输入密码').max(200) }),
    reply: reply<SignedInAnswer>(),
  }),
  refresh: endpoint('POST /api/auth/refresh', 'anyone', {
    body: z.object({ token: RefreshToken }),
    reply: reply<SessionTokens>(),
  }),
  shared: endpoint('GET /api/auth/session', 'anyone', { reply: reply<{ accessToken: string }>() }),
  logout: endpoint('POST /api/auth/logout', 'anyone', {
    body: z.object({ token: RefreshToken.optional() }).optional(),
    reply: reply<{ success: true }>(),
  }),
}

export const registration = {
  sendCode: endpoint('POST /api/auth/send-register-code', 'anyone', {
    body: z.object({ email: EmailAddress }),
    reply: reply<{ success: true }>(),
  }),
  register: endpoint('POST /api/auth/register', 'anyone', {
    body: z.object({
      email: EmailAddress,
      password: NewPassword,
      name: DisplayName,
      code: z.string().regex(new RegExp(`^\\d{${REGISTER_CODE_LENGTH}}$`), `请输入${REGISTER_CODE_LENGTH}位验证码`),
      terms_accepted: z.literal(true, '请先阅读并同意用户服务协议和隐私政策'),
    }),
    reply: reply<{ success: true }>(),
  }),
}

export const profile = {
  own: endpoint('GET /api/auth/profile', 'signed-in', { reply: reply<Profile>() }),
  acceptTerms: endpoint('POST /api/auth/accept-terms', 'signed-in', {
    reply: reply<{ terms_accepted_version: string }>(),
  }),
}

export const preferences = {
  read: endpoint('GET /api/auth/profile/preferences', 'signed-in', {
    reply: reply<{ preferences: UserPreferences }>(),
  }),
  save: endpoint('PUT /api/auth/profile/preferences', 'signed-in', {
    body: z.object({ preferences: z.record(z.string(), z.unknown()) }),
    reply: reply<{ preferences: UserPreferences }>(),
  }),
}
