import type { PageRows } from '../page-rows.ts'

export const auditPages = {
  '/audit-logs': {
    permission: 'audit:view',
    icon: 'clock-counter-clockwise',
    tab: { type: 'reports', title: '审计日志' },
    header: { title: '操作日志', description: '查看系统操作记录，满足审计合规要求' },
    menu: '操作日志',
  },
  '/audit-snapshots': {
    permission: 'audit:view',
    icon: 'fingerprint',
    tab: { type: 'reports', title: '审计快照' },
    header: { title: '审计快照', description: '查看审计证据清单、清单哈希与文件摘要' },
  },
} as const satisfies PageRows
