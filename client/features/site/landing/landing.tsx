/*
 * Builds the frame that every front page shares: progress bar, navigation, hero, body and footer.
 * The hero is drawn at once, while the other parts may suspend, each behind its own boundary, so a
 * slow one doesn't hold back the rest. Apart from recording the visit, it keeps no state and
 * passes the caller's texts and locale down.
 */
import { type ReactNode, Suspense, useEffect } from 'react'
import { RegionalSites } from '#client/core/sites.ts'
import { StorageKeys, writeStored } from '#client/core/storage.ts'
import type { SiteLocale } from '#domain/sites.ts'
import { LandingNav } from '../nav/landing-nav.tsx'
import type { LandingSiteKey } from '../regions/entry-links.ts'
import { Hero, type HeroTexts } from './hero.tsx'
import { laterPart } from './later-part.tsx'

const ScrollProgressBar = laterPart(() =>
  import('../motion/scroll-progress-bar.tsx').then((module) => module.ScrollProgressBar),
)

interface LandingProps {
  siteKey: LandingSiteKey
  locale: SiteLocale
  /**
   * Without it the navigation gets no such property at all, rather than one that is undefined.
   */
  onLocaleChange?: (locale: SiteLocale) => void
  hero: HeroTexts
  /** What follows the hero, fetched once that stands. */
  children: ReactNode
  /**
   * May arrive before the body; the body's placeholder is a full screen high and keeps the footer
   * below it until then.
   */
  footer: ReactNode
}

/** The front page of every site, with that site's own content. */
export function Landing({ siteKey, locale, onLocaleChange, hero, children, footer }: LandingProps) {
  // From now on the bare address leads this visitor to the sign-in page.
  useEffect(() => void writeStored(StorageKeys.HAS_VISITED, '1'), [])
  // Undefined on the main site, and the test for everything regional below: test id, data
  // attributes and brand name. Spreading an undefined `marks` adds nothing. The capabilities are
  // joined with commas, so 'a' and 'b' become 'a,b'.
  const site = siteKey === 'main' ? undefined : RegionalSites[siteKey]
  const marks = site && { 'data-region-locale': locale, 'data-region-capabilities': site.capabilities.join() }
  return (
    <div
      data-testid={site ? `regional-landing-page-${siteKey}` : 'main-landing-page'}
      {...marks}
      lang={locale}
      className="min-h-dvh bg-background pt-14"
    >
      <Suspense>
        <ScrollProgressBar />
      </Suspense>
      <LandingNav
        siteKey={siteKey}
        locale={locale}
        docsHref={hero.docsHref}
        {...(site && { brandName: site.productLabel })}
        {...(onLocaleChange && { onLocaleChange })}
      />
      <main>
        <Hero siteKey={siteKey} texts={hero} />
        <Suspense fallback={<div className="min-h-dvh" />}>{children}</Suspense>
      </main>
      <Suspense>{footer}</Suspense>
    </div>
  )
}
