/*
 * Holds the words that each regional site uses for its market, company form, tax and workpapers,
 * and joins them with the product label and currency from `RegionalSites`. That merge runs once,
 * when the module loads. `marketWords` then narrows a profile to one language, so its callers get
 * plain strings instead of records by locale.
 */
import { RegionalSites } from '#client/core/sites.ts'
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'

type InEach = Readonly<Record<SiteLocale, string>>

interface MarketWords {
  market: InEach
  company: InEach
  tax: InEach
  workpaper: InEach
  jurisdiction: string
}

/**
 * Typed by site and by locale, so a site or a language left out here is a type error, not an empty
 * text on a page.
 */
const words: Readonly<Record<RegionalSiteKey, MarketWords>> = {
  us: {
    market: { 'en-US': 'US', 'zh-CN': '美国', 'zh-TW': '美國' },
    company: { 'en-US': 'US company', 'zh-CN': '美国公司', 'zh-TW': '美國公司' },
    tax: { 'en-US': 'federal and state tax', 'zh-CN': '联邦与州税', 'zh-TW': '聯邦與州稅' },
    workpaper: { 'en-US': 'US filing workpapers', 'zh-CN': '美国申报底稿', 'zh-TW': '美國申報底稿' },
    jurisdiction: 'US',
  },
  hk: {
    market: { 'en-US': 'Hong Kong', 'zh-CN': '香港', 'zh-TW': '香港' },
    company: { 'en-US': 'Hong Kong company', 'zh-CN': '香港公司', 'zh-TW': '香港公司' },
    tax: { 'en-US': 'profits tax', 'zh-CN': '利得税', 'zh-TW': '利得稅' },
    workpaper: { 'en-US': 'profits tax workpapers', 'zh-CN': '利得税底稿', 'zh-TW': '利得稅底稿' },
    jurisdiction: 'HK',
  },
  mo: {
    market: { 'en-US': 'Macau', 'zh-CN': '澳门', 'zh-TW': '澳門' },
    company: { 'en-US': 'Macau company', 'zh-CN': '澳门公司', 'zh-TW': '澳門公司' },
    tax: { 'en-US': 'complementary tax', 'zh-CN': '所得补充税', 'zh-TW': '所得補充稅' },
    workpaper: { 'en-US': 'complementary tax workpapers', 'zh-CN': '所得补充税底稿', 'zh-TW': '所得補充稅底稿' },
    jurisdiction: 'MO',
  },
}

const profileOf = (site: RegionalSiteKey) => {
  const { productLabel, currency } = RegionalSites[site]
  return { ...words[site], brandName: productLabel, currency }
}

/** How each market calls things: all texts of the regional pages are made from these words. */
export const RegionalMarketProfiles = { us: profileOf('us'), hk: profileOf('hk'), mo: profileOf('mo') }

/** The words of one market in one language. */
export function marketWords(site: RegionalSiteKey, locale: SiteLocale) {
  // The four translated records are picked by name; `jurisdiction`, `brandName` and `currency`
  // pass through in `plain`. A new translated field must be added to both lists, or callers get
  // its record of three languages.
  const { market, company, tax, workpaper, ...plain } = RegionalMarketProfiles[site]
  return {
    ...plain,
    market: market[locale],
    company: company[locale],
    tax: tax[locale],
    workpaper: workpaper[locale],
  }
}
export type Market = ReturnType<typeof marketWords>
