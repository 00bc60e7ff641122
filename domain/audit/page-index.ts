import type { PageIndex } from '../page-index-type.ts'

export const auditIndex = {
  shortcuts: [
    {
      rank: 29,
      id: 'audit-logs',
      subtitle: '查看系统操作记录',
      path: '/audit-logs',
      keywords: ['审计日志', '审计', '日志', 'audit', 'log'],
    },
  ],
  agent: {
    audit_logs: { kind: 'read_only', paths: ['/audit-logs'], capabilities: ['audit_logs.query'] },
    audit_snapshots: {
      kind: 'non_agent',
      paths: ['/audit-snapshots'],
      capabilities: ['audit_snapshots.query'],
      actions: ['audit_snapshots.create'],
    },
  },
} satisfies PageIndex
