/*
 * Takes the address of a policy page from a member and answers with a ticket, either one that
 * stands already or a new one. Addresses are compared in a plain form, so different spellings of a
 * link can meet in the same ticket. The check for known pages also serves the review, which
 * repeats it before accepting.
 */
import { and, eq, inArray, isNotNull } from 'drizzle-orm'
import type { z } from 'zod'
import type { PolicyLead } from '#domain/legal/questions/policy-link.ts'
import type { PolicyTicket } from '#domain/legal/regulations/submissions.ts'
import { countAttempt } from '../../core/access/attempts.ts'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { type Queue, tellOperators } from '../../core/news/tell-operators.ts'
import { officialAddress } from '../../core/outside/public-fetch.ts'
import { knowledgeItems, policyDocuments, policySubmissions } from '../questions/tables.ts'
import { plainLink, withoutTracking } from './plain-link.ts'
import { regulationSources } from './tables.ts'

/** Operators look at every page that is new to them. */
const perMember = { most: 20, minutes: 24 * 60 }

const queue: Queue = {
  access: 'knowledge:manage',
  type: 'policy_submission_received',
  what: '新的政策线索',
  act: '请及时审核',
}

/** One ticket for each page, whoever proposes it: of what waits or is known already, the ticket that stands answers. */
export async function submitPolicy(
  db: Db,
  userId: string,
  { url, submitted_title: submittedTitle, note }: z.output<typeof PolicyLead>,
  now: Date,
): Promise<PolicyTicket> {
  // The address is kept without tracking parameters for people to open; the plain form serves for
  // comparison.
  const address = withoutTracking(officialAddress(url).href).href
  const plainUrl = plainLink(address)
  const status: PolicyTicket['status'] = (await isKnown(db, plainUrl)) ? 'duplicate' : 'pending'
  // Rejected and accepted tickets don't count as standing, so a page turned down earlier isn't
  // answered with its old ticket.
  const standing = status === 'duplicate' ? (['duplicate'] as const) : (['pending', 'suspected_duplicate'] as const)
  const ticket = { id: policySubmissions.id, status: policySubmissions.status }
  const find = () =>
    db
      .select(ticket)
      .from(policySubmissions)
      .where(and(eq(policySubmissions.plainUrl, plainUrl), inArray(policySubmissions.status, standing)))
      .limit(1)
  const [earlier] = await find()
  if (earlier) return earlier
  const said = { submittedTitle: submittedTitle || null, note: note || null }
  const row = { id: newId(now.getTime()), url: address, plainUrl, ...said, submittedBy: userId, status, createdAt: now }
  // A conflict returns no row. Only a ticket stored here counts towards the member's 20 in 1,440
  // minutes, and only a pending one is announced to operators; a known page is recorded quietly.
  const [added] = await db.insert(policySubmissions).values(row).onConflictDoNothing().returning(ticket)
  if (added) await countAttempt(db, `policy:${userId}`, perMember, now)
  if (added?.status === 'pending') await tellOperators(db, queue, now)
  // Of two who propose it at the same moment, one finds the other's.
  const [standingNow] = added ? [added] : await find()
  // Reached when the insert met a conflict and yet no standing ticket turns up; failing is better
  // than answering without one.
  if (!standingNow) throw new Error('the ticket was not stored')
  return standingNow
}

/** Whether a page is among the sources, the policies or the entries. */
export async function isKnown(db: Db, plainUrl: string): Promise<boolean> {
  // Sources store the plain form, so the database can answer at once. Documents and entries hold
  // addresses as written, which is why theirs are loaded and converted one by one below.
  if ((await db.$count(regulationSources, eq(regulationSources.plainUrl, plainUrl))) > 0) return true
  const documents = await db.select({ url: policyDocuments.canonicalUrl }).from(policyDocuments)
  const items = await db
    .selectDistinct({ url: knowledgeItems.authorityReference })
    .from(knowledgeItems)
    .where(isNotNull(knowledgeItems.authorityReference))
  // References that are empty or don't parse as a URL are passed over rather than handed to
  // plainLink.
  return [...documents, ...items].some(({ url }) => url && URL.canParse(url) && plainLink(url) === plainUrl)
}
