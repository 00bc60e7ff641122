import type { PageRows } from '../page-rows.ts'

export const legalPages = {
  '/legal': {
    readers: ['contracts:view', 'contracts:review', 'labor_contract:view', 'litigation:view', 'ai:use'],
    icon: 'scales',
    tab: { type: 'contract-review', title: '合同审查' },
    header: { title: '法律事务', description: '合同台账、AI 合同审查与法务知识库' },
    title: '法律事务',
  },
} as const satisfies PageRows
