/*
 * Works out from a deployment's settings where each host is, which regional site a host name
 * stands for and which paths it may show. Settings become addresses first; the fixed regional rows
 * then receive theirs, and policies join a host with its row in `routes`. Both lookups send the
 * name through `normalizeSiteHost`, so a further address counts for either. Where the product
 * domain is empty, the hostnames derived from it are empty too, and the lookups pass over them.
 */
import type { JurisdictionCode } from './jurisdictions/index.ts'

export type RegionalSiteKey = 'us' | 'hk' | 'mo'
export type SiteKey = 'main' | RegionalSiteKey | 'law'
export type SiteLocale = 'zh-CN' | 'zh-TW' | 'en-US'

interface SiteAddress {
  hostname: string
  /** Where links to the site lead; its scheme and port are settings too. */
  origin: string
}

export interface RegionalSite extends SiteAddress {
  key: RegionalSiteKey
  countryLabel: string
  defaultLocale: SiteLocale
  /** In the order in which people choose among them. */
  locales: readonly SiteLocale[]
  productLabel: string
  currency: 'USD' | 'HKD' | 'MOP'
  /** What the site's landing page tells search engines that it offers. */
  capabilities: readonly string[]
}

export interface SitePolicy {
  key: SiteKey
  canonicalHost: string
  jurisdiction: JurisdictionCode | null
  defaultLocale: SiteLocale
  defaultEntryRoute: string
  /**
   * Exact paths and beginnings in one list, so it can't tell whether a longer path is allowed;
   * `allowsRoute` can.
   */
  allowedRoutePrefixes: readonly string[]
  allowsRoute: (path: string) => boolean
}

export interface SiteHost extends SiteAddress {
  label: string
}

/**
 * Addresses of a deployment; a product on a single host has none of them. A host may bring a port of its own
 * (`api.example.test:8787`), the others share `port`.
 */
export interface SiteSettings {
  productDomain: string
  /** `https` unless set: only a trial on one machine does without. */
  scheme?: 'http' | 'https'
  port?: string
  appHost?: string
  docsHost?: string
  apiHost?: string
}

const chinese: readonly SiteLocale[] = ['zh-TW', 'zh-CN', 'en-US']
const everywhere = ['ai-workspace', 'evidence-ledger', 'workspace-permissions']
/**
 * What is fixed about each site. Addresses are left out because they depend on the settings.
 */
const regional: readonly Omit<RegionalSite, keyof SiteAddress>[] = [
  {
    key: 'us',
    countryLabel: 'United States',
    defaultLocale: 'en-US',
    locales: ['en-US', 'zh-CN'],
    productLabel: 'Zelmora US',
    currency: 'USD',
    capabilities: ['us-tax', ...everywhere],
  },
  {
    key: 'hk',
    countryLabel: 'Hong Kong',
    defaultLocale: 'zh-TW',
    locales: chinese,
    productLabel: 'Zelmora Hong Kong',
    currency: 'HKD',
    capabilities: ['profits-tax', 'hk-books', ...everywhere],
  },
  {
    key: 'mo',
    countryLabel: 'Macau',
    defaultLocale: 'zh-TW',
    locales: chinese,
    productLabel: 'Zelmora Macau',
    currency: 'MOP',
    capabilities: ['complementary-tax', 'mo-books', ...everywhere],
  },
]

const entryPages = ['/landing', '/auth', '/register']
/**
 * The two Chinese-language sites differ only in their workpapers. Paths in `exact` must match
 * entirely; those in `beginning` are compared as leading text, so `/reports` lets `/reports/1`
 * through.
 */
const chineseSite = (workpapers: string) => ({
  exact: [...entryPages, '/agent', '/skills', '/ledger'],
  beginning: ['/workspace/select', '/reports', '/reconciliation', '/related-party-compliance', workpapers],
})
/**
 * A site without a row here, as `main` and `law` are, allows every path.
 */
const routes: Partial<Record<SiteKey, { exact: string[]; beginning: string[] }>> = {
  us: { exact: entryPages, beginning: ['/workspace/select', '/us-tax'] },
  hk: chineseSite('/hk-profits-tax-workpapers'),
  mo: chineseSite('/mo-complementary-tax-workpapers'),
}

export interface SiteRegistry {
  SiteHosts: Record<'website' | 'www' | 'app' | 'docs' | 'api', SiteHost>
  RegionalSites: Record<RegionalSiteKey, RegionalSite>
  SitePolicy: readonly SitePolicy[]
  /** Further addresses of a site, each with its own one. */
  OtherHosts: Readonly<Record<string, string>>
  normalizeSiteHost: (hostname: string) => string
  regionalSiteForHost: (hostname: string) => RegionalSite | null
  sitePolicyForHost: (hostname: string) => SitePolicy | null
}

