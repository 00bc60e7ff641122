import { type ReconciliationRecord, reconciliationRecordsApi } from '#domain/banking/reconciliation/api.ts'
import { toCents } from '#domain/money.ts'
import { authorOf } from '../../bookkeeping/index.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { reconciliationOf } from './reconciliation.ts'
import { listRecords, readRecord, removeRecord, storeReconciliation } from './records.ts'

const describe = ({ bank_account_name, period_start, period_end }: ReconciliationRecord) =>
  `${bank_account_name} ${period_start} 至 ${period_end}`

export const reconciliationRoutes = serve(reconciliationRecordsApi, {
  /** Both sides as of one moment: a voucher posted between them would stand on one side only. */
  statement: apart(({ service, member: { workspaceId }, user, params, query }) =>
    service.database.transact({ workspaceId, userId: user.id, isOneMoment: true }, (db) =>
      reconciliationOf(db, {
        bankAccountId: params.account,
        start: query.start_date,
        end: query.end_date,
        bankBalance: toCents(query.bank_statement_balance || '0'),
      }),
    ),
  ),
  list: ({ db, query }) => listRecords(db, query),
  one: ({ db, params }) => readRecord(db, params.id),
  save: async ({ db, member, user, body, now, record }) => {
    const kept = await storeReconciliation(db, authorOf({ user, member }), body, now)
    record({
      action: 'create',
      entityType: 'reconciliation',
      entityId: kept.id,
      entityDescription: describe(kept),
      newValues: { bank_balance: kept.bank_balance, book_balance: kept.book_balance, difference: kept.difference },
    })
    return kept
  },
  remove: async ({ db, params, record }) => {
    const gone = await removeRecord(db, params.id)
    record({ action: 'delete', entityType: 'reconciliation', entityId: gone.id, entityDescription: describe(gone) })
    return { id: gone.id }
  },
})
