/*
 * Answers which documents could prove a payment of a contract. The duty is looked up for the
 * member, read as of the company's day, and given candidates only while its state is pending.
 */
import { eq } from 'drizzle-orm'
import { evidenceApi } from '#domain/legal/duties/api.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { serve } from '../../core/http/serve.ts'
import { notFound } from '../../core/refusal.ts'
import { candidatesFor } from './candidates.ts'
import { findDuty } from './find-duty.ts'
import { readDuties } from './read-duties.ts'
import { contractObligations } from './tables.ts'

export const evidenceRoutes = serve(evidenceApi, {
  candidates: async ({ db, member, params, now }) => {
    const { contract } = await findDuty(db, member, params.id)
    const today = await companyDay(db, now)
    const [duty] = await readDuties(db, [eq(contractObligations.id, params.id)], today)
    // A duty asked for under another contract's id is refused just as an absent one is.
    if (!duty || contract.id !== params.contractId) throw notFound('付款节点')
    return { candidates: duty.state.status === 'pending' ? await candidatesFor(db, member, duty) : [] }
  },
})
