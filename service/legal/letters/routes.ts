/*
 * Answers requests about demand letters: lists overdue debts, previews a text, saves it and
 * advises on the legal path. Each handler turns the moment of the request into the company's own
 * day, on which its checks and sums rest.
 */
import { demandLettersApi } from '#domain/legal/letters/api.ts'
import { legalPathFor } from '#domain/legal/letters/claims.ts'
import { demandLetterText } from '#domain/legal/letters/text.ts'
import { toDecimal } from '#domain/money.ts'
import { companyDay } from '../../core/companies/company-day.ts'
import { serve } from '../../core/http/serve.ts'
import { overdueDebts } from '../duties/overdue.ts'
import { checkDueDate, creditorName, interestIn, keepLetter } from './letters.ts'

export const letterRoutes = serve(demandLettersApi, {
  debts: async ({ db, member, now }) => ({ debts: await overdueDebts(db, member, await companyDay(db, now)) }),
  generate: async ({ db, body, now }) => {
    const today = await companyDay(db, now)
    checkDueDate(body, today)
    const interest = interestIn(body, today)
    return {
      content: demandLetterText(body, interest, await creditorName(db), today),
      interest: toDecimal(interest),
    }
  },
  save: async ({ db, body, member, user, now }) => {
    const today = await companyDay(db, now)
    // The date is checked again, because a preview may be days old and nothing makes a client ask
    // for one first.
    checkDueDate(body, today)
    return keepLetter(db, body, { workspaceId: member.workspaceId, userId: user.id, today, now })
  },
  legalPath: async ({ db, query, now }) => legalPathFor(query.amount, query, await companyDay(db, now)),
})
