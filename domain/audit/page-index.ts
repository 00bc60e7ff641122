/*
 * Registers the two audit pages as shortcuts with a rank and keywords, and describes them for the
 * agent: the logs are `read_only`, while the snapshots are `non_agent` yet list a query and a
 * create action.
 */
import type { PageIndex } from '../page-index-type.ts'

export const auditIndex = {
  shortcuts: [
    {
      rank: 29,
      id: 'audit-logs',
      subtitle: '查看系统操作记录',
      path: '/audit-logs',
      keywords: ['审计日志', '审计', '日志', '操作记录', '谁改了', 'audit', 'log'],
    },
    {
      rank: 45,
      id: 'audit-snapshots',
      subtitle: '审计证据清单与文件摘要',
      path: '/audit-snapshots',
      keywords: ['审计证据', '证据清单', '哈希', 'snapshot'],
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
