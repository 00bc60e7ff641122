/*
 * Renders Markdown to a string and compares what a reader sees of a link: a foreign host follows
 * its words, unless the words are the address itself.
 */
import { renderToStaticMarkup } from 'react-dom/server'
import { MemoryRouter } from 'react-router'
import { expect, it } from 'vitest'
import { Markdown } from './markdown.tsx'

it.each([
  ['[工商银行](https://evil.example/?q=300)', '工商银行（evil.example）'],
  ['[https://icbc.com.cn](https://evil.example/)', 'https://icbc.com.cn（evil.example）'],
  ['https://icbc.com.cn/a', 'https://icbc.com.cn/a'],
  ['[凭证](/entries)', '凭证'],
])('says of %s where it leads', (text, shown) => {
  // Links within the app become router links, which can't render without a router around them.
  const html = renderToStaticMarkup(
    <MemoryRouter>
      <Markdown>{text}</Markdown>
    </MemoryRouter>,
  )
  expect(html.replace(/<[^>]+>/g, '').trim()).toBe(shown)
})

it('lets what the service hands out be saved, not opened as a page', () => {
  // No router is needed here, as an address under /api/ becomes a plain anchor.
  const html = renderToStaticMarkup(<Markdown>[空白底稿](/api/tax-correction-tasks/empty-workbook)</Markdown>)
  expect(html).toMatch(/<a href="[^"]*\/api\/tax-correction-tasks\/empty-workbook" download/)
})
