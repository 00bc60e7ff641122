import type { PageIndex } from '../page-index-type.ts'

export const accountIndex = {
  shortcuts: [
    {
      rank: 35,
      id: 'settings',
      subtitle: '系统和工作区设置',
      path: '/settings',
      keywords: ['配置', 'setting'],
    },
  ],
  agent: {
    settings: { kind: 'read_only', paths: ['/me', '/settings'] },
  },
} satisfies PageIndex
