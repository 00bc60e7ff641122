/*
 * Puts together the body of the main site's front page from fixed Chinese copy and what operators
 * have published. The published part arrives as a prop and may lack its trust bar, stats or
 * testimonials; the fixed copy stands in for the stats, while the other two are simply left out.
 * The parts are handed to LandingBody as ready elements in named slots.
 */
import type { LandingPageContent } from '#domain/admin/content/landing.ts'
import { DefaultLandingStats } from '#domain/site/front-page.ts'
import { ClosingCall } from '../landing/closing-call.tsx'
import type { LandingContent } from '../landing/content.ts'
import { LandingBody } from '../landing/landing-body.tsx'
import { Testimonials, TrustBar } from '../landing/operator-words.tsx'
import { RequestLink } from '../request-link.tsx'
import { ComparisonSection } from './comparison-section.tsx'
import { MainFaqCatalogue } from './faqs.ts'
import { MainFeatureCatalogue } from './features.ts'
import { ProblemsSection } from './problems-section.tsx'
import { StepsSection } from './steps-section.tsx'
import { DomainSwitchboard } from './switchboard.tsx'

/**
 * Published content doesn't replace these tags: of the constant copy, MainBody exchanges the stats
 * alone.
 */
const DefaultTrustTags = [
  'AI 记账',
  '发票识别',
  '银行对账',
  '财务报表',
  '税务日历',
  '申报表草稿',
  '薪酬个税',
  '费用报销',
  '合同审查',
  '催款函',
  '审计留痕',
  '数据导出',
]

/**
 * One object shared by every render, so it must not be changed in place; MainBody spreads it into
 * a copy when it needs other stats.
 */
const content: LandingContent = {
  siteKey: 'main',
  locale: 'zh-CN',
  trustTags: DefaultTrustTags,
  features: MainFeatureCatalogue,
  stats: DefaultLandingStats,
  faqTitle: '常见问题',
  faqs: MainFaqCatalogue,
}

interface MainBodyProps {
  /** What operators have written for the page. */
  published: LandingPageContent
  /**
   * Changes only the visible label of the app's entrance in the switchboard.
   */
  isSignedIn: boolean
  /**
   * Used by the closing call alone; the switchboard builds its own addresses.
   */
  entryHref: string
}

/**
 * An empty list of published stats counts as none, since a length of 0 is falsy, and the defaults
 * stay. A list with even one item replaces the defaults whole: one published figure gives one
 * figure, not one beside the default ones.
 */
export const MainBody = ({ published, isSignedIn, entryHref }: MainBodyProps) => (
  <LandingBody
    content={published.stats?.items.length ? { ...content, stats: published.stats.items } : content}
    beginning={
      <>
        {published.trustBar && <TrustBar {...published.trustBar} />}
        <DomainSwitchboard isSignedIn={isSignedIn} />
      </>
    }
    story={
      <>
        <ProblemsSection />
        <StepsSection />
        <ComparisonSection />
      </>
    }
    testimonials={published.testimonials && <Testimonials {...published.testimonials} />}
    ending={
      <ClosingCall title="今天就记下第一张凭证" action="立即开始" entryHref={entryHref} note="5 分钟上手">
        记账、税务、合同和审计，注册后就能使用。SAP OData 主数据、开放 API、MCP 和内部系统的连接在交付项目中完成，请
        <RequestLink className="text-foreground">提交合作需求</RequestLink>。
      </ClosingCall>
    }
  />
)
