/*
 * Writes a page's title, description, address and structured data into the document head. useSEO
 * runs writeHead after a render in which the metadata object or the location changed, and the
 * small setters each treat a missing element in their own way: meta tags are skipped, links and
 * the structured data block are created. Nothing is undone when the page goes, so the next call
 * overwrites what it has values for.
 */
import { useEffect } from 'react'
import { useLocation } from 'react-router'
import { siteOrigin } from '#client/shell/site-links.ts'
import { type SeoMeta, seoPresetsFor, titleWithBrand } from '#domain/site/metadata.ts'

/** For the public pages whose metadata is fixed. */
export const seoPresets = seoPresetsFor({ website: siteOrigin('website'), docs: siteOrigin('docs') })

const inHead = (selector: string) => document.head.querySelector(selector)

/** What the page's head lacks is left out. */
function setMeta(attribute: 'name' | 'property', name: string, content: string | undefined): void {
  // An empty or undefined value leaves the old content standing.
  if (content) inHead(`meta[${attribute}="${name}"]`)?.setAttribute('content', content)
}

function setLink(attributes: Record<string, string>, href: string): void {
  // All attributes go into the selector: rel and hreflang give
  // link[rel="alternate"][hreflang="zh-CN"], so an alternate for another language is neither found
  // nor changed.
  const selector = Object.entries(attributes).map(([name, value]) => `[${name}="${value}"]`)
  const link = inHead(`link${selector.join('')}`) ?? document.head.appendChild(document.createElement('link'))
  for (const [name, value] of Object.entries({ ...attributes, href })) link.setAttribute(name, value)
}

function setStructuredData(data: SeoMeta['structuredData']): void {
  // The marker attribute tells this block from other JSON-LD scripts in the head, which must stay.
  const block = inHead('script[data-seo-structured-data]')
  if (!data) {
    block?.remove()
    return
  }
  const script = block ?? document.head.appendChild(document.createElement('script'))
  script.setAttribute('type', 'application/ld+json')
  script.setAttribute('data-seo-structured-data', 'true')
  script.textContent = JSON.stringify(data)
}

function writeHead(meta: SeoMeta, pathname: string): void {
  const { title, description, keywords, ogImage } = meta
  // The path comes without query and hash, so /one?platform=android#top is written as /one on the
  // website's origin. An empty canonical falls back to it too.
  const address = meta.canonical || siteOrigin('website') + pathname
  if (title) document.title = titleWithBrand(title, meta.brand)
  setMeta('name', 'description', description)
  setMeta('name', 'keywords', keywords)
  setLink({ rel: 'canonical' }, address)
  setLink({ rel: 'alternate', hreflang: 'zh-CN' }, address)
  setStructuredData(meta.structuredData)
  setMeta('property', 'og:url', address)
  // The keys are the tag suffixes, which is why ogImage is renamed: image fills og:image and
  // twitter:image.
  for (const [name, content] of Object.entries({ title, description, image: ogImage })) {
    setMeta('property', `og:${name}`, content)
    setMeta('name', `twitter:${name}`, content)
  }
}

/**
 * One shared object; a literal as the default would be new on each render and run the effect every
 * time.
 */
const nothing: SeoMeta = {}

/**
 * Tells search engines and link previews of the public page that is shown. It writes into the head that the page came
 * with, and leaves there what it wrote.
 */
export function useSEO(meta: SeoMeta = nothing): void {
  const location = useLocation()
  // The location is listed too, so a navigation rewrites the address even when the metadata object
  // is the same.
  useEffect(() => writeHead(meta, location.pathname), [meta, location])
}
