import { periodEndApi } from '#domain/period-end/api.ts'
import { authorOf } from '../bookkeeping/index.ts'
import { apart, serve } from '../core/http/serve.ts'
import { financeChecks } from './finance-checks.ts'
import { transferProfit } from './transfer.ts'
import { closeYear } from './year-end.ts'

export const periodEndRoutes = serve(periodEndApi, {
  transferProfit: async ({ db, user, member, body, now, record }) => {
    const { period, entryId, entryNumber } = await transferProfit(db, authorOf({ user, member }), body.p_period_id, now)
    const told = entryId ? `结转损益，凭证 ${entryNumber}` : '没有需要结转的损益'
    record({
      action: 'transfer',
      entityType: 'period',
      entityId: period.id,
      entityDescription: `${period.startDate} 至 ${period.endDate} ${told}`,
    })
    return { success: true, ...(entryNumber && { entry_number: entryNumber }) }
  },
  closeYear: async ({ db, user, member, body, now, record }) => {
    const message = await closeYear(db, authorOf({ user, member }), body.p_year, now)
    record({ action: 'lock', entityType: 'period', entityDescription: message })
    return { success: true, message }
  },
  quality: apart(({ transact, query, now }) => financeChecks(transact, query.period_id, now)),
})
