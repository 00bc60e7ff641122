/*
 * Serves the console's list, creation, change and removal of articles over one table. The list is
 * queried here, while the three writes go through a shared writer set up with the body's fields,
 * whose toWritten also shapes the listed rows.
 */
import { asc } from 'drizzle-orm'
import { DocArticleBody, docArticlesApi } from '#domain/admin/content/docs.ts'
import { serve } from '../../core/http/serve.ts'
import { writtenRows } from '../../core/written-rows.ts'
import { docArticles } from '../../help/tables.ts'

const articles = writtenRows(docArticles, {
  fields: DocArticleBody,
  entityType: 'doc_article',
  what: '文章',
  logged: ['title', 'category', 'url', 'is_published'],
})

export const docArticleRoutes = serve(docArticlesApi, {
  list: async ({ db }) => {
    // The id settles the order among articles of equal sortOrder.
    const rows = await db.select().from(docArticles).orderBy(asc(docArticles.sortOrder), asc(docArticles.id))
    return { articles: rows.map(articles.toWritten) }
  },
  create: async ({ db, body, now }) => ({ article: await articles.create(db, body, now) }),
  update: async ({ db, params, body }) => ({ article: await articles.change(db, params.id, body) }),
  remove: ({ db, params }) => articles.remove(db, params.id),
})
