import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import type { ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogHeader,
  DialogTitle,
  DialogTrigger,
} from '#client/ui/dialog.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'

const rules: { title: string; text: ReactNode; isCaution?: boolean }[] = [
  {
    title: '有借必有贷，借贷必相等',
    text: (
      <>
        每张凭证的借方合计必须等于贷方合计，差一分也不能保存。
        <span className="mt-1.5 block rounded-control-web border bg-muted/50 px-3 py-2 text-center font-medium text-foreground">
          借方合计 = 贷方合计
        </span>
      </>
    ),
  },
  { title: '至少两个科目', text: '一笔业务至少涉及两个科目：一个记借方，一个记贷方。' },
  {
    title: '凭证的五个要素',
    text: '凭证号（系统按月自动编号）、业务日期、摘要、会计科目，以及借方或贷方金额。',
  },
  {
    title: '摘要写清楚“谁、做了什么”',
    text: '例如“支付义乌捷丰日用品厂货款”，不要只写“付款”。日后查账全靠摘要。',
    isCaution: true,
  },
]

const scenarios = [
  {
    word: '收',
    title: '收款凭证',
    records: '记录现金和银行存款的增加。',
    events: '收到货款、收回借款、股东投入资本',
    lines: ['借：1002 银行存款 11,300.00', '贷：1122 应收账款 11,300.00'],
  },
  {
    word: '付',
    title: '付款凭证',
    records: '记录现金和银行存款的减少。',
    events: '支付货款、缴纳税费、发放工资、报销费用',
    lines: ['借：5602 管理费用 680.00', '贷：1002 银行存款 680.00'],
  },
  {
    word: '转',
    title: '转账凭证',
    records: '记录不涉及现金和银行存款的业务。',
    events: '计提折旧、结转成本、赊购赊销',
    lines: ['借：5401 主营业务成本 7,200.00', '贷：1405 库存商品 7,200.00'],
  },
]

const tips: { title: string; text: ReactNode }[] = [
  { title: '用编码或名称找科目', text: '输入“1002”或“银行”即可筛选，方向键选择，回车确认并跳到下一格。' },
  { title: '行摘要可以留空', text: '没有填写的行会自动使用凭证摘要。' },
  { title: '一行只填一边', text: '借方或贷方只填一个；下方随时显示差额，差额为零才能保存。' },
  {
    title: '保存前看一眼',
    text: '日期对不对、科目有没有选错方向、金额与原始凭证是否一致。按 Ctrl+回车直接保存，Alt+C 切换币种，Alt+Delete 删除当前行。',
  },
  { title: '凭证号自动生成', text: '由凭证字、年月和当月序号组成，例如 记-202603-0012。' },
]

const Point = ({ title, isCaution = false, children }: { title: string; isCaution?: boolean; children: ReactNode }) => (
  <li className="flex gap-2.5">
    {isCaution ? (
      <WarningIcon aria-label="注意" className="mt-0.5 size-icon shrink-0 text-warning" />
    ) : (
      <CheckCircleIcon aria-hidden className="mt-0.5 size-icon shrink-0 text-success" />
    )}
    <div className="min-w-0 flex-1 text-sm">
      <p className="font-medium">{title}</p>
      <div className="text-muted-foreground">{children}</div>
    </div>
  </li>
)

const Scenario = ({ word, title, records, events, lines }: (typeof scenarios)[number]) => (
  <li className="grid gap-1.5 rounded-card border p-3 text-sm">
    <p className="flex items-center gap-2 font-medium">
      <span aria-hidden className="flex size-6 items-center justify-center rounded-button bg-muted text-xs">
        {word}
      </span>
      {title}
    </p>
    <p className="text-muted-foreground">
      {records}常见业务：{events}。
    </p>
    <p className="rounded-control-web bg-muted/50 px-3 py-1.5 tabular-nums">
      {lines.map((line, position) => (
        <span key={line} className={position === 0 ? 'block' : 'block pl-6'}>
          {line}
        </span>
      ))}
    </p>
  </li>
)

export const BookkeepingHelpDialog = () => (
  <Dialog>
    <DialogTrigger asChild>
      <Button type="button" size="sm" variant="outline" className="max-md:border-0 max-md:font-normal">
        <BookOpenIcon aria-hidden />
        记账帮助
      </Button>
    </DialogTrigger>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>会计凭证录入指南</DialogTitle>
        <DialogDescription>了解记账规则和最佳实践，提高凭证录入效率</DialogDescription>
      </DialogHeader>
      <Tabs defaultValue="rules">
        <TabsList>
          <TabsTrigger value="rules">记账规则</TabsTrigger>
          <TabsTrigger value="scenarios">业务场景</TabsTrigger>
          <TabsTrigger value="tips">操作技巧</TabsTrigger>
        </TabsList>
        <TabsContent value="rules">
          <ul className="grid gap-4">
            {rules.map(({ title, text, isCaution }) => (
              <Point key={title} title={title} isCaution={isCaution ?? false}>
                {text}
              </Point>
            ))}
          </ul>
        </TabsContent>
        <TabsContent value="scenarios">
          <ul className="grid gap-3">
            {scenarios.map((scenario) => (
              <Scenario key={scenario.title} {...scenario} />
            ))}
          </ul>
        </TabsContent>
        <TabsContent value="tips">
          <ul className="grid gap-4">
            {tips.map(({ title, text }) => (
              <Point key={title} title={title}>
                {text}
              </Point>
            ))}
          </ul>
        </TabsContent>
      </Tabs>
    </DialogContent>
  </Dialog>
)
