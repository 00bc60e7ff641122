import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { mayReadBooks } from '../permissions.ts'

/** By what voucher lines are told apart beside their account, with its name on screens. */
export const Dimensions = [
  { value: 'department', label: '部门' },
  { value: 'project', label: '项目' },
  { value: 'partner', label: '往来单位' },
] as const
export type Dimension = (typeof Dimensions)[number]['value']

export interface DimensionItem {
  id: string
  code: string
  name: string
  is_active: boolean
}

export interface Partner extends DimensionItem {
  partner_type: 'customer' | 'supplier' | 'both'
  unified_social_credit_code: string | null
  contact_person: string | null
  phone: string | null
}

const mostRows = 10_000

const list = {
  query: z.object({
    is_active: z
      .enum(['true', 'false'])
      .transform((text) => text === 'true')
      .optional(),
  }),
  mostRows,
}

export const dimensionsApi = {
  departments: endpoint('GET /api/departments', [...mayReadBooks, 'org:view'], {
    ...list,
    reply: reply<DimensionItem[]>(),
  }),
  projects: endpoint('GET /api/projects', [...mayReadBooks, 'org:view'], { ...list, reply: reply<DimensionItem[]>() }),
  /** Contracts are made with them, too. */
  partners: endpoint('GET /api/partners', [...mayReadBooks, 'org:view', 'contracts:view'], {
    ...list,
    query: list.query.extend({
      /** Part of a name, a code or a credit code. */
      search: z.string().trim().max(100).optional(),
      limit: z.coerce.number().int().min(1).max(mostRows).optional(),
    }),
    reply: reply<Partner[]>(),
  }),
}
