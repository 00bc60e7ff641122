/*
 * Lays out a site's features as a grid of cards that appear one after another. FeaturesSection
 * takes the titles from the page's locale and the cards from the content; FeatureCard draws one of
 * them. The staggerVariants on the grid and the fadeUpVariants on each card belong together.
 */
import { ToneBadge } from '#client/ui/badge.tsx'
import { cn } from '#client/ui/cn.ts'
import { PointerSpotlight } from '../motion/pointer-spotlight.tsx'
import { fadeUpVariants, Reveal, staggerVariants } from '../motion/reveal.tsx'
import { Point, SiteSection } from '../site-frame.tsx'
import { type FeatureEntry, type LandingContent, LandingSectionTitles } from './content.ts'

interface FeatureCardProps extends FeatureEntry {
  /**
   * Undefined is allowed outright because FeaturesSection passes the label on even when the
   * content has none; the default then applies.
   */
  highlightLabel?: string | undefined
}

/**
 * A highlighted card fills two of the three columns on large screens. Seven plain cards and one
 * highlighted make 7 + 2 = 9 cells, which is three full rows.
 */
export const FeatureCard = ({
  icon,
  title,
  desc,
  highlight = false,
  highlightLabel = '独家功能',
}: FeatureCardProps) => (
  <div className={cn(fadeUpVariants, highlight && 'lg:col-span-2')}>
    <PointerSpotlight className="h-full transition-transform duration-300 motion-safe:hover:-translate-y-1">
      <Point
        icon={icon}
        className={cn('relative h-full', highlight && 'border-primary')}
        title={
          <>
            {title}
            {highlight && <ToneBadge tone="primary">{highlightLabel}</ToneBadge>}
          </>
        }
      >
        {desc}
      </Point>
    </PointerSpotlight>
  </div>
)

/**
 * The features may be in another language than the titles, so lang is set on the grid alone.
 * Titles are the keys of the cards and must be unique.
 */
export function FeaturesSection({ content }: { content: LandingContent }) {
  const { siteKey, locale, features, featuresLocale, highlightLabel } = content
  const { featuresTitle, featuresDescription } = LandingSectionTitles[locale]
  return (
    <SiteSection
      id="features"
      {...(siteKey !== 'main' && { 'data-testid': 'regional-feature-list' })}
      title={featuresTitle}
      note={featuresDescription}
    >
      <Reveal
        y={0}
        lang={featuresLocale}
        className={cn(staggerVariants, 'grid gap-x-8 gap-y-8 sm:grid-cols-2 lg:grid-cols-3')}
      >
        {features.map((feature) => (
          <FeatureCard key={feature.title} {...feature} highlightLabel={highlightLabel} />
        ))}
      </Reveal>
    </SiteSection>
  )
}
