import type { PageRows } from '../page-rows.ts'

export const bankingPages = {
  '/invoices': {
    readers: ['invoices:view', 'entries:view'],
    icon: 'invoice',
    tab: { type: 'vouchers', title: '发票台账' },
    header: { title: '发票台账', description: '增值税发票管理、查询与批量导入' },
  },
  '/invoices/detail': { title: '发票详情' },
  '/invoices/new': { header: { title: '录入发票', description: '新增增值税发票记录' }, title: '新建发票' },
  '/invoices/:id': { header: { title: '发票详情', description: '查看增值税发票详细信息' } },
  '/invoices/statistics': {
    header: { title: '发票统计分析', description: '增值税发票数据统计与趋势分析' },
    title: '发票统计',
  },
  '/invoices/reconciliation': {
    tab: { type: 'vouchers', title: '发票对账' },
    header: { title: '智能发票对账', description: 'AI 驱动的发票与账务自动匹配' },
  },
  '/reconciliation': {
    readers: ['entries:view'],
    icon: 'bank',
    tab: { type: 'reports', title: '银行对账' },
    header: { title: '银行对账', description: '管理银行账户，生成银行余额调节表' },
  },
  '/reconciliation-reports': {
    readers: ['entries:view'],
    icon: 'bank',
    tab: { type: 'reports', title: '对账报告' },
    header: { title: '对账报告', description: '银行余额调节表与对账结果分析' },
  },
} as const satisfies PageRows
