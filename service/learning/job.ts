/*
 * Takes every workspace with a waiting case or a suggestion not yet asked for through two steps,
 * first suggesting accounts for drafts, then learning from vouchers. The waiting list is read once
 * across workspaces, and the steps then run company by company.
 */
import { isNull } from 'drizzle-orm'
import { inEachCompany } from '../core/companies/each-company.ts'
import { acrossWorkspaces } from '../core/database/database.ts'
import { apart } from '../core/http/serve.ts'
import { returningJob } from '../core/jobs/jobs.ts'
import { learnFromVouchers } from './cases/from-vouchers.ts'
import { suggestForDrafts } from './habits/suggestions.ts'
import { isWaitingCase, learningCases, learningSuggestions } from './tables.ts'

const steps = [suggestForDrafts, learnFromVouchers]

/** Posting a voucher only notes that there is something to learn, so that nobody waits for it. */
export const learnFromBooks = returningJob(
  'learning from vouchers',
  { minutes: 1 },
  apart(async ({ service, now }) => {
    const waiting = await service.database.transact({}, (db) =>
      acrossWorkspaces(db, async () => [
        ...(await db.selectDistinct({ id: learningCases.workspaceId }).from(learningCases).where(isWaitingCase)),
        ...(await db
          .selectDistinct({ id: learningSuggestions.workspaceId })
          .from(learningSuggestions)
          .where(isNull(learningSuggestions.askedAt))),
      ]),
    )
    // Each step starts from the full set again, so a company done with the first still gets the
    // second.
    for (const step of steps) {
      let companies = new Set(waiting.map(({ id }) => id))
      while (companies.size > 0) {
        // A step that returns true has more to do, and only its company goes into the next round.
        const unfinished = new Set<string>()
        await inEachCompany(service, companies, async (db, id) => {
          if (await step(db, id, now)) unfinished.add(id)
        })
        companies = unfinished
      }
    }
  }),
)
