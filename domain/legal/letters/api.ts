import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { Day } from '../../inputs.ts'
import { parseAmount } from '../../money.ts'
import type { LegalPathAdvice } from './claims.ts'
import type { OverdueDebt } from './debts.ts'
import { DemandLetterForm, NewDemandLetter } from './inputs.ts'

export interface DemandLetterPreview {
  content: string
  /** As the letter demands it, whichever day it is kept on. */
  interest: string
}

export interface StoredDemandLetter {
  id: string
  debt_amount: string
  /** The last day for going to court, reckoned from today or, where the claim had lapsed before, that day. */
  limitation_deadline: string
  has_lapsed: boolean
}

export const demandLettersApi = {
  /** The latest ones that a letter can ask for. */
  debts: endpoint('GET /api/demand-letters/debts', 'demand_letter:manage', {
    reply: reply<{ debts: OverdueDebt[] }>(),
  }),
  generate: endpoint('POST /api/demand-letters/generate', 'demand_letter:manage', {
    body: DemandLetterForm,
    isLogged: false,
    reply: reply<DemandLetterPreview>(),
  }),
  save: endpoint('POST /api/demand-letters', 'demand_letter:manage', {
    body: NewDemandLetter,
    act: ['create', 'demand_letter'],
    reply: reply<StoredDemandLetter>(),
  }),
  legalPath: endpoint('GET /api/demand-letters/legal-path', 'demand_letter:view', {
    query: z.object({
      amount: z
        .string('请填写金额')
        .refine((text) => (parseAmount(text) ?? 0n) > 0n, '请填写大于零的金额')
        .transform((text) => parseAmount(text) ?? 0n),
      due_date: Day.optional(),
      last_due_date: Day.optional(),
      interest_start_date: Day.optional(),
    }),
    reply: reply<LegalPathAdvice>(),
  }),
}
