/*
 * Draws the first screen of a landing page: badge, headline, subheadline, three ways onward, the
 * trust line, the install command and a product preview below. All words come in through one texts
 * object, while siteKey chooses the preview and the attributes that mark the elements. One scroll
 * hook supplies the refs for the section, the words and the preview. Only the preview has an
 * entrance here; the words are visible from the start.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { HeroPreview } from '../demo-parts.tsx'
import { wantsLessMotion } from '../motion/follow-scroll.ts'
import { HeroBackdrop } from '../motion/hero-backdrop.tsx'
import { MagneticHover } from '../motion/magnetic-hover.tsx'
import { Reveal } from '../motion/reveal.tsx'
import type { LandingSiteKey } from '../regions/entry-links.ts'
import { siteWidth } from '../site-frame.tsx'
import { SiteLink } from '../site-link.tsx'
import { Headline, Lines } from './headline.tsx'
import { InstallCommand, type InstallLabels } from './install-command.tsx'
import { useHeroScroll } from './use-hero-scroll.ts'

/**
 * Takes in the install labels so that Hero can spread the whole object into InstallCommand.
 */
export interface HeroTexts extends InstallLabels {
  badge: string
  /** Without one the page writes its own. */
  headline?: string | undefined
  /**
   * Drawn by Lines, so the two characters `\n` in it start a new line from the md width up; on
   * narrower screens the text runs on.
   */
  subheadline: string
  primary: string
  primaryHref: string
  downloadLabel: string
  secondary: string
  docsHref: string
  /**
   * Claims are divided by ' · ' with its spaces: 'A · B · C' becomes three pieces with a dot after
   * the first two. Each claim is its own key, so none may appear twice.
   */
  trustLine: string
}

/** Each claim stays whole at the end of a line. */
const TrustLine = ({ text }: { text: string }) =>
  text.split(' · ').map((claim, place, { length }) => (
    <span key={claim} className="whitespace-nowrap">
      {claim}
      {place < length - 1 && <span className="px-2">·</span>}
    </span>
  ))

/** The words stand at once. Whoever has waited long for the page isn't kept waiting by the preview's entrance either. */
const isStandingStill = () => wantsLessMotion() || performance.now() > 1200

interface HeroProps {
  siteKey: LandingSiteKey
  texts: HeroTexts
}

/**
 * Below the lg width the trust line moves behind the install command, though it comes first in the
 * markup. The documentation button loads its address through location.assign, while the download
 * goes through SiteLink.
 */
export function Hero({ siteKey, texts }: HeroProps) {
  const scroll = useHeroScroll()
  // Asked once, on the first render, and kept. The clock of performance.now() starts with the page
  // load, so a hero first drawn at 800 ms plays the entrance and one drawn at 3000 ms doesn't.
  // Asked again on each render, the answer could change in the middle of the entrance. Coming here
  // from another page without a reload counts as late too.
  const [isStill] = useState(isStandingStill)
  // Only regional pages mark the main button.
  const mark = siteKey === 'main' ? {} : { 'data-landing-entry': 'hero', 'data-testid': 'regional-workspace-cta' }
  // These go on the preview's wrapper, and unlike the button it is marked on the main site too.
  const layer =
    siteKey === 'main'
      ? { 'data-testid': 'hero-banner-layer' }
      : { 'data-testid': 'regional-ai-intro', 'data-region-workflow': 'true' }
  return (
    <section ref={scroll.hero} data-testid="landing-hero" className="relative overflow-clip">
      <HeroBackdrop />
      <div
        ref={scroll.words}
        className={cn(
          siteWidth,
          'relative grid grid-cols-1 gap-x-14 gap-y-5 pt-9 md:pt-11 lg:grid-cols-[minmax(0,1fr)_24rem] xl:grid-cols-[minmax(0,1fr)_28rem]',
        )}
      >
        <div className="grid content-start gap-3">
          <p className="font-medium text-primary text-sm">{texts.badge}</p>
          <Headline text={texts.headline} />
        </div>
        <div className="grid content-end gap-4">
          <p className="text-balance break-keep wrap-anywhere text-base text-muted-foreground leading-relaxed">
            <Lines text={texts.subheadline} />
          </p>
          <div className="flex flex-wrap gap-2">
            <MagneticHover strength={0.2} className="max-md:w-full">
              <Button asChild size="lg" className="group px-4 max-md:w-full">
                <a href={texts.primaryHref} {...mark}>
                  {texts.primary}
                  <ArrowRightIcon
                    aria-hidden
                    className="transition-transform motion-safe:group-hover:translate-x-0.5"
                  />
                </a>
              </Button>
            </MagneticHover>
            <Button asChild size="lg" variant="outline" className="px-3.5 max-md:min-w-fit max-md:flex-1">
              <SiteLink href="/download">
                <DownloadSimpleIcon aria-hidden />
                {texts.downloadLabel}
              </SiteLink>
            </Button>
            <Button
              size="lg"
              variant="outline"
              className="px-3.5 max-md:min-w-fit max-md:flex-1"
              onClick={() => location.assign(texts.docsHref)}
            >
              {texts.secondary}
            </Button>
          </div>
        </div>
        <p className="flex flex-wrap self-center text-muted-foreground text-sm max-lg:order-1">
          <TrustLine text={texts.trustLine} />
        </p>
        <InstallCommand {...texts} />
      </div>
      <div ref={scroll.preview} {...layer} className={cn(siteWidth, 'mt-6 pb-12 md:pb-16')}>
        <Reveal isStill={isStill} y={48} delay={0.4} duration={0.8} className="motion-safe:not-data-shown:scale-96">
          <HeroPreview siteKey={siteKey} />
        </Reveal>
      </div>
    </section>
  )
}
