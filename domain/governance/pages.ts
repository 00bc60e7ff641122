/*
 * Declares the appeals page under its path, readable with appeal:view.
 */
import type { PageRows } from '../page-rows.ts'

export const governancePages = {
  '/appeals': {
    name: '算法申诉',
    description: '提交和管理算法结果申诉',
    tab: 'reports',
    icon: 'scales',

    readers: ['appeal:view'],
  },
} as const satisfies PageRows
