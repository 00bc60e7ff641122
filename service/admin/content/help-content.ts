/*
 * Serves the questions and guides of the help pages to the console, each kind through its own
 * shared writer. Guides go out as the writer shapes them. Questions also carry their views and
 * votes, so a created or changed question is read back through the list query before it is
 * answered.
 */
import { asc, eq, getTableColumns, sql } from 'drizzle-orm'
import { FaqBody, GuideBody, helpContentApi } from '#domain/admin/content/help.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'
import { writtenRows } from '../../core/written-rows.ts'
import { helpFaqs, helpGuides, helpVotes } from '../../help/tables.ts'

const faqs = writtenRows(helpFaqs, {
  fields: FaqBody,
  entityType: 'help_faq',
  what: '问题',
  logged: ['question', 'category', 'site_key', 'is_published'],
})
const guides = writtenRows(helpGuides, {
  fields: GuideBody,
  entityType: 'help_guide',
  what: '指南',
  logged: ['title', 'category', 'site_key', 'url', 'is_published'],
})

/** With what readers think of each. */
async function listFaqs(db: Db, id?: string) {
  // The outer id is spelled out with its table, since a bare id in the subselect would mean the
  // vote's own. The cast is there because count(*) is a bigint, which Postgres drivers commonly
  // hand over as text.
  const votesFor = (isHelpful: boolean) =>
    sql<number>`(select count(*)::int from ${helpVotes} where faq_id = "help_faqs"."id" and is_helpful = ${isHelpful})`
  const rows = await db
    .select({ ...getTableColumns(helpFaqs), helpful: votesFor(true), notHelpful: votesFor(false) })
    .from(helpFaqs)
    .where(id ? eq(helpFaqs.id, id) : undefined)
    .orderBy(asc(helpFaqs.sortOrder), asc(helpFaqs.id))
  return rows.map((row) => ({
    ...faqs.toWritten(row),
    view_count: row.viewCount,
    helpful_count: row.helpful,
    not_helpful_count: row.notHelpful,
  }))
}

async function oneFaq(db: Db, { id }: { id: string }) {
  // A question without votes still comes back, with 0 for both counts and not null, as count(*)
  // over no rows is 0.
  const [faq] = await listFaqs(db, id)
  if (!faq) throw new Error('the question that was written is not visible')
  return { faq }
}

export const helpContentRoutes = serve(helpContentApi, {
  faqs: async ({ db }) => ({ faqs: await listFaqs(db) }),
  createFaq: async ({ db, body, now }) => oneFaq(db, await faqs.create(db, body, now)),
  updateFaq: async ({ db, params, body }) => oneFaq(db, await faqs.change(db, params.id, body)),
  removeFaq: ({ db, params }) => faqs.remove(db, params.id),

  guides: async ({ db }) => {
    const rows = await db.select().from(helpGuides).orderBy(asc(helpGuides.sortOrder), asc(helpGuides.id))
    return { guides: rows.map(guides.toWritten) }
  },
  createGuide: async ({ db, body, now }) => ({ guide: await guides.create(db, body, now) }),
  updateGuide: async ({ db, params, body }) => ({ guide: await guides.change(db, params.id, body) }),
  removeGuide: ({ db, params }) => guides.remove(db, params.id),
})
