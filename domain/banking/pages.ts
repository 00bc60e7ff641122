/*
 * Maps the routes of the invoice and bank reconciliation pages to what is known of each page, at
 * least its name.
 */
import type { PageRows } from '../page-rows.ts'

/**
 * `as const satisfies PageRows` checks each row's shape yet keeps paths and values as literal
 * types, which a plain annotation would widen.
 */
export const bankingPages = {
  '/invoices': {
    name: '发票台账',
    description: '增值税发票管理、查询与批量导入',
    tab: 'vouchers',
    readers: ['invoices:view', 'entries:view'],
    icon: 'invoice',
    isMainlandOnly: true,
  },
  '/invoices/detail': { name: '发票详情' },
  '/invoices/new': { name: '录入发票', description: '新增增值税发票记录' },
  '/invoices/:id': { name: '发票详情', description: '查看增值税发票详细信息' },
  '/invoices/statistics': { name: '发票统计分析', description: '增值税发票数据统计与趋势分析' },
  '/invoices/reconciliation': { name: '智能发票对账', description: 'AI 驱动的发票与账务自动匹配', tab: 'vouchers' },
  '/reconciliation': {
    name: '银行对账',
    description: '管理银行账户，生成银行余额调节表',
    tab: 'reports',
    readers: ['entries:view'],
    icon: 'bank',
  },
  '/reconciliation-reports': {
    name: '对账报告',
    description: '银行余额调节表与对账结果分析',
    tab: 'reports',
    readers: ['entries:view'],
    icon: 'bank',
    isMainlandOnly: true,
  },
} as const satisfies PageRows
