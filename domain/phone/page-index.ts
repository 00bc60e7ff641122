/*
 * Lists two phone pages with the keywords and rank by which they can be found, and sorts four
 * paths by how an agent may deal with them.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * `satisfies` checks the rows against `PageIndex` while their own narrower type is kept. Only the
 * `read_only` entry names capabilities and actions; the `non_agent` ones have paths alone.
 */
export const phoneIndex = {
  shortcuts: [
    {
      rank: 48,
      id: 'notifications',
      subtitle: '审核、结账与提醒的消息',
      path: '/notifications',
      keywords: ['通知中心', '站内信', '公告', 'notification'],
    },
    {
      rank: 49,
      id: 'employee',
      subtitle: '我的工资条与报销',
      path: '/employee',
      keywords: ['我的工资', '员工自助', 'employee'],
    },
  ],
  agent: {
    notifications: {
      kind: 'read_only',
      paths: ['/notifications'],
      capabilities: ['notifications.query'],
      actions: ['notifications.mark_read'],
    },
    employee_portal: { kind: 'non_agent', paths: ['/employee'] },
    auth_qr: { kind: 'non_agent', paths: ['/qr-scan'] },
    profile_shell: { kind: 'non_agent', paths: ['/more'] },
  },
} satisfies PageIndex
