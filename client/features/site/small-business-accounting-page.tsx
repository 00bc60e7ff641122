/*
 * Presents the accounting product to small businesses on one long public page. Its texts lie in
 * arrays at the top, and the components below turn them into feature cards, numbered steps, a
 * checklist and questions. Everything is static, without state or requests. Pages of this client
 * are reached through SiteLink, while registration and the guides are plain links built from other
 * sites' addresses.
 */
import type { Icon } from '@phosphor-icons/react'
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { CheckIcon } from '@phosphor-icons/react/Check'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import type { ReactNode } from 'react'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { siteOrigin, siteUrl } from '#client/shell/site-links.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { seoPresets, useSEO } from './seo.ts'
import { ClosingWords, Point, ProductPicture, SiteSection, siteWidth } from './site-frame.tsx'
import { SiteLink } from './site-link.tsx'

/**
 * What one FeatureCard shows; the page spreads the whole object into the card, so a field added
 * here arrives there as a prop.
 */
interface Feature {
  /**
   * The component itself and not a rendered element, so that the card can set its size and colour.
   */
  icon: Icon
  title: string
  text: string
  /**
   * Passed to ProductPicture as the picture's name; the card gives every one the same size, 548 by
   * 280.
   */
  picture: string
  /**
   * Describes what the picture shows, for readers who can't see it; the title and text beside it
   * don't repeat that.
   */
  alt: string
}

/**
 * Shown in this order, two to a row from the md width up, so four entries fill two rows. The title
 * is the React key and must be unique.
 */
const features: readonly Feature[] = [
  {
    icon: ReceiptIcon,
    title: '票据与凭证集中管理',
    text: '票据、凭证和账簿都在一个工作区里，不用再翻表格和群聊。',
    picture: 'vouchers',
    alt: '凭证列表：摘要、分录、金额和状态',
  },
  {
    icon: CalendarCheckIcon,
    title: '税务与合规提醒',
    text: '围绕申报、到期日和内部待办形成提醒节奏，关键日期有人看、有人跟。',
    picture: 'tax-calendar',
    alt: '待办列表：每项申报的截止日期和剩余天数',
  },
  {
    icon: ChartBarIcon,
    title: '财务报表与经营查看',
    text: '从日常记账直接到报表，收入、成本、资金和未结事项更早看得见。',
    picture: 'income-statement',
    alt: '利润表：营业收入、营业成本和税金',
  },
  {
    icon: FileTextIcon,
    title: '合同与财务协同',
    text: '合同台账、审查提示和财务资料放在一个流程里，业务信息不断档。',
    picture: 'contracts',
    alt: '合同台账：合同标题、类型、对方名称和金额',
  },
]

/**
 * The numbers aren't stored here: the page counts from the position, so the entry at index 0 is
 * shown as step 1 and moving an entry renumbers the rest.
 */
const steps = [
  { title: '建立企业和账簿', text: '确认会计期间和基本科目。' },
  { title: '录入或整理日常业务', text: '每天积累凭证和账簿数据。' },
  { title: '按期查看和复核', text: '看报表、待办和税务提醒，完成复核并归档。' },
]

/**
 * Each sentence is its own React key, so no two may be the same.
 */
const checks = [
  '是否支持企业真正采用的会计制度和记账习惯？',
  '票据、凭证、账簿、报表和到期提醒，能不能连成一条清楚的流程？',
  '老板、财务和管理人员能否按权限协作，并且留下痕迹？',
  '重要的税务、会计和法律判断，有没有清楚的专业复核？',
]

/**
 * These are the questions readers see. The structured data for search engines comes from the
 * preset given to useSEO and not from this list, so a change here doesn't reach it; edit both to
 * keep them in step.
 */
const questions = [
  {
    question: '小微企业为什么需要专门的记账软件？',
    answer:
      '业务、票据、凭证、合同和申报日期分散在许多工具里，复核和协作的成本就会上升。专门的软件把日常财务流程收到一处，痕迹更连贯，节奏也更稳定。',
  },
  {
    question: 'Zelmora 适合哪些企业使用？',
    answer:
      '适合希望把记账、票据、报表、税务提醒和合同资料放在一处的中国中小企业团队。是否合适，还要看企业的会计制度、业务复杂程度和内部审批要求。',
  },
  {
    question: '智能能力能替代会计或法律专业判断吗？',
    answer:
      '不能。智能功能帮助整理信息、发现待办、提示常见风险；重大的会计处理、税务申报和法律事项，仍需专业人士复核。',
  },
]

