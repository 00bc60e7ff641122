/*
 * Maps each path of the ledger and report pages to its name, description, tab and readers, as
 * constant data checked against PageRows.
 */
import { type PageRows, readersOfBooks } from '../page-rows.ts'

/**
 * The keys stay literal types through as const, so other code can derive the exact paths. The
 * saved ledgers ask for a permission of their own instead of readersOfBooks. The pages below them
 * state no readers, and the two with :id not even a name. Both journals sit under the vouchers
 * tab.
 */
export const ledgersPages = {
  '/ledger': { name: '账簿查询', description: '查询总账、明细账等账簿', tab: 'ledger', readers: readersOfBooks },
  '/trial-balance': {
    name: '试算平衡表',
    description: '验证借贷平衡，检查会计记录准确性',
    tab: 'trial-balance',
    readers: readersOfBooks,
  },
  '/cash-journal': {
    name: '现金日记账',
    description: '记录和查询现金收支流水',
    tab: 'vouchers',
    readers: readersOfBooks,
    icon: 'wallet',
  },
  '/bank-journal': {
    name: '银行存款日记账',
    description: '记录和查询银行账户资金流水',
    tab: 'vouchers',
    readers: readersOfBooks,
    icon: 'bank',
  },
  '/multi-column-ledger': {
    name: '多栏式明细账',
    description: '按多维度查询科目明细发生额',
    tab: 'ledger',
    readers: readersOfBooks,
  },
  '/auxiliary-ledger': {
    name: '辅助核算账簿',
    description: '按辅助核算维度查询科目余额与发生额',
    tab: 'ledger',
    readers: readersOfBooks,
  },
  '/custom-ledgers': {
    name: '个性账本',
    description: '按分类查看已保存的经营账本视图',
    tab: 'ledger',
    readers: ['ledger_views:view'],
    icon: 'book-bookmark',
  },
  '/custom-ledgers/new': { name: '新建个性账本' },
  '/custom-ledgers/:id': {},
  '/custom-ledgers/:id/edit': {},
  '/reports': {
    name: '报表中心',
    description: '资产负债表、利润表、现金流量表',
    tab: 'reports',
    readers: readersOfBooks,
  },
} as const satisfies PageRows
