import { countAttempt, countUse, hasTried, networkOf } from '../access/attempts.ts'
import type { Db } from '../database/database.ts'
import { newId } from '../ids.ts'
import { refuse } from '../refusal.ts'
import { outbox } from './tables.ts'

/** What people send to the platform's operators. */
export type Arrival = '新的合作需求' | '新的算法申诉' | '新的企业认证申请' | '新的帮助留言' | '新的政策线索'

/**
 * All that our subjects ever say. Whatever people have typed, their names too, stands in the text: a subject is taken
 * for our own word.
 */
export type MailSubject =
  | 'Zelmora 注册验证码 / Verification code'
  | 'Zelmora 邮箱绑定验证码 / Verification code'
  | 'Zelmora 重置密码 / Reset your password'
  | 'Zelmora 设置您自己的密码 / Choose your own password'
  | 'Zelmora 密码已由客服重置 / Your password was reset by support'
  | 'Zelmora：您收到一份工作区邀请 / Invitation to a workspace'
  | 'Zelmora：您的反馈有了回复'
  | 'Zelmora：有新的记账凭证'
  | 'Zelmora：您的凭证有审核结果'
  | 'Zelmora：会计期间已结账'
  | `Zelmora：您有 ${number} 条通知`
  | `Zelmora：${number} 项申报即将截止`
  | `Zelmora：收到${Arrival}`
  | 'Zelmora：您的工作区已被平台停用'
  | 'Zelmora：您的工作区已恢复启用'
  | 'Zelmora：您的工作区已被平台删除'
  | 'Zelmora：AI 服务有新的接口地址或密钥'
  | '合规知识即将复核逾期'
  | '税务规则即将到期，尚无后续版本'
  | '税务日历缺少申报截止日'

export interface Mail {
  to: string
  subject: MailSubject
  text: string
}

/** Leaves only when the caller's transaction commits. */
export const sendMail = (db: Db, mail: Mail, now: Date) =>
  db.insert(outbox).values({
    id: newId(now.getTime()),
    recipient: mail.to,
    subject: mail.subject,
    text: mail.text,
    createdAt: now,
    dueAt: now,
  })

const mailsFrom = { most: 100, minutes: 60 }
const mailsTo = { most: 10, minutes: 60 }
const mailsOfAll = { most: 60, minutes: 60 }

/** Each is counted by itself: whoever asks for mails of one kind keeps no other from anybody. */
export type MailPurpose = 'register' | 'bind' | 'reset' | 'own-password' | 'invite'

/**
 * For what people send to an address that they typed: nobody may flood a mailbox from here, nor many of them. What
 * others have sent there keeps nobody from a first mail.
 */
export async function countMail(
  db: Db,
  purpose: MailPurpose,
  { from, to }: { from: string; to: string },
  now: Date,
): Promise<void> {
  await countMailFrom(db, purpose, from, now)
  const own = `mail-to:${purpose} ${to} ${from}`
  const isFirst = !(await hasTried(db, own, now))
  const wait =
    (await countUse(db, own, mailsTo, now)) ?? (await countUse(db, `mail-to:${purpose} ${to}`, mailsOfAll, now))
  if (wait && !isFirst) {
    throw refuse(429, 'MAILED_OFTEN', `该邮箱刚收到多封同类邮件，请使用其中最近一封，或在 ${wait}后重试`)
  }
}

export const countMailFrom = (db: Db, purpose: MailPurpose, from: string, now: Date) =>
  countAttempt(db, `mail-from:${purpose} ${networkOf(from)}`, mailsFrom, now)

/** How long to wait, where the receiver has had enough of them. */
export const countMailTo = (db: Db, purpose: MailPurpose, to: string, now: Date) =>
  countUse(db, `mail-to:${purpose} ${to}`, mailsTo, now)
