import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'

/** Kinds of records that the service finds; help pages and screens are found by the client itself. */
export const SearchTypes = [
  'account',
  'journal_entry',
  'invoice',
  'expense_claim',
  'contract',
  'bank_transaction',
] as const
export type SearchType = (typeof SearchTypes)[number]

export interface SearchHit {
  id: string
  type: SearchType
  title: string
  subtitle?: string
  metadata?: string
  /** A different one for every hit. */
  href: string
  score: number
}

export const searchApi = {
  /** `limit` counts per type; names of types that nobody answers are passed over. */
  query: endpoint('GET /api/search', 'search:query', {
    query: z.object({
      q: z.string().trim().min(1, '请输入搜索内容').max(100, '搜索内容不能超过100个字符'),
      types: z.string().max(200).optional(),
      limit: z.coerce.number().int().min(1).max(50).default(3),
    }),
    reply: reply<{ groups: { type: SearchType; results: SearchHit[] }[] }>(),
  }),
}
