import type { PageRows } from '../page-rows.ts'

export const bookkeepingPages = {
  '/journal-entries': {
    readers: ['entries:view'],
    tab: { type: 'vouchers', title: '凭证管理' },
    header: { title: '凭证管理', description: '查看、编辑和管理会计凭证' },
    title: '凭证列表',
    menu: '凭证管理',
  },
  '/journal-entries/detail': {},
  '/journal-entries/new': {
    readers: ['entries:create', 'entries:edit'],
    icon: 'note-pencil',
    tab: { type: 'vouchers', title: '新建凭证' },
  },
  '/accounts': {
    readers: ['accounts:view', 'entries:view'],
    icon: 'tree-view',
    tab: { type: 'vouchers', title: '科目管理' },
    header: { title: '科目管理', description: '管理企业的会计科目表' },
  },
  '/opening-balances': {
    readers: ['entries:view'],
    icon: 'book-open',
    tab: { type: 'reports', title: '期初余额' },
    header: { title: '期初余额', description: '录入和维护各会计科目的期初余额' },
  },
} as const satisfies PageRows
