/*
 * Holds two tables about the bookkeeping pages as plain data. The shortcuts give each page a rank,
 * a subtitle and keywords in Chinese and English; the agent part ties an area to its paths and to
 * the names of capabilities and actions. The paths have to agree with the keys of the page table
 * in pages.ts.
 */
import type { PageIndex } from '../page-index-type.ts'

/**
 * Shortcut ids are written with hyphens, agent keys with underscores. The page for a new voucher
 * has a shortcut but no agent entry of its own.
 */
export const bookkeepingIndex = {
  shortcuts: [
    {
      rank: 4,
      id: 'journal-entries',
      subtitle: '查看和管理记账凭证',
      path: '/journal-entries',
      keywords: ['凭证列表', '记账凭证', '审核凭证', '过账', '反过账', '冲红', '账务中心', 'voucher', 'journal'],
    },
    {
      rank: 3,
      id: 'manual-journal-entry',
      subtitle: '手工新建会计凭证',
      path: '/journal-entries/new',
      keywords: ['人工记账', '手工记账', '录入凭证', '录凭证', '做账', '写凭证', 'manual journal'],
    },
    {
      rank: 5,
      id: 'accounts',
      subtitle: '管理科目表',
      path: '/accounts',
      keywords: ['会计科目', '科目表', '新增科目', 'account'],
    },
    {
      rank: 30,
      id: 'opening-balances',
      subtitle: '期初余额录入与导入',
      path: '/opening-balances',
      keywords: ['期初', '年初余额', '建账', '导入余额', 'opening balance'],
    },
  ],
  agent: {
    journal_entries: {
      kind: 'non_agent',
      paths: ['/bookkeeping', '/vouchers', '/journal-entries'],
      capabilities: ['journal_entries.query'],
      actions: ['bookkeeping.propose_entry', 'bookkeeping.update_draft_entry', 'bookkeeping.submit_entry_review'],
    },
    accounts: {
      kind: 'non_agent',
      paths: ['/accounts'],
      capabilities: ['accounts.query'],
      actions: ['accounts.create', 'accounts.update'],
    },
    opening_balances: {
      kind: 'non_agent',
      paths: ['/opening-balances'],
      capabilities: ['accounts.query'],
      actions: ['bookkeeping.propose_entry', 'bookkeeping.update_draft_entry'],
    },
  },
} satisfies PageIndex
