/*
 * Fills the shared site footer for a regional page: it takes the translated labels from the
 * regional content, pairs them with their targets in three columns, and passes the region's line
 * as the footer's child.
 */
import { operator } from '#client/core/settings.ts'
import { docsUrl } from '#client/shell/site-links.ts'
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'
import { mailTo, SiteFooter } from '../site-footer.tsx'
import { regionalLandingContent } from './content.ts'

interface RegionalFooterProps {
  siteKey: RegionalSiteKey
  locale: SiteLocale
  docsHref: string
}

export function RegionalFooter({ siteKey, locale, docsHref }: RegionalFooterProps) {
  const { brandName, footer } = regionalLandingContent(siteKey, locale)
  // Targets come from three sources: the operator's settings for mail, `docsUrl` for legal pages,
  // and the caller for the documentation. `#features` is a bare fragment, so it needs an element
  // with that id on the same page.
  const columns = [
    {
      title: footer.product,
      links: [
        { label: footer.features, href: '#features' },
        { label: footer.docs, href: docsHref },
      ],
    },
    {
      title: footer.company,
      links: [
        { label: footer.contact, href: mailTo(operator.contactMail) },
        { label: footer.sales, href: mailTo(operator.salesMail) },
      ],
    },
    {
      title: footer.legal,
      links: [
        { label: footer.terms, href: docsUrl('/legal/terms.html') },
        { label: footer.privacy, href: docsUrl('/legal/privacy.html') },
        { label: footer.privacyControls, href: docsUrl('/legal/privacy-controls.html') },
        { label: footer.security, href: docsUrl('/legal/data-security.html') },
      ],
    },
  ]
  return (
    <SiteFooter
      brandName={brandName}
      description={footer.description}
      columns={columns}
      rights={`© 2026 ${brandName} ${footer.rights}`}
    >
      {footer.region}
    </SiteFooter>
  )
}
