/*
 * Checks the texts, the language choice and the entry links of the regional pages. The content
 * tests run over every pair of site and locale and search the joined texts for words of the wrong
 * market. The language tests go through `localStorage` and a window event, so storage is emptied
 * before each test. The link tests pass a small location object instead of relying on the page's
 * own address.
 */
import { afterEach, beforeEach, describe, expect, it, test, vi } from 'vitest'
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'

// Has to come before the imports below, which are awaited for that reason: static imports are
// hoisted, so a module that reads the variable while loading would run too early.
vi.stubEnv('VITE_PRODUCT_DOMAIN', 'example.com')
const { RegionalHeroCopy, regionalLandingMeta } = await import('#domain/site/regional-hero.ts')
const { RegionalSites } = await import('#client/core/sites.ts')
const { regionalLandingContent } = await import('./content.ts')
const { landingEntryUrl, landingWorkspaceUrl } = await import('../regions/entry-links.ts')
const { regionalFeatures } = await import('./features.ts')
const { initialRegionalLanguage, storeRegionalLanguage } = await import('../regions/language.ts')

const sites: RegionalSiteKey[] = ['us', 'hk', 'mo']
const locales: SiteLocale[] = ['en-US', 'zh-CN', 'zh-TW']
/**
 * Three sites in three locales make nine pairs, including those that a site doesn't offer as a
 * stored choice, such as `us` in `zh-TW`.
 */
const pages = sites.flatMap((site) => locales.map((locale) => [site, locale] as const))

/**
 * Joins everything that a page says into one string, so that a single pattern can search it. Of
 * the features only title and description are taken.
 */
const allTextsOf = (site: RegionalSiteKey, locale: SiteLocale) =>
  JSON.stringify([
    RegionalHeroCopy[site][locale],
    regionalLandingMeta(RegionalSites[site], locale),
    regionalLandingContent(site, locale),
    regionalFeatures(site, locale).map(({ title, desc }) => [title, desc]),
  ])

/** Words that belong to one market alone. */
const markets = {
  us: /US\b|美国|美國|美元/,
  hk: /Hong Kong|HKD?\b|香港|港币|港幣|profits tax|利得/i,
  mo: /Macau|MOP?\b|澳门|澳門|complementary tax|补充税|補充稅/i,
}

describe.each(pages)('the page of %s in %s', (site, locale) => {
  it('speaks of its own market and of no other', () => {
    const text = allTextsOf(site, locale)
    expect(text).toMatch(markets[site])
    // The US pattern heeds case, unlike the other two: with their `i` flag, `US\b` would also
    // match the end of a word like "status".
    for (const other of sites) if (other !== site) expect(text).not.toMatch(markets[other])
    // Finds a missing value that was written into a sentence, and a placeholder that was never
    // filled in. A bare undefined value doesn't show up here, since JSON drops it or writes null.
    expect(text).not.toMatch(/undefined|\$\{/)
  })

  it('has eight features, of which the last stands out, and questions that differ', () => {
    const features = regionalFeatures(site, locale)
    // Comparing the whole array fixes the number, the place and the uniqueness of the highlight at
    // once: seven times false, then true.
    expect(features.map(({ highlight }) => highlight)).toEqual([...Array(7).fill(false), true])
    expect(new Set(features.map(({ title }) => title)).size).toBe(8)
    expect(new Set(regionalLandingContent(site, locale).faqs.map(({ q }) => q)).size).toBe(4)
  })
})

// Spot checks of finished sentences, where capitals matter too: the profile says "complementary
// tax", but a title made from it starts with "Complementary".
it('fills the words of the market into each language', () => {
  const hongKong = regionalLandingContent('hk', 'en-US')
  expect([hongKong.story.eyebrow, hongKong.comparison.title]).toEqual([
    'HONG KONG PRODUCT ARCHITECTURE',
    'Hong Kong filing scope and evidence',
  ])
  const macau = regionalLandingContent('mo', 'zh-CN')
  expect([macau.comparison.title, macau.trustTags[1]]).toEqual(['澳门所得补充税范围与证据', 'MOP 账簿'])
  const traditional = regionalLandingContent('hk', 'zh-TW')
  expect([traditional.comparison.primaryAction, traditional.footer.region]).toEqual(['進入香港工作區', '香港 · HKD'])
  expect(regionalFeatures('mo', 'en-US')[4]?.title).toBe('Complementary tax workspace')
  expect(regionalFeatures('mo', 'zh-CN')[2]?.title).toBe('澳门财务报表')
})

beforeEach(() => localStorage.clear())
afterEach(() => vi.unstubAllGlobals())

// On a site's own host only its own key counts, so a general `zelm_language` changes nothing
// there; on localhost the general key is heard. A stored `zh-TW` is passed over for `us`, which
// falls back to `en-US`. With nothing stored, `hk` opens in `zh-TW` on its host but in `zh-CN` on
// localhost.
test.each([
  ['hk', 'hk.example.com', {}, 'zh-TW'],
  ['hk', 'hk.example.com', { zelm_language: 'en-US' }, 'zh-TW'],
  ['hk', 'hk.example.com', { 'zelm_regional_language:hk': 'en-US' }, 'en-US'],
  ['us', 'us.example.com', { 'zelm_regional_language:us': 'zh-TW' }, 'en-US'],
  ['hk', 'localhost', {}, 'zh-CN'],
  ['hk', 'localhost', { zelm_language: 'zh-TW' }, 'zh-TW'],
  ['us', 'localhost', {}, 'en-US'],
  ['mo', 'ao.example.com', {}, 'zh-TW'],
] as const)('the page of %s on %s with %o opens in %s', (site, host, stored, locale) => {
  for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, value)
  expect(initialRegionalLanguage(site, host)).toBe(locale)
})

