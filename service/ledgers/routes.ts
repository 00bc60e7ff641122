/*
 * Connects the ledger endpoints to the functions that compute them and joins everything into one
 * list of routes. Handlers stay thin: serve gives them the call, they translate the names of the
 * wire into those of the domain, and they pass db on to the function that does the work. The
 * changes to opening balances written out here also leave a record once the change has gone
 * through.
 */
import type { Day } from '#domain/dates.ts'
import { openingBalancesApi, reportsApi } from '#domain/ledgers/api.ts'
import { auxiliaryApi } from '#domain/ledgers/auxiliary.ts'
import { multiColumnApi } from '#domain/ledgers/multi-column.ts'
import { trialBalanceApi } from '#domain/ledgers/trial-balance.ts'
import { toDecimal } from '#domain/money.ts'
import { authorOf } from '../bookkeeping/index.ts'
import { apart, type CallOf, serve } from '../core/http/serve.ts'
import { accountLedger } from './account-ledger.ts'
import { auxiliaryLedger, auxiliarySummary } from './auxiliary.ts'
import { accountBalances, type Range } from './balances.ts'
import { customLedgerRoutes } from './custom/routes.ts'
import { explainDifference } from './explain-difference.ts'
import { generalLedger } from './general-ledger.ts'
import { importOpening, openingSet } from './import-opening.ts'
import { bankJournal, cashJournal } from './journals.ts'
import { multiColumnLedger, multiColumnSummary } from './multi-column.ts'
import { readCashFlows, saveCashFlows } from './old-cash-flows.ts'
import { clearOpening, openingBalancesAt, openingTrialBalance, saveOpeningOfPeriod } from './opening.ts'
import { statementRoutes } from './statement-routes.ts'
import { diagnoseTrialBalance, trialBalance } from './trial-balance.ts'

/**
 * A date that was not given stays undefined, so an open end is left for the report to interpret.
 */
const rangeOf = (asked: { start_date?: Day | undefined; end_date?: Day | undefined }): Range => ({
  start: asked.start_date,
  end: asked.end_date,
})

const bookRoutes = serve(reportsApi, {
  accountBalances: ({ db, query }) => accountBalances(db, rangeOf(query), query.account_type),
  generalLedger: ({ db, query }) => generalLedger(db, rangeOf(query)),
  // The one report here that is paged, so the page goes in beside the range.
  accountLedger: ({ db, params, query }) =>
    accountLedger(db, params.id, { ...rangeOf(query), page: query.page, pageSize: query.page_size }),
  cashJournal: ({ db, query }) => cashJournal(db, rangeOf(query)),
  bankJournal: ({ db, query }) => bankJournal(db, rangeOf(query), query.account_code),
})

/**
 * Report and diagnose work on the db they are given. Explain is wrapped in apart and passes on
 * transact and the service's settings instead.
 */
const trialBalanceRoutes = serve(trialBalanceApi, {
  report: ({ db, query }) => trialBalance(db, rangeOf(query)),
  diagnose: ({ db, body }) => diagnoseTrialBalance(db, rangeOf(body)),
  explain: apart(({ service, transact, member, body }) => explainDifference(service.settings, transact, member, body)),
})

/**
 * Same as rangeOf for bodies whose fields carry the p_ prefix; both end in one Range, so the
 * functions behind need not know which style was used.
 */
const procedureRange = (asked: { p_start_date?: Day | undefined; p_end_date?: Day | undefined }): Range => ({
  start: asked.p_start_date,
  end: asked.p_end_date,
})

const multiColumnRoutes = serve(multiColumnApi, {
  ledger: ({ db, body }) => multiColumnLedger(db, body.p_parent_account_code, procedureRange(body)),
  summary: ({ db, body }) => multiColumnSummary(db, body.p_parent_account_code, procedureRange(body)),
})

const auxiliaryRoutes = serve(auxiliaryApi, {
  ledger: ({ db, body }) => {
    // Without an item id the ledger is not narrowed to one item and includes lines that name none.
    const asked = { dimension: body.p_auxiliary_type, itemId: body.p_auxiliary_id }
    return auxiliaryLedger(db, body.p_account_code, asked, procedureRange(body))
  },
  summary: ({ db, body }) => auxiliarySummary(db, body.p_account_code, body.p_auxiliary_type, procedureRange(body)),
})

/**
 * Taken from the API definition, so a change to the fields there shows up here as a type error.
 */
type Body = CallOf<typeof openingBalancesApi.save>['body']

/**
 * Serves both the new amounts and those in seen, so the two reach saveOpeningOfPeriod under the
 * same names. The account id is left out because seen has none.
 */
const amountsOf = (row: Omit<Body['balances'][number], 'account_id'>) => ({
  debit: row.opening_debit,
  credit: row.opening_credit,
  yearDebit: row.ytd_debit,
  yearCredit: row.ytd_credit,
})

const openingRoutes = serve(openingBalancesApi, {
  list: ({ db, query }) => openingBalancesAt(db, query.period_id),
  // A row without seen passes that absence on rather than turning it into zeros.
  save: async ({ db, body, user, member, now, record }) => {
    const rows = body.balances.map(({ account_id, seen, ...row }) => ({
      accountId: account_id,
      ...amountsOf(row),
      seen: seen && amountsOf(seen),
    }))
    // A difference does not make the save fail: it is returned with success, as a decimal instead
    // of cents. If saving throws, the record below is never reached.
    const difference = await saveOpeningOfPeriod(db, authorOf({ user, member }), body.period_id, rows, now)
    // affectedRows counts the rows that were sent, whether or not their amounts differ from
    // before.
    record({
      action: 'update',
      entityType: 'opening_balance',
      entityDescription: '期初余额',
      affectedRows: rows.length,
    })
    return { success: true, difference: toDecimal(difference) }
  },
  // Everything but the body is handed on together, since importOpening takes the call as its
  // context.
  import: ({ body, ...call }) => importOpening(call, body),
  cashFlows: ({ db }) => readCashFlows(db),
  saveCashFlows: ({ db, member, body }) => saveCashFlows(db, member.workspaceId, body),
  present: async ({ db }) => {
    const { day, balances } = await openingSet(db)
    return { accounts: balances.length, as_of_date: day }
  },
  zero: async ({ db, body, user, member, now, record }) => {
    await clearOpening(db, authorOf({ user, member }), body.period_id, now)
    record({ action: 'update', entityType: 'opening_balance', entityDescription: '期初余额全部设为零' })
    return { success: true }
  },
  validate: ({ db, body }) => openingTrialBalance(db, body.p_period_id),
})

/**
 * Each serve result is spread, which keeps this a single flat list whatever group a route comes
 * from.
 */
export const ledgerRoutes = [
  ...bookRoutes,
  ...trialBalanceRoutes,
  ...multiColumnRoutes,
  ...auxiliaryRoutes,
  ...openingRoutes,
  ...statementRoutes,
  ...customLedgerRoutes,
]
