import type { PageRows } from '../page-rows.ts'

export const payrollPages = {
  '/payroll': {
    readers: ['payroll:view'],
    icon: 'users-three',
    tab: { type: 'reports', title: '薪酬管理' },
    header: { title: '薪酬与个税', description: '管理员工、工资单、个税申报与缴款' },
    menu: '薪酬个税',
  },
  '/settings/tax-deductions': { readers: ['deduction:view'], title: '税务扣除设置' },
  '/tech-achievements': {
    readers: ['deduction:view'],
    icon: 'puzzle-piece',
    tab: { type: 'reports', title: '技术成果' },
    header: { title: '技术成果', description: '技术成果转化与知识产权管理' },
  },
} as const satisfies PageRows
