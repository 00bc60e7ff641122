/*
 * Shows the product's own abilities as a ticked list in titled groups, two columns wide on small
 * windows and up to five on large ones. The component takes no props and keeps no state: it maps a
 * constant table to markup, so a change of wording or order is made in the table alone.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { Reveal } from '../motion/reveal.tsx'
import { SiteSection } from '../site-frame.tsx'

/**
 * Shown in this order. The five groups fill one row of the five-column grid, and a sixth would
 * begin a second row. Titles serve as React keys and must differ from one another; a feature's
 * name must be unique only within its own group.
 */
const categories = [
  { title: '财务', features: ['AI 智能记账', '凭证管理', '发票台账', '银行对账', '账簿查询', '财务报表'] },
  { title: '税务', features: ['增值税计算', '企业所得税计算', '申报表草稿', '税务日历', '申报提醒', 'AI 税务建议'] },
  { title: '人力薪酬', features: ['员工档案', '工资核算', '个税预扣', '费用报销'] },
  { title: '法律合规', features: ['合同台账', 'AI 合同审查', '合同生成', '催款函', '劳动合同', '合规问答'] },
  { title: '其他', features: ['手机上使用', '数据导出', '审计留痕'] },
]

/** Only what the product itself can do: of others nothing is claimed that nobody has looked into. */
export const ComparisonSection = () => (
  <SiteSection
    id="comparison"
    isWide
    eyebrow="功能清单"
    title="为什么选择Zelmora？"
    note="记账、税务、薪酬和法律事务在同一个工作区，不必在几套软件之间来回。"
  >
    <Reveal className="grid grid-cols-2 gap-x-8 gap-y-8 md:grid-cols-3 lg:grid-cols-5">
      {categories.map(({ title, features }) => (
        <section key={title} className="border-foreground/80 border-t pt-3">
          <h3 className="pb-1.5 font-semibold text-base">{title}</h3>
          <ul className="text-sm">
            {features.map((name) => (
              <li key={name} className="flex min-h-8 items-center gap-2 border-b">
                <CheckIcon aria-hidden weight="bold" className="size-3.5 shrink-0 text-success" />
                {name}
              </li>
            ))}
          </ul>
        </section>
      ))}
    </Reveal>
  </SiteSection>
)
