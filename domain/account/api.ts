/*
 * Declares the HTTP endpoints around an account: signing in and out, registration, passwords, the
 * second factor, devices, profile and settings, and invitations. Each entry joins a method and
 * path with who may call it, the schema of its input and the type of its reply. Zod checks what
 * comes in, whereas the reply types exist for the compiler alone. Several calls build on each
 * other, in that a token from one reply goes into the body of the next.
 */
import { z } from 'zod'
import { endpoint, file, reply, stream, upload } from '../endpoint.ts'
import { PageNumber } from '../inputs.ts'
import type { UserPreferences } from '../preferences.ts'
import { CLOSED_ANNOUNCEMENTS_TYPE, NOTIFICATION_SETTINGS_TYPE } from './notifications.ts'
import { DisplayName, EmailAddress, NewPassword, REGISTER_CODE_LENGTH } from './rules.ts'
import { cleanSecondFactor, isSecondFactor, TOTP_LENGTH } from './second-factor.ts'
import { TOKEN_LIFETIME_RANGE } from './sign-in-lifetime.ts'

/**
 * `refresh` gives a whole new pair for a refresh token, while `shared` gives an access token
 * alone.
 */
export interface SessionTokens {
  accessToken: string
  refreshToken: string
}

/**
 * The field is in camel case here, but the profile spells it `terms_accepted_version`.
 */
export interface SignedInAnswer extends SessionTokens {
  termsAcceptedVersion: string | null
}

/** The password was right, and a second factor is due. */
export interface SecondFactorWanted {
  /**
   * Being the literal `true`, present in this answer alone, it lets a caller tell the possible
   * answers of `login` apart.
   */
  mfa_required: true
  /**
   * Goes back with the code to `secondFactorApi.verify`, which answers with the session.
   */
  mfa_token: string
}

/** An operator has typed the password. A code is on its way to the mailbox, with which `reset` takes an own one. */
export interface OwnPasswordWanted {
  own_password_required: true
  /**
   * Sent as `token` to `passwordsApi.reset`, together with the mailed `code`.
   */
  reset_token: string
}

export interface Profile {
  id: string
  email: string
  name: string | null
  avatar_url: string | null
  is_super_admin: boolean
  /** May enter the platform's console. */
  is_operator: boolean
  zuzezu_user_id: string | null
  terms_accepted_version: string | null
  /** The largest file that may be uploaded. */
  max_upload_size_bytes: number
}

/**
 * The upper bounds here and below stop overlong input at the schema, before a handler sees it.
 */
const RefreshToken = z.string().min(1).max(500)
const Secret = z.string().min(1).max(500)
/**
 * For a password that already exists. It is only bounded, not held to the rules of `NewPassword`,
 * because one that breaks those rules must still be able to sign in or be changed.
 */
const Password = z.string().min(1, '请输入密码').max(200)
/**
 * Pattern and message take the length from the same constant and so can't disagree. The backslash
 * is doubled because the pattern is built from a string.
 */
const MailedCode = z
  .string()
  .regex(new RegExp(`^\\d{${REGISTER_CODE_LENGTH}}$`), `请输入${REGISTER_CODE_LENGTH}位验证码`)
/**
 * Cleaning comes before the check, so ` 12 34-56x` is judged as `1234-56`, and the handler
 * receives the cleaned form.
 */
const SecondFactor = z.string().transform(cleanSecondFactor).refine(isSecondFactor, '请输入 6 位动态码或恢复码')
/**
 * Takes no recovery code, unlike `SecondFactor`: it serves `verifySetup`, whose reply is what
 * first hands those codes out.
 */
const AppCode = z.object({
  code: z.string().regex(new RegExp(`^\\d{${TOTP_LENGTH}}$`), `请输入${TOTP_LENGTH}位动态码`),
})

/**
 * There is no `false`: a failure shows in the status of the answer, not in this field.
 */
export interface Done {
  success: true
}

