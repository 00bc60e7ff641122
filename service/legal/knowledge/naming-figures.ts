/*
 * Finds the published entries on a tax whose question or answer names one of the given figures, at
 * most fifty of them, in their display order.
 */
import { and, asc, eq, type SQL, sql } from 'drizzle-orm'
import { figurePattern } from '#domain/tax/rule-versions/figures.ts'
import type { EntriesNaming } from '../../tax/index.ts'
import { knowledgeItems } from '../questions/tables.ts'

const said = sql`concat_ws(' ', ${knowledgeItems.question}, ${knowledgeItems.answer})`
/**
 * A plain search for the tax's name, without wildcards. Missing fields are skipped by concat_ws,
 * so an entry without a legal basis is still searched.
 */
const about = (tax: string): SQL =>
  sql`strpos(concat_ws(' ', ${said}, ${knowledgeItems.legalBasis}, array_to_string(${knowledgeItems.tags}, ' ')), ${tax}) > 0`

const most = 50

/** Published entries on a tax that name one of these figures. */
export const entriesNaming: EntriesNaming = async (db, tax, figures) => {
  // Without figures the joined pattern would be empty and match every text.
  if (figures.length === 0) return []
  const names = sql`${said} ~ ${figures.map(figurePattern).join('|')}`
  return db
    .select({ id: knowledgeItems.id, question: knowledgeItems.question })
    .from(knowledgeItems)
    .where(and(eq(knowledgeItems.isPublished, true), about(tax), names))
    .orderBy(asc(knowledgeItems.sortOrder), asc(knowledgeItems.id))
    .limit(most)
}
