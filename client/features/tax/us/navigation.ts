import { docsPageUrl, siteOrigin } from '#client/shell/site-links.ts'
import type { NavGroup, NavItem } from '#domain/navigation.ts'

const item = (id: string, title: string, url: string): NavItem => ({ id: `us-tax-${id}`, title, url })

export const UsTaxNavCatalogue: readonly NavGroup[] = [
  {
    label: 'Overview',
    items: [item('home', 'Company overview', '/landing'), item('ai', 'AI assistant', '/us-tax/intake#ai')],
  },
  { label: 'Filing preparation', items: [item('intake', 'Document intake', '/us-tax/intake')] },
  { label: 'Workpapers', items: [item('workpapers', 'Filing workpapers', '/us-tax/intake#workpapers')] },
  { label: 'Submission', items: [item('submissions', 'Submission evidence', '/us-tax/intake#submissions')] },
]

export const UsTaxFooterLinks: readonly NavItem[] = [
  item('help', 'Help center', docsPageUrl('faq')),
  item('main-product', 'Main product', siteOrigin('app')),
]

/** This site has no user menu: companies are changed, and sessions ended, where companies are chosen. */
export const companiesItem = item('companies', 'Switch company or sign out', '/workspace/select')
