/*
 * Describes the expense pages by path; only the first names a tab, readers and an icon.
 */
import type { PageRows } from '../page-rows.ts'

export const expensesPages = {
  '/expense-claims': {
    name: '费控报销',
    description: '员工费用报销申请、审批与管理',
    tab: 'reports',
    readers: ['expense:view'],
    icon: 'wallet',
  },
  '/expense-claims/create': { name: '新建报销' },
  '/expense-claims/detail': { name: '报销详情' },
} as const satisfies PageRows
