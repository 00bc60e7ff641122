import { type PageRows, readersOfBooks } from '../page-rows.ts'

export const ledgersPages = {
  '/ledger': {
    readers: readersOfBooks,
    tab: { type: 'ledger', title: '总账' },
    header: { title: '账簿查询', description: '查询总账、明细账等账簿' },
    menu: '账簿查询',
  },
  '/trial-balance': {
    readers: readersOfBooks,
    tab: { type: 'trial-balance', title: '试算平衡表' },
    header: { title: '试算平衡表', description: '验证借贷平衡，检查会计记录准确性' },
  },
  '/cash-journal': {
    readers: readersOfBooks,
    icon: 'wallet',
    tab: { type: 'vouchers', title: '现金日记账' },
    header: { title: '现金日记账', description: '记录和查询现金收支流水' },
  },
  '/bank-journal': {
    readers: readersOfBooks,
    icon: 'bank',
    tab: { type: 'vouchers', title: '银行日记账' },
    header: { title: '银行存款日记账', description: '记录和查询银行账户资金流水' },
  },
  '/multi-column-ledger': {
    readers: readersOfBooks,
    tab: { type: 'ledger', title: '多栏明细账' },
    header: { title: '多栏式明细账', description: '按多维度查询科目明细发生额' },
  },
  '/auxiliary-ledger': {
    readers: readersOfBooks,
    tab: { type: 'ledger', title: '辅助核算账' },
    header: { title: '辅助核算账簿', description: '按辅助核算维度查询科目余额与发生额' },
    title: '辅助核算明细账',
  },
  '/custom-ledgers': {
    readers: ['ledger_views:view'],
    icon: 'book-bookmark',
    tab: { type: 'ledger', title: '个性账本' },
    header: { title: '个性账本', description: '按分类查看已保存的经营账本视图' },
  },
  '/custom-ledgers/new': {},
  '/custom-ledgers/:id': {},
  '/custom-ledgers/:id/edit': {},
  '/reports': {
    readers: readersOfBooks,
    tab: { type: 'reports', title: '报表' },
    header: { title: '报表中心', description: '资产负债表、利润表、现金流量表' },
    title: '财务报表',
    menu: '报表中心',
  },
} as const satisfies PageRows
