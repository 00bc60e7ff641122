/*
 * Builds the list of sites once, when the module loads, with names and descriptions in three
 * languages. Addresses come from the site settings: product sites go through siteUrl, the regional
 * ones and the legal one use their origins directly. An empty hostname marks a site that this
 * deployment lacks, and the filter at the end drops it, so readers of the list need no check of
 * their own.
 */
import { legalOrigin } from '#client/core/settings.ts'
import { RegionalSites, SiteHosts } from '#client/core/sites.ts'
import type { SiteLocale } from '#domain/sites.ts'
import { siteUrl } from './site-links.ts'

export interface SiteDirectoryEntry {
  key: 'website' | 'app' | 'docs' | 'api' | 'law' | 'us' | 'hk' | 'mo'
  /**
   * Decides whether the entry stays in the list. It is read apart from href: with the app on
   * localhost, href is the local origin while this still comes from SiteHosts.
   */
  hostname: string
  href: string
  portfolio: 'integrated-product' | 'other-domain'
  /**
   * A Record over SiteLocale makes a missing language a type error, here and in description.
   */
  label: Record<SiteLocale, string>
  description: Record<SiteLocale, string>
}

/**
 * The order is simplified, traditional, English. All three are plain strings, so the type checker
 * does not notice when two are swapped.
 */
const inAll = (simplified: string, traditional: string, english: string): Record<SiteLocale, string> => ({
  'zh-CN': simplified,
  'zh-TW': traditional,
  'en-US': english,
})

/**
 * A legalOrigin that is no valid URL gives an empty hostname, and the filter removes the entry.
 * Without the canParse check, new URL would throw while the module loads and take every importer
 * down with it.
 */
const lawHost = URL.canParse(legalOrigin) ? new URL(legalOrigin).hostname : ''

/** The sites that this deployment has, as people choose among them. */
export const SiteDirectory: readonly SiteDirectoryEntry[] = (
  [
    {
      key: 'website',
      hostname: SiteHosts.website.hostname,
      href: siteUrl('website'),
      portfolio: 'integrated-product',
      label: inAll('Zelmora 官网', 'Zelmora 官網', 'Zelmora website'),
      description: inAll('了解产品与企业连接能力', '了解產品與企業連接能力', 'Product overview and integrations'),
    },
    {
      key: 'app',
      hostname: SiteHosts.app.hostname,
      href: siteUrl('app'),
      portfolio: 'integrated-product',
      label: inAll('Zelmora 应用', 'Zelmora 應用', 'Zelmora app'),
      description: inAll('登录并进入工作区', '登入並進入工作區', 'Sign in and open a workspace'),
    },
    {
      key: 'docs',
      hostname: SiteHosts.docs.hostname,
      href: siteUrl('docs'),
      portfolio: 'integrated-product',
      label: inAll('帮助中心', '說明中心', 'Help center'),
      description: inAll('指南、参考与支持', '指南、參考與支援', 'Guides, references, and support'),
    },
    {
      key: 'api',
      hostname: SiteHosts.api.hostname,
      href: siteUrl('api', '/health'),
      portfolio: 'integrated-product',
      label: inAll('Zelmora API', 'Zelmora API', 'Zelmora API'),
      description: inAll('服务健康检查与接口状态', '服務健康檢查與介面狀態', 'Service health and API status'),
    },
    {
      key: 'law',
      hostname: lawHost,
      href: legalOrigin,
      portfolio: 'other-domain',
      label: inAll('法律事务站', '法律事務站', 'Legal workspace'),
      description: inAll('独立法律事务工作台', '獨立法律事務工作台', 'Independent legal operations'),
    },
    {
      key: 'us',
      hostname: RegionalSites.us.hostname,
      href: RegionalSites.us.origin,
      portfolio: 'other-domain',
      label: inAll('美国站', '美國站', 'US site'),
      description: inAll('美国税务与工作区入口', '美國稅務與工作區入口', 'US tax and workspace entry'),
    },
    {
      key: 'hk',
      hostname: RegionalSites.hk.hostname,
      href: RegionalSites.hk.origin,
      portfolio: 'other-domain',
      label: inAll('香港站', '香港站', 'Hong Kong site'),
      description: inAll('香港业务与利得税入口', '香港業務與利得稅入口', 'Hong Kong operations and profits tax'),
    },
    {
      key: 'mo',
      hostname: RegionalSites.mo.hostname,
      href: RegionalSites.mo.origin,
      portfolio: 'other-domain',
      label: inAll('澳门站', '澳門站', 'Macau site'),
      description: inAll(
        '澳门业务与所得补充税入口',
        '澳門業務與所得補充稅入口',
        'Macau operations and complementary tax',
      ),
    },
  ] satisfies SiteDirectoryEntry[]
).filter(({ hostname }) => hostname !== '')
