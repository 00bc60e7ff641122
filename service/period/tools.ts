import { asc, eq } from 'drizzle-orm'
import { z } from 'zod'
import { type AgentTool, tool } from '../agent/index.ts'
import { companyDay } from '../core/company-day.ts'
import { statusOn } from './status.ts'
import { accountingPeriods } from './tables.ts'

const names = { future: '未开始', open: '开放中', closed: '已结账', locked: '已锁定' }

const queryPeriods = tool({
  name: 'accounting_periods.query',
  title: '查询会计期间',
  description: '查询某一年的会计期间是否开放、已结账或已锁定',
  permission: 'period:view',
  risk: 'read',
  input: z.object({ year: z.number().int().min(2000).max(2100).optional() }),
  read: async ({ db, input, now }) => {
    const today = await companyDay(db, now)
    const year = input.year ?? Number(today.slice(0, 4))
    const rows = await db
      .select()
      .from(accountingPeriods)
      .where(eq(accountingPeriods.year, year))
      .orderBy(asc(accountingPeriods.startDate))
    const periods = rows.map((row) => ({ start: row.startDate, end: row.endDate, status: names[statusOn(row, today)] }))
    const lines = periods.map(({ start, end, status }) => `- ${start} 至 ${end}：${status}`)
    return { data: { year, periods }, text: lines.join('\n') || `${year} 年的会计期间尚未初始化。` }
  },
})

export const periodTools: AgentTool[] = [queryPeriods]
