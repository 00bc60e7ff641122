/*
 * Compares a company's record before and after a change and sends one notice to those who may edit
 * its settings, leaving out whoever made the change.
 */
import type { Workspace } from '#domain/workspaces/record.ts'
import { membersWho } from '../core/access/access.ts'
import type { Db } from '../core/database/database.ts'
import { notify } from '../core/news/notify.ts'

/** On which books and returns rest. */
const facts = {
  name: '公司名称',
  unified_social_credit_code: '统一社会信用代码',
  taxpayer_type: '纳税人类型',
  accounting_standard: '会计准则',
  registered_address: '注册地址',
} as const satisfies Partial<Record<keyof Workspace, string>>

interface Change {
  userId: string
  before: Workspace
  after: Workspace
}

/** Tells those who look after the company's settings that somebody else has changed what it is. */
export async function tellColleagues(db: Db, { userId, before, after }: Change, now: Date): Promise<void> {
  // Only the keys of facts are compared; when other fields alone have changed, nobody is told.
  const changed = (Object.keys(facts) as (keyof typeof facts)[]).filter((fact) => before[fact] !== after[fact])
  if (changed.length === 0) return
  const others = (await membersWho(db, 'workspace:editsettings', now)).filter((id) => id !== userId)
  // Labels follow the order of facts: a new name and address give "已更改：公司名称、注册地址".
  const notice = {
    type: 'workspace_updated',
    workspaceId: after.id,
    title: '公司资料已更新',
    content: `已更改：${changed.map((fact) => facts[fact]).join('、')}`,
  } as const
  await notify(db, others, notice, now)
}
