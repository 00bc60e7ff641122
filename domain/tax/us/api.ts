import { z } from 'zod'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { type UsIntake, UsIntakeSchema } from './intake.ts'

export type UsTaxProfile = UsIntake

export interface UsTaxAnswer {
  answer: string
  generated_by: 'rules' | 'model'
}

export const usTaxApi = {
  /** The latest year's; of its transactions only those of the current year, since an earlier year's are reported. */
  profile: endpoint('GET /api/us-tax/profile', 'tax:view', { reply: reply<{ profile: UsTaxProfile | null }>() }),
  save: endpoint('PUT /api/us-tax/profile', 'tax:manage', {
    act: ['update', 'us_tax_profile'],
    largestBody: longBody,
    body: UsIntakeSchema,
    reply: reply<{ profile: UsTaxProfile }>(),
  }),
  ask: endpoint('POST /api/us-tax/assistant', 'tax:view', {
    isLogged: false,
    body: z.object({ locale: z.enum(['en-US', 'zh-CN'], '请选择语言') }),
    reply: reply<UsTaxAnswer>(),
  }),
}
