import { z } from 'zod'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { Year } from '../../inputs.ts'
import { Seen } from '../../seen.ts'
import { type UsIntake, UsIntakeSchema } from './intake.ts'

export type UsTaxProfile = UsIntake

export interface UsTaxAnswer {
  answer: string
  generated_by: 'rules' | 'model'
}

export const usTaxApi = {
  /**
   * What is known for a tax year: where nothing was told for it yet, what holds of the company in another one, without
   * that year's transactions. Without a year, what was saved last.
   */
  profile: endpoint('GET /api/us-tax/profile', 'tax:view', {
    query: z.object({ tax_year: Year('请选择税务年度').optional() }),
    reply: reply<{ profile: UsTaxProfile | null }>(),
  }),
  save: endpoint('PUT /api/us-tax/profile', 'tax:manage', {
    act: ['update', 'us_tax_profile'],
    largestBody: longBody,
    body: UsIntakeSchema.extend({ seen: Seen }),
    reply: reply<{ profile: UsTaxProfile }>(),
  }),
  ask: endpoint('POST /api/us-tax/assistant', 'tax:view', {
    isLogged: false,
    body: z.object({ locale: z.enum(['en-US', 'zh-CN'], '请选择语言') }),
    reply: reply<UsTaxAnswer>(),
  }),
}
