/*
 * Answers three period-end requests: carrying income and costs over to the year's profit, closing
 * a year for good, and running the finance checks. The two that write hand their work to
 * transfer.ts and year-end.ts and then record what came of it.
 */
import { firstOfYear } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { periodEndApi } from '#domain/period-end/api.ts'
import { authorOf, countUnposted } from '../bookkeeping/index.ts'
import { apart, serve } from '../core/http/serve.ts'
import { financeChecks } from './finance-checks.ts'
import { transferProfit } from './transfer.ts'
import { closeYear } from './year-end.ts'

export const periodEndRoutes = serve(periodEndApi, {
  transferProfit: async ({ db, user, member, body, now, record }) => {
    const { period, moved, isNew } = await transferProfit(db, authorOf({ user, member }), body.p_period_id, now)
    // An earlier transfer can come back in `moved` with `isNew` false: the record then says that
    // nothing was left to transfer, while the answer still shows that voucher.
    const told = moved && isNew ? `结转损益，凭证 ${moved.entryNumber}` : '没有需要结转的损益'
    record({
      action: 'transfer',
      entityType: 'period',
      entityId: period.id,
      entityDescription: `${period.startDate} 至 ${period.endDate} ${told}`,
    })
    return {
      success: true,
      ...(moved && {
        entry_number: moved.entryNumber,
        description: moved.description,
        amount: toDecimal(moved.profit),
      }),
      unposted: await countUnposted(db, { startDate: firstOfYear(period.startDate), endDate: period.endDate }),
    }
  },
  closeYear: async ({ db, user, member, body, now, record }) => {
    const message = await closeYear(db, authorOf({ user, member }), body.p_year, now)
    record({ action: 'lock', entityType: 'period', entityDescription: message })
    return { success: true, message }
  },
  quality: apart(({ transact, query, now }) => financeChecks(transact, query.period_id, now)),
})
