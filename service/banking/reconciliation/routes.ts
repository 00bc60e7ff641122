import { reconciliationRecordsApi } from '#domain/banking/reconciliation/api.ts'
import { toCents } from '#domain/money.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { reconciliationOf } from './reconciliation.ts'
import { listRecords, readRecord, removeRecord, storeReconciliation } from './records.ts'

/** Whoever has more to look through has yet to match the lines; a record keeps all. */
const mostItems = 1000

export const reconciliationRoutes = serve(reconciliationRecordsApi, {
  /** Both sides as of one moment: a voucher posted between them would stand on one side only. */
  statement: apart(({ service, member: { workspaceId }, user, params, query }) =>
    service.database.transact({ workspaceId, userId: user.id, isOneMoment: true }, (db) =>
      reconciliationOf(db, {
        bankAccountId: params.account,
        start: query.start_date,
        end: query.end_date,
        bankBalance: toCents(query.bank_statement_balance || '0'),
        mostItems,
      }),
    ),
  ),
  list: ({ db, query }) => listRecords(db, query),
  one: ({ db, params }) => readRecord(db, params.id),
  save: ({ db, member, user, body, now }) => storeReconciliation(db, authorOf({ user, member }), body, now),
  remove: async ({ db, params }) => {
    await removeRecord(db, params.id)
    return { id: params.id }
  },
})
