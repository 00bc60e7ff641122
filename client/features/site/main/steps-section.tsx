/*
 * Shows the three steps of connecting a company's systems, with a line between their numbers that
 * grows as the reader scrolls. The scroll position becomes a progress from 0 to 1, a spring
 * smooths it, and the result is written straight to the line's style, so scrolling causes no
 * render of the component.
 */
import { useEffect, useRef } from 'react'
import { cn } from '#client/ui/cn.ts'
import { followScroll, wantsLessMotion } from '../motion/follow-scroll.ts'
import { fadeUpVariants, Reveal, staggerVariants } from '../motion/reveal.tsx'
import { spring } from '../motion/spring.ts'
import { RequestLink } from '../request-link.tsx'
import { SiteSection } from '../site-frame.tsx'

/**
 * Three entries, to match the three columns and the length of the connecting line. The step's
 * number is both the badge's text and the React key.
 */
const steps = [
  {
    step: '01',
    title: '配置 SAP / ERP 连接',
    text: '在交付项目中，通过 HTTPS 和 OAuth 客户端凭据接通 SAP OData，并按场景对应字段。',
  },
  {
    step: '02',
    title: '同步业务伙伴主数据',
    text: '异步任务读取客户、供应商和业务伙伴，再按增量链接或时间水位继续同步，同样在项目中配置。',
  },
  {
    step: '03',
    title: '接入 AI 财法工作流',
    text: '记账、税务、合同和审计在工作区权限之内使用这些数据；API、MCP 和本机命令行工具按需开通。',
  },
]

/** From the steps' first sight near the window's lower edge until they stand in its middle. */
function progressOf(block: HTMLElement): number {
  const { top, height } = block.getBoundingClientRect()
  // In a window 1000 high with a block 200 high, start is 850 and end is 350: a top of 850 gives
  // 0, 600 gives 0.5 and 350 gives 1. At the end the block's lower edge stands at 550. A taller
  // block takes a longer scroll, as the distance is 0.3 of the window plus its height.
  const [start, end] = [0.85 * innerHeight, 0.55 * innerHeight - height]
  return Math.min(Math.max((start - top) / (start - end), 0), 1)
}

/**
 * The caller must attach both refs, or the effect ends without doing anything.
 */
function useConnector() {
  const block = useRef<HTMLDivElement>(null)
  const line = useRef<HTMLSpanElement>(null)
  useEffect(() => {
    // Here steps is the block's element and hides the module's list of the same name.
    const [steps, drawn] = [block.current, line.current]
    // With less motion wanted, no scale is ever set, so the line stays visible at its full length.
    if (!steps || !drawn || wantsLessMotion()) return
    const draw = (progress: number) => {
      // Only the width is scaled; the origin-left class on the line keeps its left end in place.
      drawn.style.scale = `${progress} 1`
    }
    // Empties the line at once, so that it isn't seen whole before the spring gives its first
    // value.
    draw(0)
    // What followScroll returns becomes the effect's cleanup, so it has to reach React.
    return followScroll(spring(draw, { stiffness: 120, damping: 30, restDelta: 0.001 }), () => progressOf(steps))
  }, [])
  return { block, line }
}

/**
 * The line runs between the centres of the first and last badge: these are 2.5rem wide, hence the
 * offsets of 1.25rem at the top and left. On the right, a block 60rem wide gives 17.5rem, and the
 * last centre lies about 17.4rem from that edge. Other gaps, badge sizes or column counts need a
 * new formula. The line is hidden below md, where the steps stack.
 */
export function StepsSection() {
  const { block, line } = useConnector()
  return (
    <SiteSection
      id="how-it-works"
      title="三步接入，进入可审计工作流"
      note={
        <>
          从 SAP 主数据到 API 和 MCP，本机工具与 AI 助手都在权限边界之内协作。企业系统的连接在交付项目中完成，请
          <RequestLink>提交合作需求</RequestLink>。
        </>
      }
    >
      <div ref={block} className="relative">
        <span
          ref={line}
          aria-hidden
          className="absolute top-5 right-[calc(100%/3-2.5rem)] left-5 h-px origin-left bg-primary/50 max-md:hidden"
        />
        <Reveal y={0} className={cn(staggerVariants, 'relative grid gap-x-8 gap-y-8 md:grid-cols-3')}>
          {steps.map(({ step, title, text }) => (
            <article key={step} className={cn(fadeUpVariants, 'grid content-start gap-2')}>
              <span className="mb-1 grid size-10 place-items-center rounded-full bg-primary font-semibold text-primary-foreground text-sm tabular-nums transition-transform motion-safe:hover:scale-110">
                {step}
              </span>
              <h3 className="font-semibold text-base">{title}</h3>
              <p className="text-pretty text-muted-foreground text-sm leading-relaxed">{text}</p>
            </article>
          ))}
        </Reveal>
      </div>
    </SiteSection>
  )
}
