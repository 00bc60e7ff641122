/*
 * Maps the path of each bookkeeping page to its name and, where given, its description, tab, icon
 * and the permissions listed as its readers.
 */
import type { PageRows } from '../page-rows.ts'

/**
 * The literal types are kept, so other code can derive the exact paths from the keys. The detail
 * page has a name alone.
 */
export const bookkeepingPages = {
  '/journal-entries': {
    name: '凭证管理',
    description: '查看、编辑和管理会计凭证',
    tab: 'vouchers',
    readers: ['entries:view'],
  },
  '/journal-entries/detail': { name: '凭证详情' },
  '/journal-entries/new': {
    name: '新建凭证',
    tab: 'vouchers',
    readers: ['entries:create', 'entries:edit'],
    icon: 'note-pencil',
  },
  '/accounts': {
    name: '科目管理',
    description: '管理企业的会计科目表',
    tab: 'vouchers',
    readers: ['accounts:view', 'entries:view'],
    icon: 'tree-view',
  },
  '/opening-balances': {
    name: '期初余额',
    description: '录入和维护各会计科目的期初余额',
    tab: 'reports',
    readers: ['entries:view'],
    icon: 'book-open',
  },
} as const satisfies PageRows
