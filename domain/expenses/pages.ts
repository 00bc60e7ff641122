import type { PageRows } from '../page-rows.ts'

export const expensesPages = {
  '/expense-claims': {
    readers: ['expense:view'],
    icon: 'wallet',
    tab: { type: 'reports', title: '费控报销' },
    header: { title: '费控报销', description: '员工费用报销申请、审批与管理' },
  },
  '/expense-claims/create': { title: '新建报销' },
  '/expense-claims/detail': { title: '报销详情' },
} as const satisfies PageRows
