import type { SitePolicy } from '#domain/sites.ts'
import { productDomain } from './settings.ts'

const isHostOf = (labels: string[], hostname: string): boolean =>
  productDomain !== '' && labels.some((label) => hostname === label + productDomain)

/** The bare product domain and its www form serve the marketing website, where nobody works. */
export const isMarketingHost = (hostname: string = location.hostname): boolean => isHostOf(['', 'www.'], hostname)

export const isMarketingLandingHost = (hostname: string): boolean =>
  isHostOf(['', 'www.', 'us.', 'hk.', 'mo.'], hostname)
export const sitePolicyForHost = (_h: string): SitePolicy | null => null
