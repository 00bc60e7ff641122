import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { lazy, Suspense, useState } from 'react'
import { Accordion, AccordionContent, AccordionItem, AccordionTrigger } from '#client/ui/accordion.tsx'
import { Avatar, AvatarFallback, AvatarImage } from '#client/ui/avatar.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardFooter, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Collapsible, CollapsibleContent, CollapsibleTrigger } from '#client/ui/collapsible.tsx'
import { ComplianceEvidencePanel } from '#client/ui/compliance-evidence-panel.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { ScrollArea } from '#client/ui/scroll-area.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { SharePie } from '#client/ui/share-pie.tsx'
import { SizedIcon } from '#client/ui/sized-icon.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { SectionsList, SectionTrigger, Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { ReportTables } from './report-tables.tsx'
import { Row, Section } from './section.tsx'

const Charts = lazy(() => import('./charts.tsx'))

const vouchers = [
  ['记-0032', '03-31', '支付三月办公室租金', '5602 管理费用', '12,300.00', '', '已过账'],
  ['记-0033', '03-31', '收到客户甲货款', '1122 应收账款', '', '86,000.00', '已过账'],
  ['记-0034', '03-31', '计提三月工资及社保', '2211 应付职工薪酬', '', '148,562.37', '待审核'],
  ['记-0035', '03-31', '冲销二月多计折旧', '1602 累计折旧', '-2,150.00', '', '草稿'],
  ['记-0036', '03-31', '结转本期销售成本', '5401 主营业务成本', '512,004.80', '', '草稿'],
] as const

const badgeOf = { 已过账: 'secondary', 待审核: 'warning', 草稿: 'outline' } as const

const Amount = ({ children }: { children: string }) => (
  <TableCell className={`text-right tabular-nums ${children.startsWith('-') ? 'text-destructive' : ''}`}>
    {children}
  </TableCell>
)

