/*
 * Declares the console's endpoints for links in the help centre and the schema that their writes
 * share. Creating takes the whole body; updating takes any part of it together with what the
 * editor has seen.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { requiredText } from '../../inputs.ts'
import { Seen } from '../../seen.ts'
import { SortOrder, WebAddress } from './typed.ts'

/** Stored and shown as they are. */
export const DocArticleCategories = [
  'Tax',
  'Business Registration',
  'Legal Compliance',
  'Social Insurance',
  'Financing',
  'Intellectual Property',
  'Other',
] as const

/**
 * Tags are trimmed before their length is checked, so a blank one is refused, not dropped;
 * duplicates stay. The summary may be empty.
 */
export const DocArticleBody = z.object({
  category: z.enum(DocArticleCategories, '请选择分类'),
  title: requiredText('标题'),
  summary: z.string().trim().max(1000, '简介最多1000个字符'),
  url: WebAddress,
  tags: z.array(z.string().trim().min(1).max(50, '每个标签最多50个字符')).max(20, '标签最多20个'),
  sort_order: SortOrder,
  is_published: z.boolean(),
})
export type DocArticleBody = z.output<typeof DocArticleBody>

/** A link to a page elsewhere that the help centre offers. */
export interface DocArticle extends DocArticleBody {
  id: string
}

/**
 * In update, seen is added after partial(), so it isn't made optional along with the fields of the
 * article.
 */
export const docArticlesApi = {
  list: endpoint('GET /api/admin/doc-articles', 'content:read', { reply: reply<{ articles: DocArticle[] }>() }),
  create: endpoint('POST /api/admin/doc-articles', 'content:manage', {
    act: ['create', 'doc_article'],
    body: DocArticleBody,
    reply: reply<{ article: DocArticle }>(),
  }),
  update: endpoint('PUT /api/admin/doc-articles/:id', 'content:manage', {
    act: ['update', 'doc_article'],
    body: DocArticleBody.partial().extend({ seen: Seen }),
    reply: reply<{ article: DocArticle }>(),
  }),
  remove: endpoint('DELETE /api/admin/doc-articles/:id', 'content:manage', {
    act: ['delete', 'doc_article'],
    reply: reply<{ id: string }>(),
  }),
}