it('keeps a language only for a site that speaks it', () => {
  const heard = vi.fn()
  addEventListener('language-change', heard)
  storeRegionalLanguage('us', 'zh-TW')
  // A refused language leaves no trace: neither a key in storage nor an event.
  expect([localStorage.length, heard.mock.calls.length]).toEqual([0, 0])
  storeRegionalLanguage('hk', 'en-US')
  // An accepted one is written under both the site's key and the general key, and is announced by
  // the event checked below.
  expect([localStorage.getItem('zelm_regional_language:hk'), localStorage.getItem('zelm_language')]).toEqual([
    'en-US',
    'en-US',
  ])
  expect(heard.mock.calls[0]?.[0].detail).toEqual({ lang: 'en-US' })
  removeEventListener('language-change', heard)
})

/**
 * Just the two fields of a location that these link tests supply.
 */
const at = (hostname: string) => ({ hostname, origin: `https://${hostname}` })

// The main site sends people to the `app` host, except on localhost, where they stay on the same
// origin; regional sites keep their own host. The redirect is encoded as a whole, so the
// `?source=us` inside it becomes `%3Fsource%3Dus` and stays part of the redirect's value.
test.each([
  ['main', 'login', 'example.com', 'https://app.example.com/auth?redirect=%2Fdashboard'],
  ['main', 'login', 'localhost', 'https://localhost/auth?redirect=%2Fdashboard'],
  ['main', 'register', 'example.com', 'https://app.example.com/register?redirect=%2Fworkspace%2Fselect'],
  ['us', 'login', 'us.example.com', 'https://us.example.com/auth?redirect=%2Fus-tax%2Fintake'],
  ['us', 'register', 'us.example.com', 'https://us.example.com/register?redirect=%2Fworkspace%2Fselect%3Fsource%3Dus'],
  ['hk', 'login', 'hk.example.com', 'https://hk.example.com/auth?redirect=%2Fhk-profits-tax-workpapers'],
] as const)('on the site %s, %s leads from %s to %s', (site, kind, host, url) =>
  expect(landingEntryUrl(site, kind, at(host))).toBe(url),
)

it('leads people who are signed in to the first page of their site', () => {
  expect(landingWorkspaceUrl('main', at('example.com'))).toBe('https://app.example.com/dashboard')
  expect(landingWorkspaceUrl('mo', at('mo.example.com'))).toBe('https://mo.example.com/mo-complementary-tax-workpapers')
})
