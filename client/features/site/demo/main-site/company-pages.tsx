/*
 * Builds the desktop pages of the demo's tax, legal, payroll, expense, settings and account
 * modules. Counts and wages come from mainFigures or from the module record passed in as a prop,
 * while the contract, claim and stage rows are fixed examples kept here. Those row arrays are
 * worked out once at import and shared between renders, so nothing may change them in place. The
 * pages hold no state of their own: actions are handed on through onAction, and config.ts ties
 * each component to a page key.
 */
import { LockKeyIcon } from '@phosphor-icons/react/LockKey'
import { cn } from '#client/ui/cn.ts'
import { formatFigure } from '#domain/money.ts'
import {
  DemoActionGrid,
  DemoBadge,
  DemoCapabilities,
  DemoCard,
  DemoHeaderCard,
  DemoLine,
  DemoMetricGrid,
  DemoTable,
  ruledGrid,
  TwoColumns,
} from '../pages/pieces.tsx'
import { DemoTaskCard } from '../pages/task-card.tsx'
import type { DemoPageProps } from '../records.ts'
import { DemoCalendar } from './calendar.tsx'
import { filings, lastWeek, thisWeek } from './examples.ts'
import { mainFigures } from './figures.ts'

const { tax, contracts, claims, staff, bank } = mainFigures

/**
 * The calendar gets fourteen days, last week before this week, so they run in order from 20 July
 * to 2 August. The badge says 2, which fits the filings due on 07-30 and 07-31; the third, on
 * 08-05, falls after this week. That count is kept in figures.ts and not counted from the filings,
 * so a changed date may need both edited.
 */
export const TaxPage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="合规日历" subtitle="申报日历、风险提醒和申报清单都在税务中心">
        <DemoBadge tone="warning">本周 {tax.dueThisWeek} 项</DemoBadge>
      </DemoHeaderCard>
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <DemoCalendar days={[...lastWeek, ...thisWeek]} />
      </DemoCard>
      <DemoCard>
        <DemoHeaderCard title="申报清单" subtitle="公司内部截止日" />
        {filings.map(({ name, day, state, tone }) => (
          <DemoLine key={name} end={<DemoBadge tone={tone}>{state}</DemoBadge>}>
            {name} · {day}
          </DemoLine>
        ))}
      </DemoCard>
    </TwoColumns>
  </>
)

/**
 * Amounts are bigint cents, so 48_000_00n is 48,000.00. The warehouse lease is a year of the rent
 * in mainFigures, 16,800.00 × 12 = 201,600.00, and follows it when it changes. The factor must be
 * 12n, since multiplying a bigint by a plain number throws a TypeError.
 */
const contractRows = [
  {
    name: '技术服务合同',
    party: '演示客户乙',
    amount: formatFigure(48_000_00n),
    risk: <DemoBadge tone="warning">逾期</DemoBadge>,
  },
  {
    name: '设备采购合同',
    party: '演示供应商丙',
    amount: formatFigure(36_200_00n),
    risk: <DemoBadge tone="muted">低</DemoBadge>,
  },
  {
    name: '仓库租赁合同',
    party: '演示仓储公司',
    amount: formatFigure(bank.rent * 12n),
    risk: <DemoBadge>提醒</DemoBadge>,
  },
]

/**
 * The column keys repeat the field names of contractRows, so renaming a field means renaming its
 * key. The task card receives the page's props whole, unlike the other parts, which get single
 * values.
 */
export const LegalPage = (props: DemoPageProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title="合同与法务工作台" subtitle="合同台账、风险分组、催款节点和函件生成">
        <DemoBadge tone="warning">高风险 {contracts.highRisk}</DemoBadge>
      </DemoHeaderCard>
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <DemoTable
          columns={[
            { key: 'name', label: '合同' },
            { key: 'party', label: '相对方' },
            { key: 'amount', label: '金额', align: 'right' },
            { key: 'risk', label: '风险', align: 'center' },
          ]}
          rows={contractRows}
        />
      </DemoCard>
      <DemoCard>
        <DemoHeaderCard title="合同风险分组" />
        <div className="grid gap-1.5 p-3 text-sm">
          <p className="font-medium text-warning">
            高风险 {contracts.highRisk} 条，催款节点 {contracts.collectionDates} 个
          </p>
          <p className="text-muted-foreground">给逾期客户的催款函已生成，人工审核后可以发送。</p>
        </div>
      </DemoCard>
    </TwoColumns>
    <DemoTaskCard {...props} />
  </>
)

/**
 * The tax field is renamed to withheld because tax already names the company's tax figures in this
 * module. Net pay is subtracted in cents before formatting: 18,000.00 − 1,300.00 gives 16,700.00
 * for the first employee.
 */
const wages = staff.map(({ name, gross, tax: withheld }) => ({
  name,
  gross: formatFigure(gross),
  tax: formatFigure(withheld),
  net: formatFigure(gross - withheld),
}))

