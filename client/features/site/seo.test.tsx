/*
 * Checks useSEO against a real document head by rendering a page that does nothing but call it.
 * One test covers what is written, what is left alone and when structured data goes; the other
 * covers the address taken from the path, before and after a navigation.
 */
import { act } from '@testing-library/react'
import { type NavigateFunction, useNavigate } from 'react-router'
import { beforeEach, expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import type { SeoMeta } from '#domain/site/metadata.ts'
import { seoPresets, useSEO } from './seo.ts'

// useSEO leaves its changes in the head, so each test starts from a rebuilt one. It has no
// keywords tag and no link, and one script that isn't the hook's own.
beforeEach(() => {
  document.title = '起始标题'
  document.head.innerHTML = `<title>起始标题</title><meta name="description" content="起始">
    <meta property="og:title" content="起始"><meta property="og:url"><meta property="og:image" content="logo">
    <meta name="twitter:title" content="起始"><meta name="twitter:url" content="起始">
    <script type="application/ld+json">{"name":"fixed"}</script>`
})

/**
 * Set on each render of Page, so that a test can navigate from outside the component.
 */
let go: NavigateFunction
function Page({ meta }: { meta?: SeoMeta }) {
  go = useNavigate()
  useSEO(meta)
  return null
}
const head = (selector: string, attribute = 'content') =>
  [...document.head.querySelectorAll(selector)].map((element) => element.getAttribute(attribute))
const blocks = () =>
  [...document.head.querySelectorAll('script')].map(({ textContent }) => JSON.parse(textContent ?? ''))

it('writes what a page tells into the head that is there, and takes only its own block away again', () => {
  const { rerender } = openScreen(<Page meta={seoPresets.smallBusinessAccounting} />)
  expect(document.title).toBe('小微企业智能记账软件：财务管理与合规协同 | Zelmora')
  expect(head('[property="og:title"], [name="twitter:title"]')).toEqual(
    Array(2).fill('小微企业智能记账软件：财务管理与合规协同'),
  )
  // The image stays because this preset gives none, and twitter:url because the hook writes no tag
  // of that name.
  expect(head('[property="og:image"], [name="twitter:url"]')).toEqual(['logo', '起始'])
  // Missing meta tags are not created, unlike missing links.
  expect(head('[name="keywords"]')).toEqual([])
  expect(blocks()).toMatchObject([{ name: 'fixed' }, { '@type': 'FAQPage' }])
  // The page is gone but its block stays: the effect has no cleanup.
  rerender(<span />)
  expect(blocks()).toHaveLength(2)

  // This page has no structured data, which is what removes the earlier block. The fixed script
  // lacks the marker attribute and so survives.
  openScreen(<Page meta={{ title: '下载', brand: 'Zelmora Macau', canonical: 'https://mo.example/landing' }} />)
  expect(document.title).toBe('下载 | Zelmora Macau')
  // Two links, the canonical and the alternate one, share the address.
  expect(head('link', 'href')).toEqual(Array(2).fill('https://mo.example/landing'))
  expect(blocks()).toEqual([{ name: 'fixed' }])
})

it('goes by the path alone where a page tells nothing', async () => {
  openScreen(<Page />, [], { path: '/one?platform=android#top' })
  expect(head('link', 'href')).toEqual(Array(2).fill(`${location.origin}/one`))
  // Awaited inside act so that the effect for the new path has run before the head is read.
  await act(async () => go('/two'))
  expect(head('link', 'href')).toEqual(Array(2).fill(`${location.origin}/two`))
  expect(head('[property="og:url"]')).toEqual([`${location.origin}/two`])
  expect([document.title, ...head('[name="description"]')]).toEqual(['起始标题', '起始'])
})
