/*
 * Feeds articleIn huge gaps and an overlong tag, and expects the right title or undefined.
 */
import { expect, it } from 'vitest'
import { articleIn } from './article.ts'

/**
 * 19 signs five times make 95, above the 40 that an article needs.
 */
const text = '企业应当在规定的期限内申报并缴纳税款。'.repeat(5)
/**
 * Halved, it still gives 750,000 entities, above the 100,000 at which isTooMuch stops.
 */
const long = 1_500_000
const page = ({ title = '公告', body = '', name = '' }) =>
  `<html><head><title>${title}</title></head><body><article class="${name}"><p>${text}</p>${body}</article></body></html>`

/** Each would hold up the whole service for minutes, if it ever ended. */
it.each([
  ['a gap in its title', page({ title: `公告${' '.repeat(long)}全文` }), '公告 全文'],
  ['a gap behind a counter', page({ body: `<p>浏览${'\u3000'.repeat(long)}全文</p>` }), '公告'],
  ['a gap in plain text', `公告\n${text}\n浏览${' '.repeat(long)}全文`, '公告'],
  ['gaps written as signs', page({ title: `公告${'&#32;'.repeat(long / 2)}全文` }), undefined],
  ['a tag as long as a book', page({ name: 'a '.repeat(long) }), undefined],
])('reads or leaves a page with %s', async (_, content, title) => expect((await articleIn(content))?.title).toBe(title))
