/*
 * Lets reviewers list proposed policy pages, reject them, or accept them. A decision locks the
 * ticket's row first and then writes the new status, the reviewer and an audit entry. Accepting
 * takes two transactions with the page fetched between them, so no row stays locked while a remote
 * site answers; the second repeats the checks of the first. A text too close to known ones leaves
 * the ticket as a suspected duplicate, and otherwise the page becomes a source, a snapshot and a
 * published policy document.
 */
import { arrayOverlaps, asc, desc, eq } from 'drizzle-orm'
import type { z } from 'zod'
import {
  type PolicyAcceptance,
  type PolicySubmission,
  type PolicySubmissionStatus,
  PolicySubmissionStatusLabels,
  type policyReviewApi,
} from '#domain/legal/regulations/submissions.ts'
import { offsetOf, paginationOf } from '#domain/pagination.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { fields } from '../../core/fields.ts'
import type { Transact } from '../../core/http/serve.ts'
import { newId } from '../../core/ids.ts'
import { addressNow, namedPerson, nobody } from '../../core/named-people.ts'
import { notify } from '../../core/news/notify.ts'
import { publicFetch } from '../../core/outside/public-fetch.ts'
import { changedMeanwhile, existingId, notFound, refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { policyDocuments, policySubmissions } from '../questions/tables.ts'
import { type Article, articleIn } from './article.ts'
import type { Reading } from './check-source.ts'
import { likenessOf, sketchOf } from './compare.ts'
import { keepSnapshot, type ReadPage } from './snapshots.ts'
import { isKnown } from './submissions.ts'
import { regulationSnapshots, regulationSources } from './tables.ts'

type Ticket = typeof policySubmissions.$inferSelect
type Filter = z.output<NonNullable<typeof policyReviewApi.list.query>>

/**
 * A suspected duplicate still counts as undecided, which is what lets a reviewer accept it with a
 * confirmation, or reject it, afterwards.
 */
const undecided: readonly PolicySubmissionStatus[] = ['pending', 'suspected_duplicate']

const submissionFields = fields('id status url submitted_title note dedup_match review_note created_at')

/**
 * The list is left-joined to people, so a ticket without a matching person still appears, with the
 * placeholder as its address.
 */
const toSubmission = ({ ticket, email }: { ticket: Ticket; email: string | null }): PolicySubmission => ({
  ...submissionFields.toPayload(ticket),
  submitter_email: email ?? nobody,
})

/** What waits comes in its order; what is decided, newest first. */
export async function listSubmissions(db: Db, filter: Filter) {
  // Without a status this is undefined, which drops the condition from both the rows and the
  // total.
  const isWanted = filter.status && eq(policySubmissions.status, filter.status)
  // Only a filter on an undecided status lists oldest first; an unfiltered list mixes everything
  // and comes newest first. The id follows the same direction, so tickets created at the same
  // instant keep their places between pages.
  const isWaiting = filter.status !== undefined && undecided.includes(filter.status)
  const order = isWaiting ? asc : desc
  const rows = await db
    .select({ ticket: policySubmissions, email: addressNow })
    .from(policySubmissions)
    .leftJoin(namedPerson, eq(namedPerson.id, policySubmissions.submittedBy))
    .where(isWanted)
    .orderBy(order(policySubmissions.createdAt), order(policySubmissions.id))
    .limit(filter.page_size)
    .offset(offsetOf(filter))
  const total = await db.$count(policySubmissions, isWanted)
  return { tickets: rows.map(toSubmission), total, pagination: paginationOf(filter, total) }
}

interface Decision {
  userId: string
  now: Date
}

/** The ticket as it stays until the transaction ends; null where the same person has taken this decision already. */
async function lockUndecided(
  db: Db,
  id: string,
  status: PolicySubmissionStatus,
  { userId }: Decision,
): Promise<Ticket | null> {
  // The row lock makes a second reviewer wait here until the first one's transaction ends, so two
  // decisions can't start from the same state.
  const [ticket] = await db
    .select()
    .from(policySubmissions)
    .where(eq(policySubmissions.id, existingId(id, '政策线索')))
    .for('update')
  if (!ticket) throw notFound('政策线索')
  // Has to come before the refusal below, or a repeated click would end in an error. It matches
  // the requested status only: accepting again a ticket that ended as a duplicate is refused, even
  // for the same reviewer.
  if (ticket.status === status && ticket.reviewedBy === userId) return null
  if (undecided.includes(ticket.status)) return ticket
  const label = PolicySubmissionStatusLabels[ticket.status]
  throw changedMeanwhile(`该线索当前为“${label}”，不能再次处理。请刷新后重试`, { status: ticket.status })
}

/**
 * Expects a ticket that lockUndecided returned in the same transaction: the update doesn't check
 * the status again, and the audit entry takes its old value from the ticket passed in. Reviewer
 * and time are set for a suspected duplicate too, though that one stays open.
 */
async function decide(
  db: Db,
  ticket: Ticket,
  { userId, now }: Decision,
  change: Pick<Ticket, 'status'> & Partial<Ticket>,
): Promise<PolicySubmissionStatus> {
  await db
    .update(policySubmissions)
    .set({ ...change, reviewedBy: userId, reviewedAt: now })
    .where(eq(policySubmissions.id, ticket.id))
  await logAct(db, {
    action: change.status === 'rejected' ? 'reject' : 'approve',
    entityType: 'policy_submission',
    entityId: ticket.id,
    entityDescription: ticket.url,
    oldValues: { status: ticket.status },
    newValues: { status: change.status },
  })
  return change.status
}

/** Whoever proposed the page hears why it isn't taken. */
export async function rejectSubmission(
  db: Db,
  id: string,
  note: string | undefined,
  decision: Decision,
): Promise<PolicySubmissionStatus> {
  const ticket = await lockUndecided(db, id, 'rejected', decision)
  // Leaves before the notification, so a repeated rejection doesn't send the submitter a second
  // message.
  if (!ticket) return 'rejected'
  // Missing parts drop out: without a title and a note the message is the address alone.
  const content = [ticket.submittedTitle, ticket.url, note && `驳回原因：${note}`].filter(Boolean).join('\n')
  if (ticket.submittedBy)
    await notify(
      db,
      [ticket.submittedBy],
      { type: 'policy_submission_rejected', title: '您提交的政策线索未被收录', content },
      decision.now,
    )
  return decide(db, ticket, decision, { status: 'rejected', reviewNote: note || null })
}

/**
 * The threshold is inclusive: a likeness of exactly 0.8 counts as a match.
 */
const alike = 0.8
const mostCompared = 50

/** Policies that say much the same under another address. */
async function similarPolicies(db: Db, { title, lines }: Article): Promise<Ticket['dedupMatch']> {
  // Only snapshots sharing at least one sketch element are loaded, the most recently seen first
  // and 50 at most; the finer score is worked out in memory.
  const sketch = sketchOf(lines)
  const near = await db
    .select({ title: regulationSnapshots.title, sketch: regulationSnapshots.sketch })
    .from(regulationSnapshots)
    .where(arrayOverlaps(regulationSnapshots.sketch, sketch))
    .orderBy(desc(regulationSnapshots.lastSeenAt))
    .limit(mostCompared)
  const named = await db.$count(policyDocuments, eq(policyDocuments.title, title))
  // A policy document with the very same title counts as a full match whatever its text. With that
  // hit and snapshots at 0.93, 0.85, 0.81 and 0.6, the last falls below the threshold and the
  // result keeps 1, 0.93 and 0.85.
  return [
    ...(named > 0 ? [{ title, similarity: 1 }] : []),
    ...near.map((known) => ({ title: known.title, similarity: likenessOf(sketch, known.sketch) })),
  ]
    .filter(({ similarity }) => similarity >= alike)
    .sort((one, other) => other.similarity - one.similarity)
    .slice(0, 3)
}

/** From now on the page is a source of its own, its text a policy that companies of the place are shown. */
async function takeIn(
  db: Db,
  ticket: Ticket,
  { name, jurisdiction, categories }: PolicyAcceptance,
  page: ReadPage,
  now: Date,
): Promise<void> {
  const title = name || page.article.title
  const owner = new URL(ticket.url).hostname
  const sourceId = newId(now.getTime())
  // The read that led here is entered as a successful check with one article, so the next falls
  // due a week later: 7 * 24 = 168 hours between checks, and the same span in milliseconds for
  // dueAt.
  await db.insert(regulationSources).values({
    id: sourceId,
    name: title,
    sourceOwner: owner,
    jurisdiction,
    coverageCategories: categories,
    sourceUrl: ticket.url,
    plainUrl: ticket.plainUrl,
    discoveryMode: 'direct_article',
    hoursBetween: 7 * 24,
    dueAt: new Date(now.getTime() + 7 * 86_400_000),
    lastCheckedAt: now,
    lastArticleSuccessAt: now,
    lastDiscovered: 1,
    lastAccepted: 1,
    createdAt: now,
  })
  // The source id is new, so there is no earlier text to compare with and the whole article is
  // recorded as added lines.
  await keepSnapshot(db, sourceId, page, now)
  // A document holds one category while the source keeps the whole list: the first is taken, and
  // an empty list gives 'other'.
  const [category = 'other'] = categories
  await db
    .insert(policyDocuments)
    .values({
      title,
      jurisdiction,
      category,
      sourceName: owner,
      canonicalUrl: page.url,
      isPublished: true,
      createdAt: now,
    })
    .onConflictDoNothing()
}

/** The ticket to decide on, or how it has ended. */
async function openUnlessKnown(db: Db, id: string, decision: Decision): Promise<Ticket | PolicySubmissionStatus> {
  const ticket = await lockUndecided(db, id, 'accepted', decision)
  if (!ticket) return 'accepted'
  // The page may have become known since it was proposed, in which case the ticket is closed as a
  // duplicate right here. Callers tell the outcomes apart by type: a string is a final status, an
  // object a locked ticket.
  return (await isKnown(db, ticket.plainUrl)) ? decide(db, ticket, decision, { status: 'duplicate' }) : ticket
}

/** Reads the page before anything is decided: one that can't be read leaves the ticket as it was. */
export async function acceptSubmission(
  { now }: Service,
  transact: Transact,
  id: string,
  acceptance: PolicyAcceptance,
  userId: string,
  { connect, seconds = 60 }: Reading = {},
): Promise<PolicySubmissionStatus> {
  // Both transactions share this instant, so the review time is when the request began, not when
  // the fetch finished.
  const decision = { userId, now: now() }
  const begun = await transact((db) => openUnlessKnown(db, id, decision))
  if (typeof begun === 'string') return begun

  // A timeout or a failed fetch throws between the transactions, when nothing has been written
  // about the ticket.
  const signal = AbortSignal.timeout(seconds * 1000)
  const { text, ...fetched } = await publicFetch(begun.url, { signal, ...(connect && { connect }) })
  const article = await articleIn(text)
  if (!article) throw refuse(422, 'NO_ARTICLE', '该网页没有可识别的政策正文，无法收录。线索状态未改变')

  return transact(async (db) => {
    // The first lock ended with its transaction, and someone else may have decided during the
    // fetch, so the ticket is locked and checked anew.
    const ticket = await openUnlessKnown(db, id, decision)
    if (typeof ticket === 'string') return ticket
    // Confirming skips the comparison altogether. Otherwise the matches are stored on the ticket,
    // which stays undecided until another accept confirms it.
    const dedupMatch = acceptance.confirmSuspectedDuplicate ? [] : await similarPolicies(db, article)
    if (dedupMatch.length > 0) return decide(db, ticket, decision, { status: 'suspected_duplicate', dedupMatch })
    await takeIn(db, ticket, acceptance, { ...fetched, article }, decision.now)
    return decide(db, ticket, decision, { status: 'accepted' })
  })
}
