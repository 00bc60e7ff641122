/*
 * Chooses the name, tagline and feature lines that the sign-in page and the sidebar show for a
 * site. Both lookups pass through brandedSite, so an unknown, null or missing site ends at the
 * main texts.
 */
import { RegionalSites } from '#client/core/sites.ts'
import { siteOrigin } from './site-links.ts'

export const SiteBranding = {
  main: {
    name: 'Zelmora',
    tagline: '智能财务管理系统',
    features: ['AI 智能识别票据，自动记账', '一键生成财务报表', '多工作区，安全多租户'],
  },
  hk: {
    name: RegionalSites.hk.productLabel,
    tagline: '香港公司財務與利得稅工作區',
    features: ['AI 助手串聯香港帳務與稅務資料', 'HKD 帳簿與利得稅工作底稿', '工作區權限與審計證據'],
  },
  mo: {
    name: RegionalSites.mo.productLabel,
    tagline: '澳門公司財務與所得補充稅工作區',
    features: ['AI 助手串聯澳門帳務與稅務資料', 'MOP 帳簿與所得補充稅工作底稿', '工作區權限與審計證據'],
  },
} as const

const brandedSite = (site: string | null | undefined) => (site === 'hk' || site === 'mo' ? site : 'main')

const siteOfFirstPage: Readonly<Record<string, string>> = {
  '/hk-profits-tax-workpapers': 'hk',
  '/mo-complementary-tax-workpapers': 'mo',
}

/** The sign-in page wears the colours of the site that it leads back to. */
export function authBrandingFor(target: string) {
  try {
    // A bare path parses only because of the base. An explicit source wins over the path:
    // "/hk-profits-tax-workpapers" alone gives hk, with "?source=mo" it gives mo. What still fails
    // to parse throws and takes the main branding.
    const { searchParams, pathname } = new URL(target, siteOrigin('app'))
    return SiteBranding[brandedSite(searchParams.get('source') ?? siteOfFirstPage[pathname])]
  } catch {
    return SiteBranding.main
  }
}

const sidebarTaglines = { main: '智能财务管理', hk: '香港公司財務與利得稅', mo: '澳門公司財務與所得補充稅' }

export function sidebarBrandFor(site: string | null | undefined) {
  const branded = brandedSite(site)
  return { name: SiteBranding[branded].name, tagline: sidebarTaglines[branded] }
}
