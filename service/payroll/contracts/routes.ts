/*
 * Answers requests about labor contracts, from the list and the PDF to drafts, checks, minimum
 * wages and removal. Whether a member sees the terms decides both ways of reading: the list passes
 * the answer on to listContracts, while the export refuses outright. Validation and generation run
 * the same check against the accounting day of the request, so a draft is stored only if that
 * check finds no error.
 */
import { eq } from 'drizzle-orm'
import { accountingDay } from '#domain/dates.ts'
import { toDecimal } from '#domain/money.ts'
import { laborContractsApi } from '#domain/payroll/contracts/api.ts'
import { checkLaborContract } from '#domain/payroll/contracts/check.ts'
import { minimumWageAt } from '#domain/payroll/contracts/minimum-wages.ts'
import { denied } from '../../core/access/access.ts'
import { apart } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { textPdf } from '../../file-formats/index.ts'
import { serveLaborContracts } from '../access.ts'
import { noteLook } from '../note-look.ts'
import { laborContracts } from '../tables.ts'
import { findContract, listContracts, seesTerms, textOf } from './contracts.ts'
import { storeDraft } from './drafts.ts'

export const contractRoutes = serveLaborContracts(laborContractsApi, {
  list: async ({ db, user, member, now, record }) => {
    const hasTerms = seesTerms(member)
    const look = { action: 'labor_contract_view', entityType: 'labor_contract', entityId: member.workspaceId } as const
    // Only a look that shows the terms is noted, and that happens before the rows are read.
    if (hasTerms) await noteLook(db, user.id, look, now, record)
    return { items: await listContracts(db, accountingDay(now), hasTerms) }
  },
  export: apart(async ({ user, member, params, transact }) => {
    // The text names the pay.
    if (!seesTerms(member)) throw denied('PERMISSION_NOT_GRANTED')
    // The transaction covers the lookup alone, so drawing the PDF doesn't hold it open.
    const row = await transact((db) => findContract(db, params.id))
    return new Response(await textPdf(textOf(row), { userId: user.id, workspaceId: member.workspaceId }), {
      headers: {
        'content-type': 'application/pdf',
        'content-disposition': `attachment; filename="labor-contract-${row.id}.pdf"`,
      },
    })
  }),
  validate: ({ body, now }) => checkLaborContract(body, accountingDay(now)),
  generate: async ({ db, member, body, now }) => {
    const { errors } = checkLaborContract(body, accountingDay(now))
    // The first error serves as the message, and the full list goes along with it.
    if (errors[0]) throw refuse(422, 'VALIDATION_ERROR', errors[0], { errors })
    return storeDraft(db, member.workspaceId, body, now)
  },
  minimumWage: ({ query, now }) => {
    const minimum = minimumWageAt(query.province + query.city, accountingDay(now))
    return minimum ? { monthly_wage: toDecimal(minimum.monthly), is_lowest: minimum.isLowest } : null
  },
  remove: async ({ db, params, record }) => {
    // Read before the delete, because the log entry needs the name, type and dates of a row that
    // is gone by then.
    const row = await findContract(db, params.id)
    await db.delete(laborContracts).where(eq(laborContracts.id, row.id))
    record({
      action: 'delete',
      entityType: 'labor_contract',
      entityId: row.id,
      entityDescription: row.employeeName,
      oldValues: { contract_type: row.contractType, start_date: row.startDate, end_date: row.endDate },
    })
    return { success: true }
  },
})