/**
 * Worked out once when the module loads and shared by the buttons in the header, the hero and the
 * closing band, so all three lead to the same place.
 */
const register = siteUrl('app', '/register')
/** The same for readers of every site. */
const guide = (path: string) => siteOrigin('docs') + path

/**
 * Stays at the top while the page scrolls, with z-40 to lie over the content. Below the md width
 * the navigation is hidden, which leaves the brand link and the register button.
 */
const Header = () => (
  <header className="sticky top-0 z-40 border-b bg-background/95 backdrop-blur-sm">
    <div className={cn(siteWidth, 'flex h-14 items-center gap-6')}>
      <SiteLink href="/landing" aria-label="返回Zelmora首页" className="focus-ring rounded-skeleton">
        <BrandMark variant="compact" showName nameClassName="text-base" />
      </SiteLink>
      <nav
        aria-label="营销站导航"
        className="hidden gap-5 text-muted-foreground text-sm md:flex [&_a:hover]:text-foreground [&_a]:focus-ring [&_a]:rounded-skeleton"
      >
        <SiteLink href="/landing">产品首页</SiteLink>
        <a href={guide('/features/ai-bookkeeping.html')}>智能记账指南</a>
        <SiteLink href="/download">下载应用</SiteLink>
      </nav>
      <Button asChild className="ml-auto">
        <a href={register}>
          免费开始
          <ArrowRightIcon aria-hidden />
        </a>
      </Button>
    </div>
  </header>
)

/**
 * The picture keeps its width of 58rem, which is 928 pixels at a root size of 16 and so equals its
 * width prop. The section's overflow-hidden cuts off what reaches past the window; without it the
 * page would scroll sideways. In the heading, break-keep stops lines from breaking between Chinese
 * characters, so the wbr marks a place where a break is welcome, and wrap-anywhere helps only when
 * a piece is still too long.
 */
const Hero = () => (
  <section className="overflow-hidden">
    <div
      className={cn(siteWidth, 'grid items-center gap-x-14 gap-y-8 py-12 md:py-16 lg:grid-cols-[27rem_minmax(0,1fr)]')}
    >
      <div className="grid gap-4">
        <p className="font-medium text-primary text-sm">小微企业财务管理</p>
        <h1 className="wrap-anywhere break-keep font-semibold text-3xl leading-snug tracking-tight md:text-[2.375rem] md:leading-[1.3]">
          小微企业智能记账软件：
          <span className="text-primary">
            让日常财务
            <wbr />
            流程更清晰
          </span>
        </h1>
        <p className="text-pretty text-base text-muted-foreground leading-relaxed">
          智能记账、票据与凭证、财务报表、税务提醒和合同资料，Zelmora
          都放在一个工作区里，帮助中小企业保持能够长期坚持的财务节奏。
        </p>
        <div className="flex flex-wrap gap-2">
          <Button asChild size="lg">
            <a href={register}>免费注册</a>
          </Button>
          <Button asChild size="lg" variant="outline">
            <a href={guide('/quickstart/first-bookkeeping.html')}>
              <BookOpenIcon aria-hidden />
              查看记账入门指南
            </a>
          </Button>
        </div>
        <p className="text-pretty text-muted-foreground text-sm">
          适合希望把财务资料、日常记账和经营待办一起管好的中小企业团队。
        </p>
      </div>
      {/* At its real size; what doesn't fit runs out of the window. */}
      <ProductPicture
        name="new-voucher"
        alt="录入凭证：两行分录，借贷相等"
        width={928}
        height={314}
        className="w-[58rem] max-w-none"
        caption="实际界面：录入凭证，借贷合计随时可见。"
      />
    </div>
  </section>
)

/**
 * The icon prop is renamed to Drawing because JSX takes a lower-case tag for an HTML element. It
 * is hidden from screen readers, as the title next to it says enough.
 */
const FeatureCard = ({ icon: Drawing, title, text, picture, alt }: Feature) => (
  <article className="grid content-start gap-4">
    <div className="grid gap-1">
      <h3 className="flex items-center gap-2 font-semibold text-lg">
        <Drawing aria-hidden className="size-5 shrink-0 text-primary" />
        {title}
      </h3>
      <p className="text-pretty text-muted-foreground text-sm leading-relaxed">{text}</p>
    </div>
    <ProductPicture name={picture} alt={alt} width={548} height={280} />
  </article>
)

