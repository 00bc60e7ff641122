import { docsPageUrl, siteOrigin } from '#client/shell/site-links.ts'
import type { NavGroup, NavItem } from '#domain/navigation.ts'
import type { PageIcon } from '#domain/page-rows.ts'

const item = (id: string, title: string, icon: PageIcon, url: string): NavItem => ({
  id: `us-tax-${id}`,
  title,
  url,
  icon,
})

export const UsTaxNavCatalogue: readonly NavGroup[] = [
  {
    label: 'Overview',
    items: [
      item('home', 'Company overview', 'chart-line-up', '/landing'),
      item('ai', 'AI assistant', 'sparkle', '/us-tax/intake#ai'),
    ],
  },
  { label: 'Filing preparation', items: [item('intake', 'Document intake', 'note-pencil', '/us-tax/intake')] },
  { label: 'Workpapers', items: [item('workpapers', 'Filing workpapers', 'file-text', '/us-tax/intake#workpapers')] },
  {
    label: 'Submission',
    items: [item('submissions', 'Submission evidence', 'folder-open', '/us-tax/intake#submissions')],
  },
]

export const UsTaxFooterLinks: readonly NavItem[] = [
  item('help', 'Help center', 'question', docsPageUrl('faq')),
  item('main-product', 'Main product (in Chinese)', 'arrows-left-right', siteOrigin('app')),
]

/** This site has no user menu: companies are changed, and sessions ended, where companies are chosen. */
export const companiesItem = item('companies', 'Switch company or sign out', 'users-three', '/workspace/select')
