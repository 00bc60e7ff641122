import { CheckIcon } from '@phosphor-icons/react/Check'
import { cn } from '#client/ui/cn.ts'
import { Reveal } from '../motion/reveal.tsx'
import { Point, SiteSection } from '../site-frame.tsx'

interface Category {
  title: string
  features: readonly string[]
  /** What sets the product apart; of the others, only these features do. */
  isOurs?: boolean
}

const ours = ['AI 税务建议']

const columns: readonly (readonly Category[])[] = [
  [
    {
      title: '基础财务',
      features: ['AI 智能记账', '凭证管理', '发票台账', '银行对账', '账簿查询', '财务报表'],
    },
    {
      title: '税务管理',
      features: ['增值税计算', '企业所得税计算', '申报表草稿', '税务日历', '申报提醒', 'AI 税务建议'],
    },
  ],
  [
    { title: '人力薪酬', features: ['员工档案', '工资核算', '个税预扣', '费用报销'] },
    {
      title: '法律合规（核心差异化）',
      features: ['合同台账', 'AI 合同审查', '合同生成', '催款函', '劳动合同', '合规问答'],
      isOurs: true,
    },
    { title: '其他', features: ['手机客户端', '数据导出', '审计留痕'] },
  ],
]

const CategoryRows = ({ title, features, isOurs = false }: Category) => (
  <tbody>
    <tr>
      <th scope="colgroup" colSpan={2} className="h-10 pt-2.5 text-left font-semibold">
        {title}
      </th>
    </tr>
    {features.map((name, place) => {
      const standsOut = isOurs || ours.includes(name)
      return (
        <tr key={name} className={cn('h-8 border-b', standsOut ? 'bg-primary/5' : place % 2 === 1 && 'bg-muted/50')}>
          <td className="pl-2">
            {standsOut && (
              <span aria-hidden className="mr-2 inline-block size-1.5 rounded-full bg-primary align-middle" />
            )}
            {name}
          </td>
          <td>
            <CheckIcon role="img" aria-label="有" weight="bold" className="mx-auto size-icon text-success" />
          </td>
        </tr>
      )
    })}
  </tbody>
)

/** Only what the product itself can do: of others nothing is claimed that nobody has looked into. */
export const ComparisonSection = () => (
  <SiteSection
    id="comparison"
    isWide
    eyebrow="竞品对比"
    title="为什么选择Zelmora？"
    note="传统财务软件只管记账，Zelmora 把税务和法律风险也一起管起来。"
  >
    <Reveal className="grid grid-cols-1 items-start gap-x-14 gap-y-8 lg:grid-cols-2">
      {columns.map((categories) => (
        <table key={categories[0]?.title} className="w-full text-sm">
          <thead>
            <tr className="h-9 border-foreground/80 border-b text-muted-foreground text-xs">
              <th scope="col" className="text-left font-normal">
                功能
              </th>
              <th scope="col" className="w-24 font-semibold text-primary text-sm">
                Zelmora
              </th>
            </tr>
          </thead>
          {categories.map((category) => (
            <CategoryRows key={category.title} {...category} />
          ))}
        </table>
      ))}
      <Point title="法律+财务一体化">
        同时管理合同，防范劳动纠纷和合同漏洞带来的法律风险，这是传统记账软件所缺少的。
      </Point>
      <Point title="AI Native 设计">从底层为 AI 设计：自然语言记账、税务优化建议、合同风险识别。</Point>
    </Reveal>
  </SiteSection>
)
