/*
 * Puts a regional page together from the shared landing body. It looks up the texts and features
 * for one site and locale, reshapes them into `LandingContent`, and hands the market story, the
 * comparison and the closing call over as ready elements. The same `entryHref` goes to the
 * comparison and to the closing call.
 */
import type { RegionalSiteKey, SiteLocale } from '#domain/sites.ts'
import { ClosingCall } from '../landing/closing-call.tsx'
import type { LandingContent } from '../landing/content.ts'
import { LandingBody } from '../landing/landing-body.tsx'
import { regionalLandingContent } from './content.ts'
import { regionalFeatures } from './features.ts'
import { RegionalMarketStory } from './market-story.tsx'
import { RegionalComparisonSection } from './regional-comparison.tsx'

interface RegionalBodyProps {
  siteKey: RegionalSiteKey
  locale: SiteLocale
  entryHref: string
}

export function RegionalBody({ siteKey, locale, entryHref }: RegionalBodyProps) {
  const regional = regionalLandingContent(siteKey, locale)
  const { trustTags, highlightLabel, stats, faqTitle, faqs, final } = regional
  // Spreading `false` adds nothing, so `featuresLocale` is present for just one pair: the US page
  // in `zh-TW`, whose features are marked as `zh-CN`.
  const content: LandingContent = {
    ...{ siteKey, locale, trustTags, highlightLabel, stats, faqTitle, faqs },
    features: regionalFeatures(siteKey, locale),
    ...(siteKey === 'us' && locale === 'zh-TW' && { featuresLocale: 'zh-CN' }),
  }
  return (
    <LandingBody
      content={content}
      story={
        <>
          <RegionalMarketStory siteKey={siteKey} content={regional} />
          <RegionalComparisonSection content={regional} entryHref={entryHref} />
        </>
      }
      ending={
        <ClosingCall title={final.title} action={final.action} entryHref={entryHref} note={final.note}>
          {final.description}
        </ClosingCall>
      }
    />
  )
}
