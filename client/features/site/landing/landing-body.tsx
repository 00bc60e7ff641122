/*
 * Lines up the sections between hero and footer for the main and regional sites. The shared
 * sections draw on one LandingContent and its locale, and the caller fills the slots for what
 * differs: beginning, story, testimonials and ending. Once the sections are mounted, an effect
 * moves the page to where the visitor should start. Nothing here fetches or keeps data.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { type ReactNode, useEffect } from 'react'
import { EnterpriseIntegrationSection } from '../demo/sections/enterprise-integration-section.tsx'
import { ProductEntryPointsSection } from '../demo/sections/product-entry-points-section.tsx'
import { ProductDemo } from '../demo-parts.tsx'
import { AnimatedCounter } from '../motion/animated-counter.tsx'
import { Marquee } from '../motion/marquee.tsx'
import { rememberedPlace } from '../scroll-places.ts'
import { SiteSection } from '../site-frame.tsx'
import { type LandingContent, LandingSectionTitles } from './content.ts'
import { DataPrivacySection } from './data-privacy-section.tsx'
import { FaqItem } from './faq-item.tsx'
import { FeaturesSection } from './features-section.tsx'

/** Only now is there what a link to a section leads to, or where somebody who comes back had left off. */
function useBeginning() {
  // Runs once after mounting. A remembered place wins over the hash, and 0 counts as one, hence
  // the check against undefined. Otherwise '#faq' becomes 'faq' and leads to the section with that
  // id; an id that isn't on the page leaves the scroll position alone.
  useEffect(() => {
    const place = rememberedPlace()
    if (place !== undefined) scrollTo(0, place)
    else if (location.hash) document.getElementById(location.hash.slice(1))?.scrollIntoView()
  }, [])
}

/**
 * The mask fades the band out at its right edge, and only the first letter of each tag is
 * capitalised by style, so the texts themselves can stay in lower case.
 */
const TrustTags = ({ tags }: { tags: readonly string[] }) => (
  <div className="border-t py-3.5 text-muted-foreground text-sm mask-r-from-90%">
    <Marquee speed={40}>
      {tags.map((tag) => (
        <span key={tag} className="flex items-center gap-1.5 whitespace-nowrap">
          <CheckIcon aria-hidden className="size-3.5 text-success" />
          <span className="first-letter:uppercase">{tag}</span>
        </span>
      ))}
    </Marquee>
  </div>
)

/**
 * In the markup the label precedes its value, as a description list wants it; order-1 puts it
 * below the number on screen. Value and label together make the key, so two figures may share a
 * value but not both.
 */
const StatsBand = ({ title, stats }: { title: string; stats: LandingContent['stats'] }) => (
  <SiteSection title={title} className="bg-sidebar md:py-12">
    <dl className="grid grid-cols-2 gap-6 md:grid-cols-4">
      {stats.map(({ value, label }) => (
        <div key={value + label} className="grid content-start">
          <dt className="order-1 text-muted-foreground text-sm">{label}</dt>
          <dd className="font-semibold text-3xl tracking-tight">
            <AnimatedCounter target={value} />
          </dd>
        </div>
      ))}
    </dl>
  </SiteSection>
)

/** In two columns, each read from top to bottom. */
function Questions({ faqs }: Pick<LandingContent, 'faqs'>) {
  // Rounded up so that the left column gets the odd one: seven questions split into four and
  // three. With a single question the right column stays empty.
  const half = Math.ceil(faqs.length / 2)
  return (
    <div className="grid gap-x-8 md:grid-cols-2">
      {[faqs.slice(0, half), faqs.slice(half)].map((column) => (
        <div key={column[0]?.q}>
          {column.map((one) => (
            <FaqItem key={one.q} {...one} />
          ))}
        </div>
      ))}
    </div>
  )
}

interface LandingBodyProps {
  content: LandingContent
  /** Right under the hero. */
  beginning?: ReactNode
  /** What the site tells of its market. */
  story: ReactNode
  /**
   * When left out, the questions follow the figures directly.
   */
  testimonials?: ReactNode
  /** The last call. */
  ending: ReactNode
}

/** All between the hero and the footer, in the order that every site shares. */
export function LandingBody({ content, beginning, story, testimonials, ending }: LandingBodyProps) {
  // Has to be called in the component that draws the sections, since effects run after its output
  // is in the document and the hash can find its target.
  useBeginning()
  const { siteKey, locale, trustTags, stats, faqTitle, faqs } = content
  const titles = LandingSectionTitles[locale]
  return (
    <>
      {beginning}
      <TrustTags tags={trustTags} />
      <DataPrivacySection locale={locale} />
      <SiteSection id="demo" isWide title={titles.demoTitle} note={titles.demoDescription}>
        <ProductDemo siteKey={siteKey} />
      </SiteSection>
      <ProductEntryPointsSection locale={locale} />
      <EnterpriseIntegrationSection locale={locale} />
      {story}
      <FeaturesSection content={content} />
      <StatsBand title={titles.statsTitle} stats={stats} />
      {testimonials}
      <SiteSection id="faq" title={faqTitle}>
        <Questions faqs={faqs} />
      </SiteSection>
      {ending}
    </>
  )
}
