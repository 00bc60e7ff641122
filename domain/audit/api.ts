import { z } from 'zod'
import { endpoint, file, reply } from '../endpoint.ts'
import { isId } from '../ids.ts'
import { AuditActions, AuditEntityTypes } from './labels.ts'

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
  /** Null also for whoever may not see such records; the names of what changed stay. */
  old_values: Record<string, unknown> | null
  new_values: Record<string, unknown> | null
  changed_fields: string[]
  request_id: string | null
  affected_rows: number
  /** By which way it came. */
  source: string | null
  /** What else belongs to it, such as the filters of an export. */
  metadata: Record<string, unknown> | null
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

export const auditLogsApi = {
  /** With `count=true` only the number of matches comes, however many there are. */
  list: endpoint('GET /api/audit-logs', 'audit:view', {
    query: AuditLogFilter,
    reply: reply<AuditLogEntry[] | { count: number }>(),
  }),
  exported: endpoint('GET /api/audit-logs/export', 'audit:view', {
    query: z.object({ ...filters, format: z.literal('csv').default('csv') }),
    reply: file(),
  }),
  /** For what only the client knows of, such as a look or a file that it made; the service logs writes by itself. */
  note: endpoint('POST /api/rpc/log_manual_audit', 'member', {
    isLogged: false,
    body: z.object({
      p_workspace_id: z.uuid().optional(),
      p_action: z.enum(AuditActions, '请选择操作类型'),
      p_entity_type: z.enum(AuditEntityTypes, '请选择实体类型'),
      p_entity_id: z.string().max(100).nullish(),
      p_entity_description: z.string().max(500).nullish(),
      p_status: z.enum(['success', 'failed', 'partial']).default('success'),
      p_error_message: z.string().max(500).nullish(),
    }),
    reply: reply<{ success: true }>(),
  }),
}

/** A decision whether the assistant may do something for somebody. */
export interface AgentAuditEvent {
  id: string
  occurred_at: string
  site_key: string
  action: string
  resource_type: string
  resource_id: string | null
  decision: 'allow' | 'deny'
  auth_channel: string | null
  run_id: string | null
  reason_code: string | null
  policy_version: string
}

const eventFilters = {
  workspace: z.uuid().optional(),
  site: z.enum(['all', 'main', 'hk', 'mo', 'us']).default('all'),
  decision: z.enum(['all', 'allow', 'deny']).default('all'),
  run: z.uuid().optional(),
  search: z.string().trim().max(100).optional(),
}
const AgentEventFilter = z.object(eventFilters)
export type AgentEventFilter = z.output<typeof AgentEventFilter>

export const agentAuditEventsApi = {
  list: endpoint('GET /api/audit-logs/agent-events', 'audit:view', {
    query: z.object({
      ...eventFilters,
      page_size: z.coerce.number().int().min(1).max(100).default(100),
      /** As the page before it said. */
      cursor: z
        .string()
        .refine((text) => {
          const [time = '', id = ''] = text.split('_')
          return !Number.isNaN(Date.parse(time)) && isId(id)
        }, '请刷新后重试')
        .optional(),
    }),
    reply: reply<{ items: AgentAuditEvent[]; pagination: { next_cursor: string | null } }>(),
  }),
  exported: endpoint('GET /api/audit-logs/agent-events/export', 'audit:view', {
    query: AgentEventFilter,
    reply: file(),
  }),
}
