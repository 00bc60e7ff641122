/*
 * Puts together the main site's Chinese front page from hero texts, entry links, and a body and
 * footer that load later. The published content lives in this component's state: Published hands
 * what it has read to setPublished, and the next render passes that to both the hero words and
 * MainBody. The entry links come from one hook and serve the hero's main button as well as the
 * body.
 */
import { useState } from 'react'
import { queryClient } from '#client/core/cache/client.ts'
import { docsUrl } from '#client/shell/site-links.ts'
import type { LandingPageContent } from '#domain/admin/content/landing.ts'
import { heroWords } from '#domain/site/front-page.ts'
import { Landing } from './landing/landing.tsx'
import { laterPart } from './landing/later-part.tsx'
import { publishedKey } from './landing/published-key.ts'
import { useEntry } from './landing/use-entry.ts'
import { seoPresets, useSEO } from './seo.ts'

/**
 * These stand at module level because lazy has to give the same component on each render; created
 * inside LandingPage, they would be remounted and lose their state.
 */
const Published = laterPart(() => import('./landing/use-published.ts').then((module) => module.Published))
const MainBody = laterPart(() => import('./main/main-body.tsx').then((module) => module.MainBody))
const MainFooter = laterPart(() => import('./site-footer.tsx').then((module) => module.MainFooter))

export default function LandingPage() {
  useSEO(seoPresets.landing)
  // The function form reads the cache on the first render only. With nothing cached the state is
  // an empty object, so published.hero is undefined and heroWords gets that until onRead brings
  // content.
  const [published, setPublished] = useState(() => queryClient.getQueryData<LandingPageContent>(publishedKey) ?? {})
  const entry = useEntry('main')
  const words = heroWords(published.hero)
  const texts = {
    badge: '为小微企业和个体户准备',
    headline: words.headline,
    subheadline: words.subheadline,
    installLabel: '安装官方 CLI',
    copyLabel: '复制',
    copiedLabel: '已复制',
    copyAria: '复制 NPM 安装命令',
    primary: words.cta_primary,
    primaryHref: entry.entryHref,
    downloadLabel: '下载应用',
    secondary: words.cta_secondary,
    docsHref: docsUrl(),
    trustLine: words.trust_note,
  }
  return (
    <Landing siteKey="main" locale="zh-CN" hero={texts} footer={<MainFooter />}>
      <MainBody published={published} {...entry} />
      <Published onRead={setPublished} />
    </Landing>
  )
}
