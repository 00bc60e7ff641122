/*
 * Declares the endpoints that list, create, delete, submit and export filings of technology
 * achievements, with the permission and the shapes of each. What comes in for a new filing goes
 * through the schema in inputs.ts; what goes out is typed by the interface below.
 */
import { z } from 'zod'
import type { Day } from '../../dates.ts'
import { endpoint, file, reply } from '../../endpoint.ts'
import { Year } from '../../inputs.ts'
import { valuesOf } from '../../options.ts'
import { type AchievementType, AchievementTypes, NewTechAchievementFiling, type TaxTreatment } from './inputs.ts'

export interface TechAchievementFiling {
  id: string
  employee_id: string
  achievement_type: AchievementType
  achievement_name: string
  filing_date: Day
  /**
   * A new filing has this only for investment_deferral and the cash reward only for cash_reward;
   * the schema sets the other to null.
   */
  valuation_amount: string | null
  cash_reward_amount: string | null
  /** In months. */
  deferral_period: number | null
  tax_treatment: TaxTreatment
  status: 'draft' | 'filed'
  remark: string | null
}

/**
 * Shared by the list and the export. It has no default, so a query without a type fails with this
 * message instead of covering all types.
 */
const Type = z.enum(valuesOf(AchievementTypes), '请选择备案类型')

export const techAchievementsApi = {
  list: endpoint('GET /api/tech-achievements', 'deduction:view', {
    query: z.object({ achievement_type: Type }),
    reply: reply<{ records: TechAchievementFiling[] }>(),
  }),
  create: endpoint('POST /api/tech-achievements', 'deduction:manage', {
    act: ['create', 'tech_achievement'],
    body: NewTechAchievementFiling,
    reply: reply<TechAchievementFiling>(),
  }),
  remove: endpoint('DELETE /api/tech-achievements/:id', 'deduction:manage', {
    act: ['delete', 'tech_achievement'],
    reply: reply<{ success: true }>(),
  }),
  submit: endpoint('POST /api/tech-achievements/:id/post', 'deduction:manage', {
    act: ['confirm', 'tech_achievement'],
    reply: reply<TechAchievementFiling>(),
  }),
  export: endpoint('GET /api/tech-achievements/export', 'deduction:view', {
    query: z.object({ achievement_type: Type, year: Year('请选择年度') }),
    reply: file(),
  }),
}
