/*
 * Decides in which language a regional page opens and stores what a visitor picks. Each site has
 * its own storage key; the general language setting is read as a fallback and is updated along
 * with every accepted choice.
 */
import { setLanguage } from '#client/core/preferences/index.ts'
import { RegionalSites, regionalSiteForHost } from '#client/core/sites.ts'
import { readStored, StorageKeys, writeStored } from '#client/core/storage.ts'
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'

export const LanguageLabels: Readonly<Record<SiteLocale, string>> = {
  'en-US': 'English',
  'zh-CN': '简体中文',
  'zh-TW': '繁體中文',
}

/** The language that people chose on one regional site says nothing of the others. */
const keyOf = (site: RegionalSiteKey) => `zelm_regional_language:${site}`

/**
 * Takes null as well, which matches no locale, so a value from storage can be passed in directly.
 */
export const siteSupportsLocale = (locale: string | null, site: RegionalSiteKey): locale is SiteLocale =>
  RegionalSites[site].locales.some((known) => known === locale)

/** In which language a regional site's page opens. */
export function initialRegionalLanguage(site: RegionalSiteKey, hostname: string = location.hostname): SiteLocale {
  // The order matters: this site's own choice, then the general one, but only off the regional
  // hosts, then a default. For a site other than 'us', opened on a host that isn't its own with
  // nothing stored, that default is 'zh-CN'.
  const chosen = readStored(keyOf(site))
  if (siteSupportsLocale(chosen, site)) return chosen
  const host = regionalSiteForHost(hostname)
  const general = readStored(StorageKeys.LANGUAGE)
  if (!host && siteSupportsLocale(general, site)) return general
  return host?.key === site || site === 'us' ? RegionalSites[site].defaultLocale : 'zh-CN'
}

export function storeRegionalLanguage(site: RegionalSiteKey, locale: SiteLocale): void {
  if (!siteSupportsLocale(locale, site)) return
  writeStored(keyOf(site), locale)
  setLanguage(locale)
}
