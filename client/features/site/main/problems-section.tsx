/*
 * Names three troubles of connecting company systems, each with the product's answer to it as a
 * highlighted line. A constant table feeds a two-column grid, and the layout depends on an entry's
 * place in that table, not on its content.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import { FlowArrowIcon } from '@phosphor-icons/react/FlowArrow'
import { KeyIcon } from '@phosphor-icons/react/Key'
import { TreeStructureIcon } from '@phosphor-icons/react/TreeStructure'
import { cn } from '#client/ui/cn.ts'
import { Reveal } from '../motion/reveal.tsx'
import { Point, SiteSection } from '../site-frame.tsx'

/**
 * The order matters: the first entry gets the full width, and the other two share the row below.
 * Titles are the React keys, so no two may be alike.
 */
const problems = [
  {
    icon: TreeStructureIcon,
    title: '主数据分散，财法流程脱节',
    way: 'SAP OData 主数据同步',
    text: '客户、供应商和合作伙伴的资料散落在 SAP、ERP、表格和内部系统中，财务、税务、合同和审计没有一份共同可信的数据。',
  },
  {
    icon: KeyIcon,
    title: '接入权限难治理',
    way: 'API Key + OAuth 治理',
    text: '脚本、内部工具和 AI 助手各自保存凭据，没有权限范围、IP 白名单、有效期和频率限制，也留不下审计证据。',
  },
  {
    icon: FlowArrowIcon,
    title: '财法协同依赖人工流转',
    way: 'AI 财法工作流',
    text: 'ERP 数据到了以后，仍要靠人通知财务、税务、法务和审计；异常、合同审查和对账证据无法形成闭环。',
  },
]

/**
 * Place 0 spans both columns from the md width up, so places 1 and 2 stand side by side. Only
 * place 2 waits 0.1 before it is revealed, which lets the pair appear from left to right. A fourth
 * entry would start a third row, without a delay.
 */
export const ProblemsSection = () => (
  <SiteSection
    id="problems"
    title="企业接入的三大断点"
    note="ERP 主数据、接口权限和 AI 财法工作流，应当在同一个工作区里。"
  >
    <div className="grid gap-x-8 gap-y-8 md:grid-cols-2">
      {problems.map(({ icon, title, way, text }, place) => (
        <Reveal key={title} delay={place === 2 ? 0.1 : 0} className={cn(place === 0 && 'md:col-span-2')}>
          <Point
            icon={icon}
            title={title}
            className="transition-transform duration-300 motion-safe:hover:-translate-y-1"
            meta={
              <span className="inline-flex items-center gap-1.5 font-medium text-primary">
                {way}
                <ArrowRightIcon aria-hidden />
              </span>
            }
          >
            {text}
          </Point>
        </Reveal>
      ))}
    </div>
  </SiteSection>
)
