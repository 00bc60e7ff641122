export { AuditLogTab } from './audit-log-tab.tsx'
