import type { PageRows } from '../page-rows.ts'

export const governancePages = {
  '/appeals': {
    icon: 'scales',
    tab: { type: 'reports', title: '申诉中心' },
    readers: ['appeal:view'],
    header: { title: '算法申诉', description: '提交和管理算法结果申诉' },
  },
} as const satisfies PageRows
