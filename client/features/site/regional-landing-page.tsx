/*
 * Puts together the landing page of one regional site in the language the visitor reads. The site
 * comes from the prop or the host name, and the locale from a hook that starts with the stored
 * choice, saves new ones and listens for changes made elsewhere. Site and locale then select the
 * metadata, the hero texts, the body and the footer, so a change of language renders all of them
 * anew.
 */
import { useEffect, useMemo, useState } from 'react'
import { RegionalSites, regionalSiteForHost } from '#client/core/sites.ts'
import { docsUrl } from '#client/shell/site-links.ts'
import { RegionalHeroCopy, regionalLandingMeta } from '#domain/site/regional-hero.ts'
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'
import { Landing } from './landing/landing.tsx'
import { laterPart } from './landing/later-part.tsx'
import { useEntry } from './landing/use-entry.ts'
import { RegionalInstallLabels } from './markets/install-labels.ts'
import { initialRegionalLanguage, LanguageLabels, storeRegionalLanguage } from './regions/language.ts'
import { useSEO } from './seo.ts'

/**
 * Body and footer come through dynamic imports, so their modules are not bundled into this one.
 */
const RegionalBody = laterPart(() => import('./markets/regional-body.tsx').then((module) => module.RegionalBody))
const RegionalFooter = laterPart(() => import('./markets/regional-footer.tsx').then((module) => module.RegionalFooter))

const isLocale = (code: unknown): code is SiteLocale => typeof code === 'string' && code in LanguageLabels

/** The page's own language, which also follows a choice that is made elsewhere in the client. */
function useRegionalLocale(site: RegionalSiteKey) {
  // Passed as a function so that storage is read for the first render alone and not on each one.
  const [locale, setLocale] = useState(() => initialRegionalLanguage(site))
  useEffect(() => {
    const follow = (event: Event) => {
      // Any code can send an event of this name, so the detail counts only if it holds a known
      // locale.
      const code = event instanceof CustomEvent ? event.detail?.lang : undefined
      if (isLocale(code)) setLocale(code)
    }
    addEventListener('language-change', follow)
    return () => removeEventListener('language-change', follow)
  }, [])
  // Sets the state first, so the page changes even where storeRegionalLanguage turns the locale
  // down as one the site doesn't list.
  const choose = (chosen: SiteLocale) => {
    setLocale(chosen)
    storeRegionalLanguage(site, chosen)
  }
  return [locale, choose] as const
}

interface RegionalLandingPageProps {
  /**
   * Without it the host name decides, and a host that belongs to no regional site gets 'us'.
   */
  siteKey?: RegionalSiteKey
}

export default function RegionalLandingPage({
  siteKey = regionalSiteForHost(location.hostname)?.key ?? 'us',
}: RegionalLandingPageProps) {
  const [locale, choose] = useRegionalLocale(siteKey)
  // useSEO runs its effect again for each new meta object; the memo keeps one object until site or
  // locale changes.
  useSEO(useMemo(() => regionalLandingMeta(RegionalSites[siteKey], locale), [siteKey, locale]))
  const { entryHref } = useEntry(siteKey)
  const docsHref = docsUrl('/', siteKey)
  // Later entries win: an install label replaces hero copy of the same key, and the two links
  // replace both.
  const texts = {
    ...RegionalHeroCopy[siteKey][locale],
    ...RegionalInstallLabels[locale],
    primaryHref: entryHref,
    docsHref,
  }
  return (
    <Landing
      siteKey={siteKey}
      locale={locale}
      onLocaleChange={choose}
      hero={texts}
      footer={<RegionalFooter siteKey={siteKey} locale={locale} docsHref={docsHref} />}
    >
      <RegionalBody siteKey={siteKey} locale={locale} entryHref={entryHref} />
    </Landing>
  )
}
