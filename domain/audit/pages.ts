/*
 * Describes the two audit pages by path; both belong to the `reports` tab and name `audit:view` as
 * their permission.
 */
import type { PageRows } from '../page-rows.ts'

export const auditPages = {
  '/audit-logs': {
    name: '操作日志',
    description: '查看系统操作记录，满足审计合规要求',
    tab: 'reports',
    permission: 'audit:view',
    icon: 'clock-counter-clockwise',
  },
  '/audit-snapshots': {
    name: '审计快照',
    description: '查看审计证据清单、清单哈希与文件摘要',
    tab: 'reports',
    permission: 'audit:view',
    icon: 'fingerprint',
  },
} as const satisfies PageRows
