/*
 * Draws two sections of a regional page from its landing content: the pillars of the market's
 * story under `problems`, and the numbered steps of the workflow under `how-it-works`. It holds no
 * state and picks no texts itself; the site key only marks the first section for tests.
 */
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import type { RegionalSiteKey } from '#domain/sites.ts'
import { Point, SiteSection } from '../site-frame.tsx'
import type { RegionalLandingContent } from './content.ts'

/**
 * Matched to the pillars by place, so their order counts: the first pillar gets the buildings. A
 * fourth pillar would find no icon here.
 */
const icons = [BuildingsIcon, BookOpenIcon, SparkleIcon]

/** Quoted as they stand, also on pages in other characters. */
const quotedLanguage = (title: string) => (title.includes('页面') ? 'zh-CN' : undefined)

interface RegionalMarketStoryProps {
  siteKey: RegionalSiteKey
  content: RegionalLandingContent
}

/**
 * Pillar titles and step labels serve as React keys, so each must be unique within its own list.
 */
export const RegionalMarketStory = ({ siteKey, content: { story, workflow } }: RegionalMarketStoryProps) => (
  <>
    <SiteSection
      id="problems"
      data-testid={`regional-market-story-${siteKey}`}
      eyebrow={story.eyebrow}
      title={story.title}
      note={story.description}
    >
      <div className="grid gap-x-8 gap-y-6 md:grid-cols-3">
        {story.pillars.map(({ title, description, meta }, place) => (
          <Point
            key={title}
            icon={icons[place]}
            title={
              <span lang={quotedLanguage(title)} className="first-letter:uppercase">
                {title}
              </span>
            }
            meta={<span className="font-mono uppercase">{meta}</span>}
          >
            {description}
          </Point>
        ))}
      </div>
    </SiteSection>
    <SiteSection id="how-it-works" title={workflow.title} note={workflow.description}>
      <div className="grid gap-x-8 gap-y-6 md:grid-cols-3">
        {workflow.steps.map(({ step, title, description }) => (
          <Point key={step} step={step} title={title}>
            {description}
          </Point>
        ))}
      </div>
    </SiteSection>
  </>
)