/** A wrong password or code is a 400: a 401 says only that the access token is dead. */
export const sessionApi = {
  login: endpoint('POST /api/auth/login', 'anyone', {
    act: ['login', 'user'],
    body: z.object({ email: EmailAddress, password: Password }),
    reply: reply<SignedInAnswer | SecondFactorWanted | OwnPasswordWanted>(),
  }),
  refresh: endpoint('POST /api/auth/refresh', 'anyone', {
    act: ['update', 'session'],
    body: z.object({ token: RefreshToken }),
    reply: reply<SessionTokens>(),
  }),
  shared: endpoint('GET /api/auth/session', 'anyone', { reply: reply<{ accessToken: string }>() }),
  logout: endpoint('POST /api/auth/logout', 'anyone', {
    act: ['logout', 'user'],
    // Whatever stands there, the sign-out succeeds and takes the cookie away.
    body: z.object({ token: RefreshToken.optional().catch(undefined) }).optional(),
    reply: reply<Done>(),
  }),
}

/**
 * `sendCode` comes first, since `register` demands the mailed code along with the address.
 */
export const registrationApi = {
  sendCode: endpoint('POST /api/auth/send-register-code', 'anyone', {
    act: ['create', 'user'],
    body: z.object({ email: EmailAddress }),
    /** While no mail server is set, people on the same machine learn where the mail can be read. */
    reply: reply<Done & { mailbox?: string }>(),
  }),
  register: endpoint('POST /api/auth/register', 'anyone', {
    act: ['create', 'user'],
    body: z.object({
      email: EmailAddress,
      password: NewPassword,
      name: DisplayName,
      code: MailedCode,
      terms_accepted: z.literal(true, '请先阅读并同意用户服务协议和隐私政策'),
    }),
    reply: reply<Done>(),
  }),
}

/**
 * `forgot` and `reset` are open to anyone, because whoever has lost the password can't sign in;
 * the token stands in for it. `change` needs a session and the current password as well.
 */
export const passwordsApi = {
  forgot: endpoint('POST /api/auth/forgot-password', 'anyone', {
    act: ['reset_password', 'user'],
    body: z.object({ email: EmailAddress }),
    reply: reply<Done>(),
  }),
  reset: endpoint('POST /api/auth/reset-password', 'anyone', {
    act: ['reset_password', 'user'],
    body: z.object({ token: Secret, password: NewPassword, code: MailedCode.optional() }),
    reply: reply<Done>(),
  }),
  change: endpoint('POST /api/auth/profile/change-password', 'signed-in', {
    act: ['change_password', 'user'],
    body: z.object({ current_password: Password, new_password: NewPassword }),
    reply: reply<Done>(),
  }),
}

/**
 * To switch it on, `setup` gives the secret and `verifySetup` takes a code made from it, then
 * returns the recovery codes. `verify` belongs to signing in and is open to anyone, because no
 * session exists yet: `mfa_token` carries over the password step.
 */
export const secondFactorApi = {
  verify: endpoint('POST /api/auth/mfa/verify', 'anyone', {
    act: ['login', 'user'],
    body: z.object({
      mfa_token: Secret,
      code: SecondFactor,
    }),
    reply: reply<SignedInAnswer & { replacement_backup_code?: string }>(),
  }),
  status: endpoint('GET /api/auth/mfa/status', 'signed-in', { reply: reply<{ mfa_enabled: boolean }>() }),
  remaining: endpoint('GET /api/auth/mfa/backup-codes/remaining', 'signed-in', {
    reply: reply<{ remaining: number }>(),
  }),
  setup: endpoint('POST /api/auth/mfa/setup', 'signed-in', {
    act: ['enable_mfa', 'user'],
    reply: reply<{ otpauth_url: string; secret: string }>(),
  }),
  verifySetup: endpoint('POST /api/auth/mfa/verify-setup', 'signed-in', {
    act: ['enable_mfa', 'user'],
    body: AppCode,
    reply: reply<{ backup_codes: string[] }>(),
  }),
  /** Takes a recovery code too: whoever has lost the app's phone must get rid of it. */
  disable: endpoint('POST /api/auth/mfa/disable', 'signed-in', {
    act: ['disable_mfa', 'user'],
    body: z.object({ code: SecondFactor }),
    reply: reply<Done>(),
  }),
}

/**
 * Of the two, only `qrToken` is taken by `confirm`.
 */
export interface QrLoginCode {
  qrToken: string
  channelToken: string
}

/**
 * The waiting computer has no session, so `initiate` is open to anyone. The session that `confirm`
 * requires is that of the person who approves the sign-in.
 */
export const qrSignInApi = {
  initiate: endpoint('POST /api/auth/qr/initiate', 'anyone', {
    act: ['login', 'user'],
    reply: reply<QrLoginCode>(),
  }),
  confirm: endpoint('POST /api/auth/qr/confirm', 'signed-in', {
    act: ['confirm_qr_login', 'user'],
    body: z.object({ qrToken: z.guid('二维码格式错误') }),
    reply: reply<Done>(),
  }),
}

