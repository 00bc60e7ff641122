import { z } from 'zod'
import { endpoint, file, reply } from '../endpoint.ts'

export type AuditSnapshotStatus = 'sealed' | 'draft' | 'pending' | 'processing' | 'ready' | 'failed'

export interface SnapshotFile {
  fileType: string
  storageKey: string
  sha256: string
  size: number
}

/** What a snapshot holds. */
interface SnapshotManifest {
  tables: Record<string, { rowCount: number }>
  files: SnapshotFile[]
}

export interface AuditSnapshot {
  id: string
  status: AuditSnapshotStatus
  created_at: string
  /** Empty until it is sealed. */
  manifest_hash: string
  /** Null where it covers the whole books. */
  period_id: string | null
}
export interface AuditSnapshotDetail extends AuditSnapshot {
  manifest: SnapshotManifest
}

const mostSnapshots = 500

/** A read-only copy of the books as they stood at one moment, in files with their checksums. */
export const auditSnapshotsApi = {
  /** The newest first. */
  list: endpoint('GET /api/audit-snapshots', 'audit:view', {
    query: z.object({ limit: z.coerce.number().int().min(1).max(mostSnapshots).default(mostSnapshots) }),
    reply: reply<AuditSnapshot[]>(),
  }),
  one: endpoint('GET /api/audit-snapshots/:id', 'audit:view', { reply: reply<AuditSnapshotDetail>() }),
  /** Large books take longer than an answer: then it is still `processing`. */
  create: endpoint('POST /api/audit-snapshots', 'audit:snapshot', {
    act: ['seal', 'audit_snapshot'],
    body: z.object({ period_id: z.uuid('请选择会计期间').nullish() }),
    reply: reply<AuditSnapshotDetail>(),
  }),
  /** For whoever may also see the records in it. */
  file: endpoint('GET /api/audit-snapshots/:id/files/:name', 'audit:view', { reply: file() }),
}

const names: Readonly<Record<string, string>> = {
  journal_entries: '会计凭证',
  journal_entry_lines: '凭证分录',
  accounts: '会计科目',
  opening_balances: '期初余额',
  accounting_periods: '会计期间',
  departments: '部门',
  projects: '项目',
  partners: '往来单位',
  exchange_rates: '汇率',
  documents: '业务单据',
  audit_logs: '操作日志',
  bank_transactions: '银行流水',
  invoices: '发票',
  evidence_files: '证据文件',
  tax_correction_task: '税务更正任务',
  tax_correction_fields: '申报更正字段',
  tax_correction_steps: '门户步骤',
  tax_correction_events: '更正任务时间线',
  manifest: '清单文件',
}
/** Of a table as well as of a file. */
export const snapshotPartName = (code: string): string => names[code] ?? code

const statusLabels: Readonly<Record<string, string>> = {
  sealed: '已封存',
  draft: '草稿',
  pending: '待处理',
  processing: '处理中',
  ready: '已就绪',
  failed: '失败',
}
export const snapshotStatusLabel = (status: string): string => statusLabels[status] ?? status