/**
 * From the lg width up the list and the note stand side by side at three to two; below that the
 * note follows the list. The note uses self-start to keep its own height instead of stretching to
 * the list's.
 */
const Checklist = () => (
  <div className="grid gap-x-14 gap-y-8 lg:grid-cols-[minmax(0,3fr)_minmax(0,2fr)]">
    <ul>
      {checks.map((check) => (
        <li key={check} className="flex gap-2.5 border-b py-3 text-sm first:pt-0">
          <CheckIcon aria-hidden className="mt-1 size-3.5 shrink-0 text-success" />
          {check}
        </li>
      ))}
    </ul>
    <aside className="grid content-start gap-1.5 self-start rounded-card border bg-sidebar p-5">
      <h3 className="font-semibold text-base">专业判断仍然重要</h3>
      <p className="text-pretty text-muted-foreground text-sm leading-relaxed">
        产品帮助整理财务信息、提醒待办、协调工作，不代替会计师、税务师、律师等专业人士的独立判断。重大交易、申报和争议，请及时请专业人士复核。
      </p>
    </aside>
  </div>
)

/**
 * The dark class sits on this section alone, so the dark variant applies to what is inside it
 * whatever theme the rest of the page has. The button swaps the foreground and background colours
 * to stand out from the band.
 */
const ClosingBand = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="dark bg-sidebar text-foreground">
    <div
      className={cn(siteWidth, 'grid items-center gap-x-14 gap-y-6 py-12 md:py-16 lg:grid-cols-[minmax(0,1fr)_auto]')}
    >
      <ClosingWords title={title}>{children}</ClosingWords>
      <Button asChild size="lg" className="h-12 justify-self-start bg-foreground px-6 text-background text-base">
        <a href={register}>
          免费开始
          <ArrowRightIcon aria-hidden />
        </a>
      </Button>
    </div>
  </section>
)

/**
 * Sets the order of the sections: hero, features, steps, checklist, questions and closing band.
 * The whole page is marked as Chinese, since its texts exist in that language alone.
 */
export default function SmallBusinessAccountingPage() {
  // The preset is a module constant, so the same object arrives on each render and the head is
  // written again only when the location changes.
  useSEO(seoPresets.smallBusinessAccounting)
  return (
    <div lang="zh-CN" className="min-h-dvh bg-background">
      <Header />
      <main>
        <Hero />
        <SiteSection
          isWide
          eyebrow="为什么从日常流程开始"
          title="记账不只是录入数据，更是把经营资料连接起来"
          note="小企业缺的往往不是一张报表，而是票据、业务说明、合同、凭证和到期日之间稳定的联系。先把每天都做的事放进一个系统，复核、交接和改进就容易了。"
        >
          <div className="grid gap-x-14 gap-y-10 md:grid-cols-2">
            {features.map((feature) => (
              <FeatureCard key={feature.title} {...feature} />
            ))}
          </div>
        </SiteSection>
        <SiteSection
          eyebrow="三步建立自己的流程"
          title="从“今天开始记”到“每月能复核”"
          note="不必一次重建整个财务流程：先把能重复、能追溯的日常动作做稳，再扩展到报表、合规和跨部门协作。"
        >
          <ol className="grid gap-x-8 gap-y-6 md:grid-cols-3">
            {steps.map(({ title, text }, index) => (
              <li key={title}>
                <Point step={`${index + 1}`} title={title}>
                  {text}
                </Point>
              </li>
            ))}
          </ol>
        </SiteSection>
        <SiteSection eyebrow="选择工具前可先确认" title="适合小微企业的财务系统，应当回答这些问题">
          <Checklist />
        </SiteSection>
        <SiteSection eyebrow="常见问题" title="关于小微企业智能记账">
          {questions.map(({ question, answer }) => (
            <article key={question} className="grid gap-1.5 border-b py-5 first:pt-0 last:border-b-0 last:pb-0">
              <h3 className="font-semibold text-base">{question}</h3>
              <p className="max-w-3xl text-pretty text-muted-foreground text-sm leading-relaxed">{answer}</p>
            </article>
          ))}
        </SiteSection>
        <ClosingBand title="从一套清晰的记账流程开始，逐步建立经营秩序。">
          先试用智能记账、财务协作和合规提醒，再按企业的实际流程慢慢调整。
        </ClosingBand>
      </main>
    </div>
  )
}