export interface DeviceSession {
  id: string
  user_agent: string | null
  last_used_at: string | null
  created_at: string
  /** The one that asks. */
  is_current: boolean
}

/**
 * `session_ids` has the form that `endSeveral` takes, so a whole device can be signed out in one
 * call.
 */
export interface DeviceSessionGroup {
  device_label: string
  ip_address: string | null
  session_count: number
  last_used_at: string | null
  session_ids: string[]
  sessions: DeviceSession[]
}

/**
 * `/sessions/batch` also fits the pattern `/sessions/:id`, so the fixed path must win when a
 * request is matched. Query values arrive as text, hence the coercion: `limit=25` becomes 25, none
 * becomes 10, and 101 is refused.
 */
export const devicesApi = {
  list: endpoint('GET /api/auth/profile/sessions', 'signed-in', {
    query: z.object({
      group_by: z.literal('device').default('device'),
      page: PageNumber,
      limit: z.coerce.number().int().min(1).max(100).default(10),
    }),
    reply: reply<{
      groups: DeviceSessionGroup[]
      pagination: { page: number; limit: number; total: number; total_pages: number }
    }>(),
  }),
  /** Without a refresh token the caller's own session is the one that stays. */
  endOthers: endpoint('DELETE /api/auth/profile/sessions', 'signed-in', {
    act: ['end_session', 'user'],
    body: z.object({ refresh_token: RefreshToken.optional() }).optional(),
    reply: reply<Done>(),
  }),
  endSeveral: endpoint('DELETE /api/auth/profile/sessions/batch', 'signed-in', {
    act: ['end_session', 'user'],
    body: z.object({ ids: z.array(z.guid()).max(1000) }),
    reply: reply<Done>(),
  }),
  endOne: endpoint('DELETE /api/auth/profile/sessions/:id', 'signed-in', {
    act: ['end_session', 'user'],
    reply: reply<Done>(),
  }),
}

export interface SecurityEvent {
  id: string
  created_at: string
  action: string
  /** Somebody tried, and was refused. */
  is_refused: boolean
  ip_address: string | null
}

export const securityLogApi = {
  /** What was done to the caller's own account, newest first. */
  own: endpoint('GET /api/auth/profile/security-events', 'signed-in', {
    query: z.object({ limit: z.coerce.number().int().min(1).max(100).default(20) }),
    reply: reply<SecurityEvent[]>(),
  }),
}

/**
 * `effective` is a number even where `override` and `globalDefault` are both null, so it is the
 * one to show. Each of the three calls below answers with this whole record, and a client needn't
 * read again after a change.
 */
export interface TokenLifetime {
  override: number | null
  effective: number
  globalDefault: number | null
  range: { min: number; max: number }
}

const { min, max } = TOKEN_LIFETIME_RANGE
/**
 * One sentence serves every check on `days`, so text, a fraction and a number out of range are
 * refused in the same words.
 */
const days = `请选择 ${min} 到 ${max} 之间的整天数`

export const signInLifetimeApi = {
  read: endpoint('GET /api/auth/me/token-expiration', 'signed-in', { reply: reply<TokenLifetime>() }),
  choose: endpoint('PUT /api/auth/me/token-expiration', 'signed-in', {
    act: ['update', 'user'],
    body: z.object({ days: z.number(days).int(days).min(min, days).max(max, days) }),
    reply: reply<TokenLifetime>(),
  }),
  inherit: endpoint('DELETE /api/auth/me/token-expiration', 'signed-in', {
    act: ['update', 'user'],
    reply: reply<TokenLifetime>(),
  }),
}

/**
 * `change` refuses unknown fields and an empty object. It can only remove a picture, as
 * `avatar_url` takes nothing but null; a new one goes through `uploadAvatar`. A new address takes
 * two steps, `sendEmailCode` and then `verifyEmailCode` with the same address.
 */
