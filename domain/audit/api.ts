import { z } from 'zod'
import { endpoint, file, reply } from '../contract.ts'

export interface AuditLogEntry {
  id: string
  created_at: string
  action: string
  entity_type: string
  entity_id: string | null
  entity_description: string | null
  user_name: string | null
  user_email: string | null
  status: string
  ip_address: string | null
  old_values: Record<string, unknown> | null
  new_values: Record<string, unknown> | null
  changed_fields: string[]
  request_id: string | null
  affected_rows: number
  source: string | null
  error_message: string | null
}

/** A day, or an instant for counters that begin in the middle of one. */
const Moment = z.union([z.iso.date(), z.iso.datetime({ offset: true })], '请选择有效的日期')

const filters = {
  workspace_id: z.uuid().optional(),
  action: z.string().max(100).optional(),
  entity_type: z.string().max(200).optional(),
  user_id: z.uuid().optional(),
  status: z.string().max(20).optional(),
  date_from: Moment.optional(),
  /** Includes the whole day. */
  date_to: Moment.optional(),
  /** Found in the words that people read as well as in the codes behind them. */
  search: z.string().trim().max(100).optional(),
}

export const AuditLogFilter = z.object({
  ...filters,
  limit: z.coerce.number().int().min(1).max(500).default(500),
  count: z.enum(['true', 'false']).optional(),
})
export type AuditLogFilter = z.output<typeof AuditLogFilter>

export const auditLogs = {
  /** With `count=true` only the number of matches comes, however many there are. */
  list: endpoint('GET /api/audit-logs', 'audit:view', {
    query: AuditLogFilter,
    reply: reply<AuditLogEntry[] | { count: number }>(),
  }),
  exported: endpoint('GET /api/audit-logs/export', 'audit:view', {
    query: z.object({ ...filters, format: z.literal('csv').default('csv') }),
    reply: file(),
  }),
}
