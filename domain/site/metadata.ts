import type { RegionalSite, SiteRegistry } from '../sites.ts'
import { regionalLandingMeta } from './regional-hero.ts'

/** What search engines and link previews are told of a public page. */
export interface SeoMeta {
  /** Without the brand. */
  title?: string
  description?: string
  /** Joined by commas, without blanks. */
  keywords?: string
  canonical?: string
  ogImage?: string
  /** Stands after the title, in place of the product's name. */
  brand?: string
  /** One object of schema.org. */
  structuredData?: Readonly<Record<string, unknown>>
}

const productName = 'Zelmora'
export const titleWithBrand = (title: string, brand = productName): string => `${title} | ${brand}`

const answered = (question: string, text: string) => ({
  '@type': 'Question',
  name: question,
  acceptedAnswer: { '@type': 'Answer', text },
})

/** Where pages are at home; an unset one leaves their addresses out. */
interface Origins {
  website: string
  docs: string
}

export type SeoPreset = 'landing' | 'download' | 'smallBusinessAccounting' | 'terms' | 'privacy' | 'algorithmDisclosure'

export function seoPresetsFor({ website, docs }: Origins): Record<SeoPreset, SeoMeta> {
  const at = (origin: string, path: string) => (origin ? { canonical: origin + path } : {})
  return {
    landing: {
      title: 'AI 驱动的中小企业财法务一体化智能管理平台 | 智能记账+税务+法律协同',
      description:
        'Zelmora 是面向中国中小企业的财法务一体化智能管理平台，让 AI 记账、税务合规、合同审查与审计留痕在同一个工作区中协同。',
      keywords:
        'Zelmora,财法务一体化,财法务管理,AI记账,智能记账,税务合规,合同审查,中小企业财税一体化,SaaS财务,税务软件,法律合规,财法务软件',
      ...at(website, '/landing'),
    },
    download: {
      title: '下载Zelmora - 网页版、App Store 与 Android 客户端',
      description:
        '网页版注册后即可使用，iPhone、iPad 与 Mac 客户端可从 App Store（含中国大陆商店）获取，Android 可直接下载官方签名的 APK。',
      keywords: 'Zelmora下载,财务软件下载,记账软件下载,网页版财务软件,Android财务软件',
      ...at(website, '/download'),
    },
    smallBusinessAccounting: {
      title: '小微企业智能记账软件：财务管理与合规协同',
      description:
        'Zelmora 为中小企业提供智能记账、票据与凭证管理、财务报表、税务提醒和合同资料协同，帮助团队建立清晰、可复核的日常财务流程。',
      keywords: '小微企业记账软件,小微企业智能记账软件,中小企业财务管理系统,AI智能记账,财务管理软件',
      ...at(website, '/small-business-accounting'),
      structuredData: {
        '@context': 'https://schema.org',
        '@type': 'FAQPage',
        mainEntity: [
          answered(
            '小微企业为什么需要专门的记账软件？',
            '专门的记账软件把票据、凭证、账簿和周期性待办放在一处，减少资料分散带来的复核与协作成本。',
          ),
          answered(
            '智能能力能替代会计或法律专业判断吗？',
            '不能。智能记账、合规提醒和合同审查只用于整理信息、提示常见风险，重要的会计、税务和法律事项仍需由专业人员复核。',
          ),
        ],
      },
    },
    terms: {
      title: '服务条款',
      description: 'Zelmora 服务条款，详细说明用户权利、义务和服务范围。',
      keywords: '服务条款,用户协议,使用协议',
      ...at(website, '/terms'),
    },
    privacy: {
      title: '隐私政策',
      description: 'Zelmora 隐私政策，详细说明如何收集、使用和保护您的个人信息。',
      keywords: '隐私政策,数据保护,信息安全',
      ...at(website, '/privacy'),
    },
    algorithmDisclosure: {
      title: 'AI 算法透明度公示',
      description: '了解Zelmora 如何使用 AI 算法进行智能记账、合同审查、税务计算，以及您的数据权利。',
      keywords: '算法说明,AI算法,算法透明度,人工智能,算法公示',
      ...at(docs, '/legal/algorithm-disclosure.html'),
    },
  }
}

interface PublicPage {
  path: `/${string}`
  preset: SeoPreset
  /** How crawlers are to come back; without it the page is at home elsewhere and stays out of the site map. */
  crawl?: { every: 'weekly' | 'monthly'; priority: string }
}

/** The public pages whose metadata is fixed. */
export const PublicPages: readonly PublicPage[] = [
  { path: '/landing', preset: 'landing', crawl: { every: 'weekly', priority: '1.0' } },
  { path: '/download', preset: 'download', crawl: { every: 'monthly', priority: '0.8' } },
  {
    path: '/small-business-accounting',
    preset: 'smallBusinessAccounting',
    crawl: { every: 'weekly', priority: '0.9' },
  },
  { path: '/terms', preset: 'terms', crawl: { every: 'monthly', priority: '0.5' } },
  { path: '/privacy', preset: 'privacy', crawl: { every: 'monthly', priority: '0.5' } },
  { path: '/algorithm-disclosure', preset: 'algorithmDisclosure' },
]

export interface PageHead {
  /** Empty where the product has a single host. */
  hostname: string
  /** `/index` for the bare address. */
  path: string
  /** The module that shows it, by its name without `-page.tsx`. */
  screen: string
  meta: SeoMeta
  /** Whose market and language the page is about, where that isn't the mainland. */
  site?: RegionalSite
}

/** What each public page tells on each site. A page that tells something else on a regional site has its own row there. */
export function pageHeads({ SiteHosts, RegionalSites, OtherHosts, regionalSiteForHost }: SiteRegistry): PageHead[] {
  const { website, www, app, docs } = SiteHosts
  const presets = seoPresetsFor({ website: website.origin, docs: docs.origin })
  const addresses = [website, www, app, ...Object.values(RegionalSites)]
  const hosts = new Set([...addresses.map(({ hostname }) => hostname), ...Object.keys(OtherHosts)])
  return [...hosts].flatMap((hostname) => {
    const site = regionalSiteForHost(hostname)
    const heads = PublicPages.map(({ path, preset }) =>
      site && path === '/landing'
        ? { hostname, path, screen: 'regional-landing', meta: regionalLandingMeta(site), site }
        : { hostname, path, screen: path.slice(1), meta: presets[preset] },
    )
    // Of all sites only the app begins with something else than its front page.
    const front = hostname && hostname !== app.hostname ? heads.filter(({ path }) => path === '/landing') : []
    return [...heads, ...front.map((head) => ({ ...head, path: '/index' }))]
  })
}
