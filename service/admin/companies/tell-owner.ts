/*
 * Mails the owner of a company that it has been suspended, activated or deleted. One query finds
 * both the owner's address and the company's name, and the kind of act picks the words.
 */
import { and, eq } from 'drizzle-orm'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { workspaceMembers } from '../../core/access/tables.ts'
import type { Db } from '../../core/database/database.ts'
import { sendMail } from '../../core/news/mail.ts'
import { users, workspaces } from '../../core/tables.ts'

/**
 * Each text goes on from the company's name, which tellOwner puts in front, so none names the
 * company itself.
 */
const words = {
  suspended: {
    subject: 'Zelmora：您的工作区已被平台停用',
    text: '已被平台停用，所有成员暂时无法进入。账簿与附件均完整保留，恢复启用后可继续使用。如需了解原因，请联系客服。',
  },
  activated: { subject: 'Zelmora：您的工作区已恢复启用', text: '已恢复启用，所有成员可以继续使用。' },
  deleted: {
    subject: 'Zelmora：您的工作区已被平台删除',
    text: '已被平台删除，其中的账簿与附件无法恢复。如需了解原因，请联系客服。',
  },
} as const

/** In the company's own scope, and before it goes. Nobody in it has asked for this. */
export async function tellOwner(db: Db, workspaceId: string, what: keyof typeof words, now: Date): Promise<void> {
  const [owner] = await db
    .select({ email: users.email, company: workspaces.name })
    .from(workspaceMembers)
    .innerJoin(users, eq(users.id, workspaceMembers.userId))
    .innerJoin(workspaces, eq(workspaces.id, workspaceMembers.workspaceId))
    .where(and(eq(workspaceMembers.workspaceId, workspaceId), eq(workspaceMembers.role, 'owner')))
  // Without an owner, or with an address that isMessagingAppAccount picks out, it returns quietly
  // and the caller's act goes on.
  if (!owner || isMessagingAppAccount(owner.email)) return
  const { subject, text } = words[what]
  await sendMail(db, { to: owner.email, subject, text: `工作区「${owner.company}」${text}` }, now)
}
