import { and, asc, eq, isNull, lt, or, type SQL, sql } from 'drizzle-orm'
import { figurePattern } from '#domain/tax/rule-versions/figures.ts'
import type { OutdateEntries } from '../../tax/index.ts'
import { knowledgeItems } from '../questions/tables.ts'

const said = sql`concat_ws(' ', ${knowledgeItems.question}, ${knowledgeItems.answer})`
const about = (tax: string): SQL =>
  sql`strpos(concat_ws(' ', ${said}, ${knowledgeItems.legalBasis}, array_to_string(${knowledgeItems.tags}, ' ')), ${tax}) > 0`

const most = 50

/** Published entries on a tax that name one of these figures have to be reviewed once the new law holds. */
export const outdateEntries: OutdateEntries = async (db, { tax, figures, since }) => {
  if (figures.length === 0) return []
  const { id, question, sortOrder, isPublished, effectiveDate, outdatedFrom } = knowledgeItems
  const names = sql`${said} ~ ${figures.map(figurePattern).join('|')}`
  // One that begins with the new law was written for it.
  const isOld = or(isNull(effectiveDate), lt(effectiveDate, since))
  const isNaming = and(eq(isPublished, true), about(tax), names, isOld)
  await db
    .update(knowledgeItems)
    .set({ outdatedFrom: sql`least(${outdatedFrom}, ${since}::date)` })
    .where(isNaming)
  return db.select({ id, question }).from(knowledgeItems).where(isNaming).orderBy(asc(sortOrder), asc(id)).limit(most)
}
