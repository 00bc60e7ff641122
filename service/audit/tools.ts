/*
 * Gives the agent two tools that read, for the operation log and for the snapshots, and one that
 * seals a new snapshot. The reading tools answer twice over: with data, and with a text of one
 * line per record in the company's own time. The sealing tool is a planned write: its card says
 * what would be sealed, and only its apply step calls the service that does it.
 */
import { z } from 'zod'
import { auditActionLabel, auditEntityTypeLabel, auditStatusLabel, auditUserName } from '#domain/audit/labels.ts'
import { snapshotStatusLabel } from '#domain/audit/snapshots.ts'
import { Day } from '#domain/inputs.ts'
import { type AgentTool, newestShown, tool } from '../agent/index.ts'
import { companyClock } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { findPeriod, nameOfPeriod } from '../period/index.ts'
import { countEntries, matching, readEntries } from './entries.ts'
import { listSnapshots, sealBooks } from './snapshots.ts'

const shown = 20
async function minutesOf(db: Db): Promise<(instant: string) => string> {
  const timeOf = await companyClock(db)
  // Sixteen characters reach to the minute: 2026-12-20 09:30:15 becomes 2026-12-20 09:30.
  return (instant) => timeOf(instant).slice(0, 16)
}

const queryLogs = tool({
  name: 'audit_logs.query',
  title: '查询操作日志',
  description: '按状态、日期和文字（操作、对象、描述或用户）查询谁在何时做了什么，最新的在前',
  permission: 'audit:view',
  risk: 'read',
  input: z.object({
    status: z.enum(['success', 'failed', 'partial']).optional(),
    date_from: Day.optional(),
    date_to: Day.optional(),
    search: z.string().max(100).optional(),
  }),
  read: async ({ db, member, input }) => {
    // The count and the page share this one condition, so the total is that of the same search
    // even when only the newest 20 entries are read.
    const where = matching(member, input)
    const minuteOf = await minutesOf(db)
    const total = await countEntries(db, where)
    const entries = (await readEntries(db, member, where, shown)).map((entry) => ({
      time: minuteOf(entry.created_at),
      user: auditUserName(entry),
      action: auditActionLabel(entry.action),
      record: auditEntityTypeLabel(entry.entity_type),
      description: entry.entity_description,
      status: auditStatusLabel(entry.status),
    }))
    const lines = entries.map(
      ({ time, user, action, record, description, status }) =>
        `- ${time} ${user}：${action}${record}${description ? ` ${description}` : ''}，${status}`,
    )
    const more = newestShown(shown, total, '条')
    // The plus binds before the ||, so the sentence for an empty result appears only when there
    // are neither lines nor a remark about further ones.
    return { data: { entries, total }, text: lines.join('\n') + more || '没有符合条件的操作日志。' }
  },
})

const querySnapshots = tool({
  name: 'audit_snapshots.query',
  title: '查询审计快照',
  description: '查询已封存的账簿快照，最新的在前',
  permission: 'audit:view',
  risk: 'read',
  input: z.object({}),
  read: async ({ db }) => {
    const snapshots = await listSnapshots(db, shown)
    const minuteOf = await minutesOf(db)
    // A snapshot that has no manifest hash yet shows just its time and status.
    const lines = snapshots.map(
      ({ created_at, status, manifest_hash }) =>
        `- ${minuteOf(created_at)} ${snapshotStatusLabel(status)}${manifest_hash && `，清单哈希 ${manifest_hash}`}`,
    )
    return { data: { snapshots }, text: lines.join('\n') || '还没有审计快照。' }
  },
})

/**
 * Serves as input and as payload, which fits because the preview hands the input on unchanged.
 */
const Wanted = z.object({ period_id: z.uuid('请选择会计期间').optional() })

const createSnapshot = tool({
  name: 'audit_snapshots.create',
  title: '封存审计快照',
  description: '封存账簿的只读副本：给出 period_id 时只含该会计期间，否则为全部账簿',
  permission: 'audit:snapshot',
  risk: 'write',
  plan: 'create_audit_snapshot',
  input: Wanted,
  payload: Wanted,
  preview: async ({ input }) => ({ input }),
  card: async ({ db, input }) => {
    const period = input.period_id && (await findPeriod(db, input.period_id))
    return { title: `封存${period ? nameOfPeriod(period) : '全部'}账簿的审计快照，封存后不可更改或删除`, fields: [] }
  },
  // Workspace and user come from the caller's membership, not from the input, so the model can
  // choose nothing but the period.
  apply: async ({ db, member, userId, now, input }) => ({
    snapshot_id: await sealBooks(db, { workspaceId: member.workspaceId, userId, periodId: input.period_id, now }),
  }),
})

export const auditTools: AgentTool[] = [queryLogs, querySnapshots, createSnapshot]
