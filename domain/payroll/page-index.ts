import type { PageIndex } from '../page-index-type.ts'

export const payrollIndex = {
  shortcuts: [
    {
      rank: 17,
      id: 'payroll',
      subtitle: '工资与个人所得税',
      path: '/payroll',
      keywords: ['薪酬管理', '薪酬与个税', '工资', '个税', 'payroll'],
    },
    {
      rank: 36,
      id: 'tax-deductions',
      subtitle: '员工的子女教育、住房等扣除',
      path: '/settings/tax-deductions',
      keywords: ['专项附加扣除', '专项扣除', '个税', '子女教育', '赡养老人', '住房租金'],
    },
  ],
  agent: {
    payroll: {
      kind: 'non_agent',
      paths: ['/payroll'],
      capabilities: ['employees.query', 'labor_persons.query'],
      actions: [
        'employees.create_batch',
        'employees.update_batch',
        'employees.terminate_batch',
        'labor_persons.create',
        'labor_fee_payments.create',
      ],
    },
    tech_achievements: { kind: 'non_agent', paths: ['/tech-achievements'], capabilities: ['tech_achievements.query'] },
  },
} satisfies PageIndex
