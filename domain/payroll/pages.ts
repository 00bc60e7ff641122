/*
 * Names the three payroll pages by path, with their readers; as const keeps paths and rights as
 * literal types while satisfies still checks each row.
 */
import type { PageRows } from '../page-rows.ts'

export const payrollPages = {
  '/payroll': {
    name: '薪酬个税',
    description: '管理员工、工资单、个税申报与缴款',
    tab: 'reports',
    readers: ['payroll:view'],
    icon: 'users-three',
    isMainlandOnly: true,
  },
  '/settings/tax-deductions': { name: '税务扣除设置', readers: ['deduction:view'], isMainlandOnly: true },
  '/tech-achievements': {
    name: '技术成果',
    description: '技术成果转化与知识产权管理',
    tab: 'reports',
    readers: ['deduction:view'],
    icon: 'puzzle-piece',
    isMainlandOnly: true,
  },
} as const satisfies PageRows
