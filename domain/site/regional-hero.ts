/*
 * Holds the greeting of each regional site in three languages and makes the landing page's
 * metadata out of one of them. The table is keyed by site and then by locale, and its type demands
 * every pair, so a new site or locale doesn't compile until its words are written.
 * `regionalLandingMeta` joins the chosen words with the name, currency and address of the site it
 * is given. Only types are imported, which lets `metadata.ts` call this function without a cycle
 * at run time.
 */
import type { RegionalSite, RegionalSiteKey, SiteLocale } from '../sites.ts'
import type { SeoMeta } from './metadata.ts'

export interface RegionalHero {
  badge: string
  headline: string
  subheadline: string
  /** Leads to the workspace. */
  primary: string
  /** Leads to the help centre. */
  secondary: string
  /** Short claims, joined by " · ". */
  trustLine: string
}

/** How a regional site greets its visitors. */
export const RegionalHeroCopy: Readonly<Record<RegionalSiteKey, Record<SiteLocale, RegionalHero>>> = {
  us: {
    'en-US': {
      badge: 'US TAX · AI WORKSPACE',
      headline: 'AI-driven US tax compliance for cross-border founders',
      subheadline:
        'Keep your books, find out what your company has to file and trace every figure to its source, all within the permissions of your US workspace.',
      primary: 'Open US workspace',
      secondary: 'View US documentation',
      trustLine: 'English and Chinese · Workspace permissions · Traceable figures',
    },
    'zh-CN': {
      badge: '美国税务 · AI 工作台',
      headline: 'AI 驱动的美国税务合规，为华人跨境创业者而做',
      subheadline: '在美国工作区的权限之内整理账簿、理清要申报什么，每个数字都能追溯到来源。',
      primary: '进入美国工作区',
      secondary: '查看美国文档中心',
      trustLine: '中英双语 · 工作区权限 · 数字可追溯',
    },
    'zh-TW': {
      badge: '美國稅務 · AI 工作台',
      headline: 'AI 驅動的美國稅務合規，為跨境創業者而做',
      subheadline: '在美國工作區的權限之內整理帳簿、理清要申報什麼，每個數字都能追溯到來源。',
      primary: '進入美國工作區',
      secondary: '查看美國文件中心',
      trustLine: '中英雙語 · 工作區權限 · 數字可追溯',
    },
  },
  hk: {
    'en-US': {
      badge: 'HONG KONG · AI WORKSPACE',
      headline: "One workspace for your company's finance and profits tax",
      subheadline:
        'Organise books, tax workpapers, operating reports and evidence with the same workspace model as the main product.',
      primary: 'Open Hong Kong workspace',
      secondary: 'View Hong Kong documentation',
      trustLine: 'HKD books · Profits tax workpapers · Clear permission boundaries',
    },
    'zh-CN': {
      badge: '香港业务 · AI 工作台',
      headline: '香港公司的财务与利得税，在同一个工作区完成',
      subheadline: '沿用主站的工作区、AI 和证据链结构，只按香港的权限和税务能力配置内容。',
      primary: '开始使用香港工作区',
      secondary: '查看香港文档中心',
      trustLine: 'HKD 账簿 · 利得税底稿 · 清晰的权限边界',
    },
    'zh-TW': {
      badge: '香港業務 · AI 工作台',
      headline: '香港公司的財務與利得稅，在同一個工作區完成',
      subheadline: '沿用主站的工作區、AI 和證據鏈結構，只按香港的權限和稅務能力配置內容。',
      primary: '開始使用香港工作區',
      secondary: '查看香港文件中心',
      trustLine: 'HKD 帳簿 · 利得稅底稿 · 清晰的權限邊界',
    },
  },
  mo: {
    'en-US': {
      badge: 'MACAU · AI WORKSPACE',
      headline: "One workspace for your company's finance and complementary tax",
      subheadline:
        'Organise books, tax workpapers, operating reports and evidence with the same workspace model as the main product.',
      primary: 'Open Macau workspace',
      secondary: 'View Macau documentation',
      trustLine: 'MOP books · Complementary tax workpapers · Clear permission boundaries',
    },
    'zh-CN': {
      badge: '澳门业务 · AI 工作台',
      headline: '澳门公司的财务与所得补充税，在同一个工作区完成',
      subheadline: '沿用主站的工作区、AI 和证据链结构，只按澳门的权限和税务能力配置内容。',
      primary: '开始使用澳门工作区',
      secondary: '查看澳门文档中心',
      trustLine: 'MOP 账簿 · 所得补充税底稿 · 清晰的权限边界',
    },
    'zh-TW': {
      badge: '澳門業務 · AI 工作台',
      headline: '澳門公司的財務與所得補充稅，在同一個工作區完成',
      subheadline: '沿用主站的工作區、AI 和證據鏈結構，只按澳門的權限和稅務能力配置內容。',
      primary: '開始使用澳門工作區',
      secondary: '查看澳門文件中心',
      trustLine: 'MOP 帳簿 · 所得補充稅底稿 · 清晰的權限邊界',
    },
  },
}

/**
 * Without a locale the site's default one is used, as `pageHeads` does: Hong Kong and Macau are
 * then described in Traditional Chinese, the US in English.
 */
export function regionalLandingMeta(site: RegionalSite, locale: SiteLocale = site.defaultLocale): SeoMeta {
  // Search results thus repeat what the visitor reads on the page. The lookup also works for a
  // locale that the site doesn't list among its `locales`, such as `zh-TW` for the US.
  const { headline, subheadline } = RegionalHeroCopy[site.key][locale]
  const { productLabel, countryLabel, currency, capabilities, origin } = site
  // For Hong Kong the keywords begin `Zelmora Hong Kong,Hong Kong,HKD,profits-tax`, joined without
  // blanks as `SeoMeta` asks. An empty origin spreads to nothing, so `canonical` is then absent
  // rather than a bare path. The brand takes the product name's place after the title.
  return {
    title: headline,
    description: subheadline,
    keywords: [productLabel, countryLabel, currency, ...capabilities].join(','),
    ...(origin && { canonical: `${origin}/landing` }),
    brand: productLabel,
  }
}
