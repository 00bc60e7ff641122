import { auditLogsApi } from '#domain/audit/api.ts'
import type { AuditAction, AuditEntityType } from '#domain/audit/labels.ts'
import { appLogger } from './logger.ts'
import { call } from './request/call.ts'

interface ManualAuditRecord {
  action: AuditAction
  entity_type: AuditEntityType
  entity_id?: string
  entity_description?: string
  status?: 'success' | 'failed' | 'partial'
  error_message?: string
}

/** Tells the company's log of what only the client knows, such as a file that it made. The act never fails by it. */
export async function logManualAudit(record: ManualAuditRecord): Promise<void> {
  try {
    await call(auditLogsApi.note, {
      body: {
        p_action: record.action,
        p_entity_type: record.entity_type,
        p_entity_id: record.entity_id || null,
        p_entity_description: record.entity_description || null,
        p_status: record.status || 'success',
        p_error_message: record.error_message || null,
      },
    })
  } catch (error) {
    appLogger.error('Failed to log audit event:', error)
  }
}