export const profileApi = {
  own: endpoint('GET /api/auth/profile', 'signed-in', { reply: reply<Profile>(), isBackground: true }),
  change: endpoint('PATCH /api/auth/profile', 'signed-in', {
    act: ['update', 'user'],
    body: z
      .strictObject({ name: DisplayName.optional(), avatar_url: z.null().optional() })
      .refine((changes) => Object.keys(changes).length > 0, '没有需要保存的修改'),
    reply: reply<Profile>(),
  }),
  uploadAvatar: endpoint('POST /api/profile/upload-avatar', 'signed-in', {
    act: ['update', 'user'],
    body: upload,
    reply: reply<{ avatar_url: string }>(),
  }),
  avatar: endpoint('GET /uploads/avatars/:name', 'anyone', { reply: file() }),
  sendEmailCode: endpoint('POST /api/auth/profile/send-email-code', 'signed-in', {
    act: ['bind_email', 'user'],
    body: z.object({ email: EmailAddress }),
    reply: reply<Done>(),
  }),
  verifyEmailCode: endpoint('POST /api/auth/profile/verify-email-code', 'signed-in', {
    act: ['bind_email', 'user'],
    body: z.object({ email: EmailAddress, code: MailedCode }),
    reply: reply<Done>(),
  }),
  dataExport: endpoint('GET /api/auth/profile/data-export', 'signed-in', { reply: stream() }),
  /** The password is needed exactly when the account has one. */
  erase: endpoint('DELETE /api/auth/profile', 'signed-in', {
    act: ['erase_account', 'user'],
    body: z.object({ password: Password.optional() }),
    reply: reply<{ status: 'erased' | 'anonymized' }>(),
  }),
  acceptTerms: endpoint('POST /api/auth/accept-terms', 'signed-in', {
    act: ['update', 'user'],
    reply: reply<{ terms_accepted_version: string }>(),
  }),
}

/**
 * The schema takes any record, so only the size, at most 32,768 bytes, is limited here. The reply
 * carries the preferences in their typed form.
 */
export const preferencesApi = {
  read: endpoint('GET /api/auth/profile/preferences', 'signed-in', {
    isBackground: true,
    reply: reply<{ preferences: UserPreferences }>(),
  }),
  save: endpoint('PUT /api/auth/profile/preferences', 'signed-in', {
    act: ['update', 'user'],
    largestBody: 32 * 1024,
    body: z.object({ preferences: z.record(z.string(), z.unknown()) }),
    reply: reply<{ preferences: UserPreferences }>(),
  }),
}

/**
 * Keeps the types to these two; any other name is refused on reading and on saving.
 */
const SettingsType = z.enum([NOTIFICATION_SETTINGS_TYPE, CLOSED_ANNOUNCEMENTS_TYPE])
type SettingsRecord = Record<string, unknown>

/** Records of the client's own making, one per person and type; the last write stands. */
export const personalSettingsApi = {
  read: endpoint('GET /api/auth/profile/settings', 'signed-in', {
    query: z.object({ type: SettingsType }),
    reply: reply<SettingsRecord>(),
  }),
  save: endpoint('POST /api/auth/profile/settings', 'signed-in', {
    act: ['update', 'user'],
    largestBody: 8 * 1024,
    body: z.object({ type: SettingsType, settings: z.record(z.string(), z.unknown()) }),
    reply: reply<SettingsRecord>(),
  }),
}

/**
 * A sign-in by this way may still ask for a second factor, but unlike `login` it never answers
 * with `OwnPasswordWanted`.
 */
export const zuzezuApi = {
  exchange: endpoint('POST /api/auth/zuzezu/callback', 'anyone', {
    act: ['login', 'user'],
    body: z.object({ code: Secret, state: Secret }),
    reply: reply<SignedInAnswer | SecondFactorWanted>(),
  }),
}

/**
 * Everything but `valid` is optional, so check that first and expect gaps in the rest.
 */
export interface InvitationValidation {
  valid: boolean
  error?: string
  workspace_name?: string
  invited_email?: string
  /** The plain name for admin, member and viewer, else what the company calls the role. */
  role?: string
  expires_at?: string
}

/**
 * A link without a token passes the schema as an empty one and so gets an ordinary answer from
 * `validate`. That call is open to anyone, so an invitation can be shown before signing in;
 * accepting it needs a session.
 */
export const invitationLinksApi = {
  validate: endpoint('GET /api/invitations/validate', 'anyone', {
    query: z.object({ token: z.string().max(500).default('') }),
    reply: reply<InvitationValidation>(),
  }),
  accept: endpoint('POST /api/invitations/accept', 'signed-in', {
    act: ['accept_invitation', 'workspace'],
    body: z.object({ token: Secret }),
    reply: reply<{ workspace_id: string }>(),
  }),
}