/**
 * The metrics come from the module record and the table from wages, so the two agree only while
 * both rest on the same staff figures, which add up to 38,600.00 gross and 2,108.00 tax.
 */
export const PayrollPage = ({ module }: DemoPageProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title="薪酬处理台" subtitle="工资表、社保公积金、个税预估和申报数据">
        <DemoBadge>2026-07 工资</DemoBadge>
      </DemoHeaderCard>
      <DemoMetricGrid metrics={module.metrics} />
    </DemoCard>
    <DemoCard>
      <DemoTable
        columns={[
          { key: 'name', label: '员工' },
          { key: 'gross', label: '应发', align: 'right' },
          { key: 'tax', label: '个税', align: 'right' },
          { key: 'net', label: '实发', align: 'right' },
        ]}
        rows={wages}
      />
    </DemoCard>
  </>
)

/**
 * Kept as const so that each entry is a pair of literal types; a misspelt state in the comparison
 * in ExpensePage then fails to compile. Names serve as React keys and must differ, while states
 * may repeat.
 */
const stages = [
  ['申请提交', '完成'],
  ['部门审批', '待处理'],
  ['财务付款', '等待'],
  ['凭证入账', '等待'],
] as const

/**
 * These rows are written out by hand, so the number awaiting approval in the page's badge does not
 * change with them.
 */
const claimRows = [
  {
    claim: 'BX-0705',
    kind: '差旅',
    amount: formatFigure(2_386_00n),
    state: <DemoBadge tone="warning">待审批</DemoBadge>,
  },
  {
    claim: 'BX-0704',
    kind: '办公',
    amount: formatFigure(640_50n),
    state: <DemoBadge tone="warning">缺附件</DemoBadge>,
  },
  {
    claim: 'BX-0703',
    kind: '招待',
    amount: formatFigure(880_00n),
    state: <DemoBadge tone="success">已付款</DemoBadge>,
  },
]

/**
 * Tints the stage whose state is exactly 待处理, here the second of four. To move the claim along,
 * change the states in stages and leave the markup alone.
 */
export const ExpensePage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="费用审批流" subtitle="申请、审批、付款和凭证，一路走完">
        <DemoBadge tone="warning">待审批 {claims.awaiting}</DemoBadge>
      </DemoHeaderCard>
      <ol className={cn(ruledGrid, 'grid-cols-2 @lg:grid-cols-4')}>
        {stages.map(([name, progress]) => (
          <li key={name} className={cn('px-3 py-2', progress === '待处理' && 'bg-warning/8')}>
            <p className="font-semibold">{name}</p>
            <p className="text-muted-foreground text-xs">{progress}</p>
          </li>
        ))}
      </ol>
    </DemoCard>
    <DemoCard>
      <DemoTable
        columns={[
          { key: 'claim', label: '报销单' },
          { key: 'kind', label: '类型' },
          { key: 'amount', label: '金额', align: 'right' },
          { key: 'state', label: '状态', align: 'center' },
        ]}
        rows={claimRows}
      />
    </DemoCard>
  </>
)

export const SettingsPage = ({ module, onAction }: DemoPageProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title="系统设置" subtitle="企业资料、成员权限、税率规则和自动通知">
        <DemoBadge tone="warning">{module.todos.length} 条建议</DemoBadge>
      </DemoHeaderCard>
      <DemoCapabilities capabilities={module.capabilities} className="@lg:grid-cols-2" />
    </DemoCard>
    <DemoCard>
      <DemoActionGrid actions={module.actions} onAction={onAction} />
    </DemoCard>
  </>
)

/**
 * The avatar letter is hidden from screen readers because the user's name stands beside it. The
 * min-w-0 on the text block lets it shrink inside the flex row; without it a long role would widen
 * the row instead of being cut short.
 */
export const AccountPage = ({ module, demoConfig, onAction }: DemoPageProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title="账户中心" subtitle="团队、安全和操作日志都用这个演示账户">
        <DemoBadge>演示工作区</DemoBadge>
      </DemoHeaderCard>
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <div className="flex items-center gap-3 border-b p-3">
          <span
            aria-hidden
            className="grid size-11 shrink-0 place-items-center rounded-pill bg-primary font-semibold text-primary-foreground"
          >
            演
          </span>
          <div className="min-w-0">
            <p className="font-semibold">{demoConfig.demoUser}</p>
            <p className="truncate text-muted-foreground text-sm">{demoConfig.demoRole} · 演示公司</p>
          </div>
        </div>
        <p className="flex items-center gap-2 p-3 text-sm text-success">
          <LockKeyIcon aria-hidden className="size-icon" />
          登录安全正常
        </p>
      </DemoCard>
      <DemoCard>
        <DemoMetricGrid metrics={module.metrics} />
        <div className="border-t">
          <DemoActionGrid actions={module.actions} onAction={onAction} />
        </div>
      </DemoCard>
    </TwoColumns>
  </>
)
