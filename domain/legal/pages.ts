/*
 * Describes the `/legal` page as data: its name, opening tab, icon and the permissions of its
 * readers.
 */
import type { PageRows } from '../page-rows.ts'

export const legalPages = {
  '/legal': {
    name: '法律事务',
    description: '合同台账、AI 合同审查与法务知识库',
    tab: 'contract-review',
    readers: ['contracts:view', 'contracts:review', 'labor_contract:view', 'litigation:view', 'ai:use'],
    icon: 'scales',
  },
} as const satisfies PageRows
