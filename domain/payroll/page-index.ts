/*
 * Lists the search shortcuts to the payroll, tax deduction and technical achievement pages, and
 * what an agent may query or do on two of them. The payroll keywords take in the labels of all
 * core and advanced features, so a feature added to those lists can be found here without another
 * edit.
 */
import type { PageIndex } from '../page-index-type.ts'
import { AdvancedPayrollFeatures, CorePayrollFeatures } from '../workspaces/payroll-features.ts'

/**
 * The shortcut paths are the same as the keys of payrollPages, so a page that moves has to be
 * changed in both places.
 */
export const payrollIndex = {
  shortcuts: [
    {
      rank: 17,
      id: 'payroll',
      subtitle: '工资与个人所得税',
      path: '/payroll',
      keywords: [
        ...[
          '薪酬管理',
          '薪酬与个税',
          '工资条',
          '工资表',
          '发工资',
          '年终奖',
          '个税申报',
          '个人所得税',
          '社保',
          '公积金',
          '员工管理',
        ],
        ...[...CorePayrollFeatures, ...AdvancedPayrollFeatures].map(({ label }) => label),
        'payroll',
      ],
    },
    {
      rank: 36,
      id: 'tax-deductions',
      subtitle: '员工的子女教育、住房等扣除',
      path: '/settings/tax-deductions',
      keywords: ['专项附加扣除', '个税扣除', '子女教育', '赡养老人', '住房租金', '住房贷款', '继续教育', '大病医疗'],
    },
    {
      rank: 47,
      id: 'tech-achievements',
      subtitle: '成果转化与知识产权',
      path: '/tech-achievements',
      keywords: ['技术成果转化', '知识产权', '专利', '科研奖励'],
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
