import { openingBalances, reports } from '#domain/ledgers/api.ts'
import { authorOf } from '../bookkeeping/index.ts'
import { serve } from '../core/serve.ts'
import { accountLedger } from './account-ledger.ts'
import { accountBalances } from './balances.ts'
import { clearOpening, openingBalancesAt, openingTrialBalance, saveOpeningOfPeriod } from './opening.ts'

const bookRoutes = serve(reports, {
  accountBalances: ({ db, query }) =>
    accountBalances(db, { start: query.start_date, end: query.end_date }, query.account_type),
  accountLedger: ({ db, params, query }) =>
    accountLedger(db, params.id, {
      start: query.start_date,
      end: query.end_date,
      page: query.page,
      pageSize: query.page_size,
    }),
})

const openingRoutes = serve(openingBalances, {
  list: ({ db, query }) => openingBalancesAt(db, query.period_id),
  save: async ({ db, body, user, member, now, record }) => {
    const rows = body.balances.map((row) => ({
      accountId: row.account_id,
      debit: row.opening_debit,
      credit: row.opening_credit,
    }))
    await saveOpeningOfPeriod(db, authorOf({ user, member }), body.period_id, rows, now)
    record({
      action: 'update',
      entityType: 'opening_balance',
      entityDescription: '期初余额',
      affectedRows: rows.length,
    })
    return { success: true }
  },
  zero: async ({ db, body, user, member, now, record }) => {
    await clearOpening(db, authorOf({ user, member }), body.period_id, now)
    record({ action: 'update', entityType: 'opening_balance', entityDescription: '期初余额全部设为零' })
    return { success: true }
  },
  validate: ({ db, body }) => openingTrialBalance(db, body.p_period_id),
})

export const ledgerRoutes = [...bookRoutes, ...openingRoutes]
