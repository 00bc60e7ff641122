/*
 * Shows operators what readers send back: tickets, votes on questions and the words they search
 * for. The lists are capped reads. Handling a ticket is the one write: it locks the row, compares
 * it with what the operator had seen, stores status and reply, mails a new reply and logs the act,
 * in that order.
 */
import { and, desc, eq, gte, sql } from 'drizzle-orm'
import { type HelpSearchTerm, type HelpTicket, helpFeedbackApi } from '#domain/admin/content/feedback.ts'
import { accountingDay, addDays } from '#domain/dates.ts'
import { logAct, statusChange } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { sendMail } from '../../core/news/mail.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import { checkSeen } from '../../core/seen.ts'
import { helpFaqs, helpSearches, helpTickets, helpVotes } from '../../help/tables.ts'

type Row = typeof helpTickets.$inferSelect

const mostTickets = 500
const mostVotes = 200
const mostWords = 50
const searchDays = 30

/**
 * The four camelCase columns are taken out so that the spread doesn't send them under a second
 * name. An empty or null address or reply is left out of the ticket altogether.
 */
const toTicket = ({ siteKey, contactEmail, adminReply, createdAt, ...row }: Row): HelpTicket => ({
  ...row,
  site_key: siteKey,
  created_at: createdAt.toISOString(),
  ...(contactEmail && { contact_email: contactEmail }),
  ...(adminReply && { admin_reply: adminReply }),
})

async function mailReply(db: Db, { subject, contactEmail }: Row, reply: string, now: Date): Promise<void> {
  if (!contactEmail) return
  const text = [`您好，关于您的反馈“${subject}”：`, reply, 'Zelmora 客服'].join('\n\n')
  await sendMail(db, { to: contactEmail, subject: 'Zelmora：您的反馈有了回复', text }, now)
}

/** What was looked for most, in all or in vain. A word that was found the last time is in vain no longer. */
async function wordsSince(db: Db, day: string, isInVain: boolean): Promise<HelpSearchTerm[]> {
  const times = sql<number>`sum(${helpSearches.count})::int`
  // The having clause takes the flag of the word's latest day and drops the word if it was found
  // then. The count still covers the whole window: 5 found on one day and 2 in vain on the next
  // give 7 in both lists.
  const rows = await db
    .select({ site_key: helpSearches.siteKey, query: helpSearches.word, search_count: times })
    .from(helpSearches)
    .where(gte(helpSearches.day, day))
    .groupBy(helpSearches.siteKey, helpSearches.word)
    .having(isInVain ? sql`(array_agg(${helpSearches.isInVain} order by ${helpSearches.day} desc))[1]` : undefined)
    .orderBy(desc(times), helpSearches.word)
    .limit(mostWords)
  return rows
}

export const helpFeedbackRoutes = serve(helpFeedbackApi, {
  tickets: async ({ db, query: { status } }) => {
    const rows = await db
      .select()
      .from(helpTickets)
      .where(and(status && eq(helpTickets.status, status)))
      .orderBy(desc(helpTickets.createdAt), desc(helpTickets.id))
      .limit(mostTickets)
    return { tickets: rows.map(toTicket) }
  },

  handleTicket: async ({ db, params, body: { status, admin_reply: reply, seen }, now }) => {
    const which = eq(helpTickets.id, existingId(params.id, '反馈'))
    // Locked until the transaction ends, so that a second operator's save waits and is compared
    // with the result of this one.
    const [before] = await db.select().from(helpTickets).where(which).for('update')
    if (!before) throw notFound('反馈')
    // A reply left out keeps the stored one, while an empty string replaces it.
    const ticket = { ...before, status, adminReply: reply ?? before.adminReply }
    checkSeen('该反馈', seen, toTicket(before), toTicket(ticket))
    await db.update(helpTickets).set({ status, adminReply: ticket.adminReply }).where(which)
    // Sending the same reply again, say to change just the status, mails nothing; nor does an
    // empty one.
    if (reply && reply !== before.adminReply) await mailReply(db, before, reply, now)
    await logAct(db, {
      action: 'update',
      entityType: 'help_ticket',
      entityId: before.id,
      ...statusChange(before.status, status),
      metadata: { has_new_reply: ticket.adminReply !== before.adminReply },
    })
    return { ticket: toTicket(ticket) }
  },

  votes: async ({ db }) => {
    const rows = await db
      .select({ vote: helpVotes, question: helpFaqs.question, siteKey: helpFaqs.siteKey })
      .from(helpVotes)
      .leftJoin(helpFaqs, eq(helpFaqs.id, helpVotes.faqId))
      .orderBy(desc(helpVotes.createdAt), desc(helpVotes.id))
      .limit(mostVotes)
    return {
      feedback: rows.map(({ vote, question, siteKey }) => ({
        id: vote.id,
        is_helpful: vote.isHelpful,
        created_at: vote.createdAt.toISOString(),
        ...(siteKey && { site_key: siteKey }),
        ...(question && { question }),
        ...(vote.comment && { comment: vote.comment }),
      })),
    }
  },

  searches: async ({ db, now }) => {
    // With 30 days this goes back 29, and as the query includes the day it starts from, today
    // makes the thirtieth.
    const day = addDays(accountingDay(now), 1 - searchDays)
    return {
      top_queries: await wordsSince(db, day, false),
      zero_result_queries: await wordsSince(db, day, true),
    }
  },
})
