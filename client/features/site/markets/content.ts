/*
 * Builds the landing copy of a regional site. The locale chooses a template, the site and locale
 * together give the market's words, and the template's result is then completed with what is the
 * same in every language: figures, step numbers, default pillar notes and install labels.
 */
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'
import type { FaqEntry, LandingContent } from '../landing/content.ts'
import { english } from './content-english.ts'
import { simplified } from './content-simplified.ts'
import { traditional } from './content-traditional.ts'
import { RegionalInstallLabels } from './install-labels.ts'
import { type Market, marketWords } from './market-profiles.ts'

interface Titled {
  title: string
  description: string
}

/** What a regional site tells in the words of its market. */
export interface MarketTexts {
  highlightLabel: string
  trustTags: readonly string[]
  /**
   * In the order currency, jurisdiction, API, AI; a swap would compile and mislabel the figures.
   */
  statLabels: readonly [string, string, string, string]
  /**
   * A pillar without meta is given the jurisdiction and currency.
   */
  story: Titled & { eyebrow: string; pillars: readonly (Titled & { meta?: string })[] }
  workflow: Titled & { steps: readonly Titled[] }
  comparison: Titled & {
    badge: string
    rows: readonly { label: string; value: string; note: string }[]
    primaryAction: string
    secondaryAction: string
  }
  faqTitle: string
  faqs: readonly FaqEntry[]
  final: Titled & { action: string; note: string }
  footer: Record<
    | 'description'
    | 'product'
    | 'company'
    | 'legal'
    | 'features'
    | 'docs'
    | 'contact'
    | 'sales'
    | 'terms'
    | 'privacy'
    | 'privacyControls'
    | 'security'
    | 'rights',
    string
  >
}

/**
 * Typed as a full record, so a new locale doesn't compile until it has a template.
 */
const templates: Readonly<Record<SiteLocale, (market: Market) => MarketTexts>> = {
  'en-US': english,
  'zh-CN': simplified,
  'zh-TW': traditional,
}

/**
 * The default meta is spread before the pillar, so a pillar's own meta wins. Steps are numbered
 * from their place, 0 becoming 01 and 2 becoming 03; the fixed leading zero suits up to nine
 * steps.
 */
export function regionalLandingContent(siteKey: RegionalSiteKey, locale: SiteLocale) {
  const words = marketWords(siteKey, locale)
  const { brandName, currency, jurisdiction, market } = words
  const { statLabels, story, workflow, footer, ...texts } = templates[locale](words)
  const [money, law, api, ai] = statLabels
  const stats: LandingContent['stats'] = [
    { value: currency, label: money },
    { value: jurisdiction, label: law },
    { value: 'API', label: api },
    { value: 'AI', label: ai },
  ]
  return {
    ...texts,
    ...RegionalInstallLabels[locale],
    brandName,
    stats,
    story: {
      ...story,
      pillars: story.pillars.map((pillar) => ({ meta: `${jurisdiction} · ${currency}`, ...pillar })),
    },
    workflow: { ...workflow, steps: workflow.steps.map((one, place) => ({ ...one, step: `0${place + 1}` })) },
    footer: { ...footer, region: `${market} · ${currency}` },
  }
}
/**
 * Derived from the function, so a field added to its result needs no second declaration.
 */
export type RegionalLandingContent = ReturnType<typeof regionalLandingContent>
