/*
 * Lets the agent look up tech achievement filings. The query makes sure of the company's
 * jurisdiction, reads the same list as the route does, and passes on the newest 30 with names and
 * labels in place of ids and codes. Fields are picked one by one, so a new one reaches the model
 * only when it is added here.
 */
import { z } from 'zod'
import { labelIn, valuesOf } from '#domain/options.ts'
import { techAchievementsApi } from '#domain/payroll/achievements/api.ts'
import { AchievementTypes, TaxTreatments } from '#domain/payroll/achievements/inputs.ts'
import { type AgentTool, newestShown, tool } from '../../agent/index.ts'
import { mainlandCompany } from '../../tax/index.ts'
import { staffOf } from '../tax-year/index.ts'
import { listFilings } from './filings.ts'

/* What somebody was given is pay, which models don't read along. */

const shown = 30

const query = tool({
  name: 'tech_achievements.query',
  title: '查询技术成果备案',
  description: '查询技术成果投资入股、现金奖励和暂不征收的个人所得税备案，最新的在前',
  permission: techAchievementsApi.list.access,
  risk: 'read',
  input: z.object({ achievement_type: z.enum(valuesOf(AchievementTypes)).optional() }),
  read: async ({ db, member, input: { achievement_type: type } }) => {
    // `listFilings` is called directly here and not through `servePayroll`, so the jurisdiction
    // needs its own check.
    await mainlandCompany(db)
    const all = await listFilings({ db, member }, type)
    // Names are looked up for the filings shown, not for the whole list.
    const staff = await staffOf(db, [...new Set(all.slice(0, shown).map(({ employee_id }) => employee_id))])
    const filings = all.slice(0, shown).map((filing) => ({
      name: filing.achievement_name,
      employee: staff.get(filing.employee_id)?.name,
      type: labelIn(AchievementTypes, '')(filing.achievement_type),
      filing_date: filing.filing_date,
      treatment: labelIn(TaxTreatments, '')(filing.tax_treatment),
      status: filing.status === 'draft' ? '草稿' : '已备案',
    }))
    const lines = filings.map(
      ({ filing_date, name, employee, type, treatment, status }) =>
        `- ${filing_date} ${name}（${employee}）：${type}，${treatment}，${status}`,
    )
    const more = newestShown(shown, all.length, '件')
    // `+` binds tighter than `||`, so the fallback is used when the lines and the note are both
    // empty. `total` counts the rows read, which stop at one above the list's `mostRows`.
    return { data: { filings, total: all.length }, text: lines.join('\n') + more || '没有符合条件的技术成果备案。' }
  },
})

export const achievementTools: AgentTool[] = [query]