/** The sites of one deployment, all below its product domain. */
export function siteRegistry(settings: SiteSettings): SiteRegistry {
  const domain = settings.productDomain.trim().toLowerCase()
  // Stays empty without a domain; otherwise a label would turn into a name such as `us.`.
  const below = (label: string) => (domain ? `${label}.${domain}` : '')
  const addressOf = (host: string): SiteAddress => {
    // `api.example.test:8787` gives its own port 8787, while a host without a colon takes the
    // shared one.
    const [hostname = '', port = settings.port] = host.trim().toLowerCase().split(':')
    // An empty hostname makes an empty origin, which callers can test for, and without a port the
    // colon is left out too.
    return { hostname, origin: hostname && `${settings.scheme ?? 'https'}://${hostname}${port ? `:${port}` : ''}` }
  }

  // An empty setting counts as unset, so the usual label below the domain takes over.
  const SiteHosts = {
    website: { ...addressOf(domain), label: '官网' },
    www: { ...addressOf(below('www')), label: '官网兼容地址' },
    app: { ...addressOf(settings.appHost || below('app')), label: '产品应用' },
    docs: { ...addressOf(settings.docsHost || below('docs')), label: '帮助中心' },
    api: { ...addressOf(settings.apiHost || below('api')), label: 'API' },
  }
  const sites = regional.map((site): RegionalSite => ({ ...site, ...addressOf(below(site.key)) }))
  // `Object.fromEntries` forgets which keys it was given. The cast holds as long as `regional` has
  // a row for each `RegionalSiteKey`.
  const RegionalSites = Object.fromEntries(sites.map((site) => [site.key, site])) as Record<
    RegionalSiteKey,
    RegionalSite
  >

  const policy = (
    key: SiteKey,
    canonicalHost: string,
    jurisdiction: JurisdictionCode | null,
    defaultLocale: SiteLocale,
    defaultEntryRoute = '/landing',
  ): SitePolicy => {
    const allowed = routes[key]
    return {
      key,
      canonicalHost,
      jurisdiction,
      defaultLocale,
      defaultEntryRoute,
      allowedRoutePrefixes: allowed ? [...allowed.exact, ...allowed.beginning] : ['/'],
      // Expects a bare path: a query after an exact one, as in `/agent?x=1`, would no longer equal
      // it.
      allowsRoute: (path) =>
        !allowed || allowed.exact.includes(path) || allowed.beginning.some((beginning) => path.startsWith(beginning)),
    }
  }
  // The main policy belongs to the app's host, not to the website's, so the bare product domain
  // has no policy unless the app is set to live there. Only `law` enters at `/`.
  const SitePolicy = [
    policy('main', SiteHosts.app.hostname, null, 'zh-CN'),
    policy('us', below('us'), 'US', 'en-US'),
    policy('hk', below('hk'), 'HK', 'zh-TW'),
    policy('mo', below('mo'), 'MO', 'zh-TW'),
    policy('law', below('law'), null, 'zh-CN', '/'),
  ]

  // Leads `ao` to the host of `mo`. Without a domain the table stays empty, as both names would be
  // empty texts.
  const OtherHosts: Record<string, string> = domain ? { [below('ao')]: below('mo') } : {}
  // Evens out blanks and capitals but keeps a port, so callers must pass the name alone:
  // `hk.example.com:5173` would match no site.
  const normalizeSiteHost = (hostname: string) => {
    const name = hostname.trim().toLowerCase()
    return OtherHosts[name] ?? name
  }
  const regionalSiteForHost = (hostname: string) => {
    const name = normalizeSiteHost(hostname)
    // Without a domain all regional hostnames are empty, and an empty name would otherwise match
    // the first of them, the US.
    return sites.find((site) => site.hostname !== '' && site.hostname === name) ?? null
  }
  const sitePolicyForHost = (hostname: string) => {
    const name = normalizeSiteHost(hostname)
    // The same guard as for regional sites: a policy without a host is never the answer to an
    // empty name.
    return SitePolicy.find(({ canonicalHost }) => canonicalHost !== '' && canonicalHost === name) ?? null
  }
  return { SiteHosts, RegionalSites, SitePolicy, OtherHosts, normalizeSiteHost, regionalSiteForHost, sitePolicyForHost }
}