function VoucherTable() {
  const [selected, setSelected] = useState<readonly string[]>(['记-0033'])
  const toggle = (number: string) =>
    setSelected((now) => (now.includes(number) ? now.filter((other) => other !== number) : [...now, number]))
  const all = selected.length === vouchers.length
  return (
    <Section title="表格">
      <Table>
        <TableHeader>
          <TableRow>
            <TableHead className="w-8">
              <Checkbox
                aria-label="全选"
                checked={all || (selected.length > 0 && 'indeterminate')}
                onCheckedChange={() => setSelected(all ? [] : vouchers.map(([number]) => number))}
              />
            </TableHead>
            <TableHead>凭证号</TableHead>
            <TableHead>日期</TableHead>
            <TableHead>摘要</TableHead>
            <TableHead>科目</TableHead>
            <TableHead className="text-right">借方</TableHead>
            <TableHead className="text-right">贷方</TableHead>
            <TableHead>状态</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {vouchers.map(([number, day, summary, account, debit, credit, status]) => (
            <TableRow key={number} data-state={selected.includes(number) ? 'selected' : undefined}>
              <TableCell>
                <Checkbox
                  aria-label={`选择 ${number}`}
                  checked={selected.includes(number)}
                  onCheckedChange={() => toggle(number)}
                />
              </TableCell>
              <TableCell isRowName className="font-medium">
                {number}
              </TableCell>
              <TableCell className="text-muted-foreground">{day}</TableCell>
              <TableCell>{summary}</TableCell>
              <TableCell>{account}</TableCell>
              <Amount>{debit}</Amount>
              <Amount>{credit}</Amount>
              <TableCell>
                <Badge variant={badgeOf[status]}>{status}</Badge>
              </TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </Section>
  )
}

function Cards() {
  return (
    <Section title="卡片">
      <div className="grid gap-4 sm:grid-cols-2 xl:grid-cols-4">
        {(['default', 'elevated', 'outlined', 'ghost'] as const).map((variant) => (
          <Card key={variant} variant={variant}>
            <CardHeader>
              <CardTitle>应交增值税</CardTitle>
              <CardDescription>2025 年 3 月 · {variant}</CardDescription>
            </CardHeader>
            <CardContent className="font-semibold text-2xl tabular-nums">38,420.16</CardContent>
            <CardFooter>
              <Button size="sm" variant="outline">
                查看申报表
              </Button>
            </CardFooter>
          </Card>
        ))}
      </div>
    </Section>
  )
}

const Facts = () => (
  <Section title="记录的信息">
    <dl className="grid grid-cols-2 gap-4 sm:grid-cols-4">
      <Fact name="企业名称">杭州禾木贸易有限公司</Fact>
      <Fact name="统一社会信用代码" isCode>
        91330100MA2XXXXX0K
      </Fact>
      <Fact name="备注">{null}</Fact>
      <Fact name="联系电话" missing="未设置">
        {null}
      </Fact>
      <Fact name="成立日期">
        <Moment at="2019-03-08" form="day" />
      </Fact>
      <Fact name="最后同步">
        <Moment at={null} form="time" none="未同步" />
      </Fact>
    </dl>
  </Section>
)

function Pictures() {
  return (
    <Section title="头像、图标与进度">
      <Row>
        <Avatar size="sm">
          <AvatarFallback>李</AvatarFallback>
        </Avatar>
        <Avatar size="md" shape="rounded">
          <AvatarFallback>陈</AvatarFallback>
        </Avatar>
        <Avatar>
          <AvatarImage src="/missing.png" alt="王会计" />
          <AvatarFallback>王</AvatarFallback>
        </Avatar>
        <Avatar size="xl">
          <AvatarFallback>ZM</AvatarFallback>
        </Avatar>
        {(['compact', 'navigation', 'emptyState'] as const).map((token) => (
          <SizedIcon key={token} icon={ReceiptIcon} token={token} />
        ))}
        <div className="grid w-full max-w-sm gap-3">
          {(['xs', 'sm', 'md', 'lg'] as const).map((size, index) => (
            <Progress key={size} size={size} value={30 + index * 20} aria-label={`结账进度 ${size}`} />
          ))}
        </div>
        <span className="flex gap-2 *:size-4">
          {[30, 75, 90].map((percent) => (
            <SharePie key={percent} percent={percent} />
          ))}
        </span>
      </Row>
    </Section>
  )
}

const states = [
  { value: 'all', label: '全部', count: 12 },
  { value: 'open', label: '待处理', count: 3 },
]

function Disclosures() {
  const [state, setState] = useState('all')
  return (
    <Section title="标签页与折叠">
      <FilterTabs label="申诉状态" value={state} options={states} onChange={setState} />
      <div className="grid items-start gap-6 lg:grid-cols-2">
        <Tabs defaultValue="wages">
          <SectionsList aria-label="大类">
            <SectionTrigger value="wages">工资薪金</SectionTrigger>
            <SectionTrigger value="fees">劳务报酬</SectionTrigger>
          </SectionsList>
          <TabsContent value="wages">下面各有自己的标签页。</TabsContent>
          <TabsContent value="fees">按次或按月计税。</TabsContent>
        </Tabs>
        <Tabs defaultValue="balance">
          <TabsList>
            <TabsTrigger value="balance">科目余额表</TabsTrigger>
            <TabsTrigger value="ledger">总账</TabsTrigger>
            <TabsTrigger value="detail">明细账</TabsTrigger>
            <TabsTrigger value="journal" disabled>
              日记账
            </TabsTrigger>
          </TabsList>
          <TabsContent value="balance">期初、本期发生和期末余额。</TabsContent>
          <TabsContent value="ledger">按科目汇总的月度发生额。</TabsContent>
          <TabsContent value="detail">
            <ScrollArea className="h-32 rounded-card border p-3">
              {vouchers.map(([number, , summary]) => (
                <p key={number} className="py-2">
                  {number} {summary}
                </p>
              ))}
            </ScrollArea>
          </TabsContent>
        </Tabs>
        <Accordion type="multiple" defaultValue={['vat']}>
          <AccordionItem value="vat">
            <AccordionTrigger>增值税</AccordionTrigger>
            <AccordionContent>销项税额减进项税额，按月申报。</AccordionContent>
          </AccordionItem>
          <AccordionItem value="income">
            <AccordionTrigger>企业所得税</AccordionTrigger>
            <AccordionContent>按季预缴，年度汇算清缴。</AccordionContent>
          </AccordionItem>
        </Accordion>
      </div>
      <Separator />
      <Collapsible className="grid justify-items-start gap-2">
        <CollapsibleTrigger asChild>
          <Button variant="outline">附加税费</Button>
        </CollapsibleTrigger>
        <CollapsibleContent>城市维护建设税、教育费附加和地方教育附加。</CollapsibleContent>
      </Collapsible>
    </Section>
  )
}

const Evidence = () => (
  <Section title="法律依据">
    <ComplianceEvidencePanel
      sources={[
        {
          question: '试用期最长可以约定多久？',
          legal_basis: '《劳动合同法》第十九条',
          authority_reference: 'https://www.gov.cn/',
          matched_channels: ['lexical'],
        },
      ]}
      diagnosticId="1"
      onFeedback={async () => undefined}
    />
    <ComplianceEvidencePanel sources={[]} diagnosticId="2" />
  </Section>
)

export const Data = () => (
  <>
    <VoucherTable />
    <ReportTables />
    <Cards />
    <Facts />
    <Suspense fallback={<LoadingSkeleton count={2} />}>
      <Charts />
    </Suspense>
    <Pictures />
    <Disclosures />
    <Evidence />
  </>
)
