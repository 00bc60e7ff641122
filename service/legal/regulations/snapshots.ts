/*
 * Stores the text of a page when its source hasn't shown that text at that address before, and
 * records what changed against the text seen last. Texts are told apart by a hash of their lines.
 * Each new text also yields a suggested question and answer, and a queued job that follows up on
 * them.
 */
import { and, desc, eq } from 'drizzle-orm'
import type { Db } from '../../core/database/database.ts'
import { newId } from '../../core/ids.ts'
import { enqueue } from '../../core/jobs/jobs.ts'
import type { FetchedPage } from '../../core/outside/public-fetch.ts'
import { type Article, hashOfLines } from './article.ts'
import { beginningOf, compareTexts, sketchOf } from './compare.ts'
import { phraseSuggestion, suggestionFrom } from './suggest.ts'
import { regulationChanges, regulationSnapshots } from './tables.ts'

export interface ReadPage extends Pick<FetchedPage, 'url' | 'statusCode'> {
  article: Article
}

/**
 * Source, address and hash together identify a text, so the same article under two sources is kept
 * twice.
 */
const isTextOf = (sourceId: string, { url, article }: ReadPage) =>
  and(
    eq(regulationSnapshots.sourceId, sourceId),
    eq(regulationSnapshots.url, url),
    eq(regulationSnapshots.hash, hashOfLines(article.lines)),
  )

/** Keeps a text that the page didn't have before, as a change to decide on. Answers whether it is new. */
export async function keepSnapshot(db: Db, sourceId: string, page: ReadPage, now: Date): Promise<boolean> {
  const { url, statusCode, article } = page
  // Must run before the insert, which would otherwise make the new text its own predecessor.
  const [previous] = await db
    .select({ body: regulationSnapshots.body })
    .from(regulationSnapshots)
    .where(and(eq(regulationSnapshots.sourceId, sourceId), eq(regulationSnapshots.url, url)))
    .orderBy(desc(regulationSnapshots.lastSeenAt), desc(regulationSnapshots.id))
    .limit(1)
  const snapshotId = newId(now.getTime())
  const added = await db
    .insert(regulationSnapshots)
    .values({
      id: snapshotId,
      sourceId,
      url,
      title: article.title,
      body: article.lines.join('\n'),
      hash: hashOfLines(article.lines),
      statusCode,
      sketch: sketchOf(article.lines),
      capturedAt: now,
      lastSeenAt: now,
    })
    .onConflictDoNothing()
  // No row added means this text is stored already. If a page shows A, then B, then A again, A's
  // lastSeenAt moves past B's, and a later C is compared with A.
  if (added.rowCount === 0) {
    // The page may have gone back to an earlier text: the next one is compared with that.
    await db.update(regulationSnapshots).set({ lastSeenAt: now }).where(isTextOf(sourceId, page))
    return false
  }
  // A first text of 12 lines counts as 12 added and none removed, with no earlier preview.
  // Splitting on line breaks undoes the join used when the body was stored.
  const compared = previous
    ? compareTexts(previous.body.split('\n'), article.lines)
    : { added: article.lines.length, removed: 0, before: null, after: beginningOf(article.lines) }
  const suggestion = suggestionFrom(article)
  const changeId = newId(now.getTime())
  await db.insert(regulationChanges).values({
    id: changeId,
    snapshotId,
    bodyPreview: compared.after,
    previousBodyPreview: compared.before,
    addedLines: compared.added,
    removedLines: compared.removed,
    suggestedQuestion: suggestion.question,
    suggestedAnswer: suggestion.answer,
    createdAt: now,
  })
  // The job carries only the id, so the change has to be inserted first; it already holds a
  // suggestion drawn from the article.
  await enqueue(db, phraseSuggestion, { changeId }, { now })
  return true
}
