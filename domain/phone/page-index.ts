import type { PageIndex } from '../page-index-type.ts'

export const phoneIndex = {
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
