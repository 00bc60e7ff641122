/*
 * Renders a static help page for administrators in three sections: guides to the AI tasks, the
 * steps for a failover chain, and the preset admin roles. The content lives in module constants,
 * which the page component maps through small presentational components. It takes no props and
 * reads neither state nor server data, so a text changed here changes what is read and not how
 * tasks, chains or permissions behave.
 */
import type { Icon } from '@phosphor-icons/react'
import { BookOpenTextIcon } from '@phosphor-icons/react/BookOpenText'
import { GraphIcon } from '@phosphor-icons/react/Graph'
import { ScanIcon } from '@phosphor-icons/react/Scan'
import { StackIcon } from '@phosphor-icons/react/Stack'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import type { ReactNode } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardContent, CardTitle } from '#client/ui/card.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'

/**
 * `icon` holds a component rather than an element, so that the card can set its size and colour.
 * `more` is a ready node, since one guide adds a temperature and two add a warning; the card puts
 * it last without knowing which. A guide without it, like the fallback one, ends at its models.
 */
interface TaskGuide {
  title: string
  badge: string
  icon: Icon
  purpose: string
  models: string
  more?: ReactNode
}

/**
 * The icon is hidden from assistive technology because the text beside it carries the whole
 * message. `shrink-0` keeps it at full size when a long text wraps in the flex row.
 */
const Warning = ({ children }: { children: ReactNode }) => (
  <p className="flex items-start gap-1.5 text-warning">
    <WarningIcon aria-hidden className="mt-0.5 size-icon shrink-0" />
    {children}
  </p>
)

/**
 * The label has to bring its own colon, since nothing is put between it and the children.
 */
const Labelled = ({ label, children }: { label: string; children: ReactNode }) => (
  <p>
    <span className="font-medium">{label}</span>
    {children}
  </p>
)

/**
 * Titles serve as React keys, so no two guides may share one. The order here is the order on the
 * page, read row by row once the grid has two columns.
 */
const AiTaskGuides: readonly TaskGuide[] = [
  {
    title: '智能记账',
    badge: '高频',
    icon: BookOpenTextIcon,
    purpose: '读取用户上传的票据与发票，并起草记账分录。',
    models: 'DeepSeek-V4-Flash-0731（统一默认对话模型）',
    more: <Labelled label="温度：">0.1–0.3（降低随机性，确保数字准确）</Labelled>,
  },
  {
    title: '向量嵌入',
    badge: '后台',
    icon: GraphIcon,
    purpose: '把文档转换为向量以供检索，让记账 AI 更准确；在后台运行，用户不会察觉。',
    models: 'bge-m3（中文最优，ZuZezu 支持）',
    more: <Warning>切换模型需重新向量化所有历史数据</Warning>,
  },
  {
    title: 'OCR 识别',
    badge: '图片',
    icon: ScanIcon,
    purpose: '从发票和票据图片中读取金额、日期、商户等字段，供记账 AI 使用。',
    models: 'GLM-4.6V（多模态）、qwen-vl-max',
    more: <Warning>必须选择支持图片输入的多模态模型</Warning>,
  },
  {
    title: '通用兜底配置（全部任务）',
    badge: '兜底',
    icon: StackIcon,
    purpose: '没有单独配置的任务类型会自动使用它，应始终保持启用。',
    models: 'DeepSeek-V4-Flash-0731',
  },
]

/**
 * These codes are printed as text and grant nothing, so a change to the roles themselves has to be
 * repeated here. Names key the role boxes and codes key the chips within a box, so both must stay
 * unique there.
 */
const PresetAdminRoles = [
  {
    name: '超级管理员',
    text: '拥有全部权限，不受角色体系限制；is_super_admin 为 true 的账号自动拥有。',
    codes: ['*'],
  },
  { name: '运营管理员', text: '负责日常运营：查看租户、用户与公告。', codes: ['tenants:read', 'users:read'] },
  { name: '客服支持', text: '只读的客服角色：解答用户问题，不能修改数据。', codes: ['tenants:read', 'users:read'] },
] as const

/**
 * The ordered list does the numbering, so a step that is moved or added needs no number in its
 * text. The text is also its key and must not occur twice.
 */
const chainSteps = [
  '在「AI 配置」页选择服务商，填写它的 API Key 并选择模型。',
  '点击「将当前配置添加到链」。',
  '为备用服务商重复以上步骤，建议至少配置两个。',
  '用上下箭头调整顺序，#1 为主服务商。',
]

const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-3">
    <h2 className="font-semibold text-base">{title}</h2>
    {children}
  </section>
)

/**
 * `icon` is renamed to `TaskIcon` because JSX takes a tag in lower case for an HTML element; the
 * capital makes it the component held by the variable.
 */
const TaskCard = ({ guide: { title, badge, icon: TaskIcon, purpose, models, more } }: { guide: TaskGuide }) => (
  <Card>
    <CardContent className="grid gap-2 p-4 text-sm">
      <div className="flex items-center gap-2">
        <TaskIcon aria-hidden className="size-5 text-primary" />
        <CardTitle>{title}</CardTitle>
        <ToneBadge>{badge}</ToneBadge>
      </div>
      <p className="text-muted-foreground">{purpose}</p>
      <Labelled label="推荐模型：">{models}</Labelled>
      {more}
    </CardContent>
  </Card>
)

export default function AdminGuidePage() {
  return (
    // It holds nothing that takes the focus, and the arrow keys have to scroll it.
    <PageContainer tabIndex={0} className="focus-ring -outline-offset-2 grid grid-cols-1 gap-6">
      <Section title="AI 配置指南">
        <div className="grid gap-3 md:grid-cols-2">
          {AiTaskGuides.map((guide) => (
            <TaskCard key={guide.title} guide={guide} />
          ))}
        </div>
      </Section>
      <Section title="故障转移链配置">
        <Card>
          <CardContent className="grid gap-3 p-4 text-sm">
            <p>主服务商不可用时，故障转移链会自动切换到备用服务商，用户不会中断。</p>
            <p className="font-medium">配置步骤：</p>
            <ol className="grid list-decimal gap-1 pl-5">
              {chainSteps.map((step) => (
                <li key={step}>{step}</li>
              ))}
            </ol>
            <div className="rounded-card border border-warning/40 bg-warning/5 p-3">
              <Warning>
                故障转移链与保存主配置是两件事：主配置只决定单次请求的默认服务商，生产环境建议使用故障转移链。
              </Warning>
            </div>
          </CardContent>
        </Card>
      </Section>
      <Section title="权限管理说明">
        <Card>
          <CardContent className="grid gap-3 p-4 text-sm">
            <p>基于角色的权限体系让多位管理员协同工作，每人只能看到并操作角色允许的内容。</p>
            <div className="grid gap-3 md:grid-cols-2">
              {PresetAdminRoles.map(({ name, text, codes }) => (
                <div key={name} className="grid content-start gap-1.5 rounded-card border p-3">
                  <p className="font-medium">{name}</p>
                  <p className="text-muted-foreground">{text}</p>
                  <p className="flex flex-wrap gap-1.5">
                    {codes.map((code) => (
                      <code key={code} className="rounded-sm bg-muted px-1.5 py-0.5 text-xs">
                        {code}
                      </code>
                    ))}
                  </p>
                </div>
              ))}
            </div>
          </CardContent>
        </Card>
      </Section>
    </PageContainer>
  )
}
