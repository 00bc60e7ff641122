import { z } from 'zod'

export { isMessagingAppAccount } from './messaging-app.ts'

import { isEasilyGuessed } from './password-strength.ts'

export const REGISTER_MIN_PASSWORD_LENGTH = 8
export const REGISTER_CODE_LENGTH = 6
export const REGISTER_RESEND_SECONDS = 60

/** Trimmed and in lower case: two spellings of an address are one account. */
export const EmailAddress = z
  .string()
  .trim()
  .toLowerCase()
  .max(254, '请输入有效的邮箱地址')
  .pipe(z.email('请输入有效的邮箱地址'))

export const NewPassword = z
  .string('请输入密码')
  .min(REGISTER_MIN_PASSWORD_LENGTH, `密码至少需要${REGISTER_MIN_PASSWORD_LENGTH}个字符`)
  .max(200, '密码最多200个字符')
  .refine((password) => !isEasilyGuessed(password), '这个密码很容易被猜到，请换一个，例如几个互不相关的词')

/** Why this can't be somebody's new password. */
export const newPasswordProblem = (password: string): string | undefined =>
  NewPassword.safeParse(password).error?.issues[0]?.message

export const DisplayName = z
  .string('请先填写显示名称')
  .trim()
  .min(1, '请先填写显示名称')
  .max(100, '显示名称最多100个字符')
