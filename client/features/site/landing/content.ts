/*
 * Gives the shape of the content that a site hands to the shared landing sections, and holds the
 * section titles that depend on the language alone. A page builds one LandingContent; LandingBody
 * spreads its parts over the sections and looks up the titles by its locale.
 */
import type { Icon } from '@phosphor-icons/react'
import type { SiteLocale } from '#domain/sites.ts'
import type { LandingSiteKey } from '../regions/entry-links.ts'

export interface FeatureEntry {
  icon: Icon
  title: string
  desc: string
  /**
   * Widens the card to two columns on large screens and adds the badge.
   */
  highlight?: boolean
}

export interface FaqEntry {
  /**
   * Also the React key in the list of questions, so no two questions in a column may read the
   * same.
   */
  q: string
  a: string
}

/** What the sections say that main and regional pages share. */
export interface LandingContent {
  siteKey: LandingSiteKey
  locale: SiteLocale
  /**
   * Each tag is its own React key, so the texts must differ.
   */
  trustTags: readonly string[]
  features: readonly FeatureEntry[]
  /** Of the features, where it isn't the page's own. */
  featuresLocale?: SiteLocale
  /**
   * When left out, the badge reads 独家功能, whatever the locale.
   */
  highlightLabel?: string
  /**
   * The value is text, and AnimatedCounter gets it as such.
   */
  stats: readonly { value: string; label: string }[]
  faqTitle: string
  faqs: readonly FaqEntry[]
}

interface SectionTitles {
  demoTitle: string
  demoDescription: string
  featuresTitle: string
  featuresDescription: string
  statsTitle: string
}

/**
 * The Record type makes the compiler ask for a full set of titles as soon as SiteLocale gains a
 * language, so a lookup by locale needs no fallback.
 */
export const LandingSectionTitles: Readonly<Record<SiteLocale, SectionTitles>> = {
  'en-US': {
    demoTitle: 'See the workspace in action',
    demoDescription: 'Web, desktop and mobile share one information architecture and one set of interface components.',
    featuresTitle: 'Built for regional finance teams',
    featuresDescription: 'Taxes, currency and permissions follow the configuration of each market.',
    statsTitle: 'Evidence you can act on',
  },
  'zh-CN': {
    demoTitle: '直观体验，即刻上手',
    demoDescription: '网页、桌面客户端和手机使用同一套信息结构和界面组件。',
    featuresTitle: '按地区实际能力设计',
    featuresDescription: '税种、币种和权限，都按每个地区的配置来。',
    statsTitle: '数字说话，结果可见',
  },
  'zh-TW': {
    demoTitle: '直觀體驗，即刻上手',
    demoDescription: '網頁、桌面用戶端和手機使用同一套資訊架構和介面元件。',
    featuresTitle: '按地區實際能力設計',
    featuresDescription: '稅種、幣別和權限，都按每個地區的配置來。',
    statsTitle: '數據說話，結果可見',
  },
}
