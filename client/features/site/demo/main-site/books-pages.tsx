/*
 * Draws the bookkeeping pages of the demo from shared card, table and grid pieces. Example rows
 * and shared figures are turned into display text here, and status texts become coloured badges
 * before a table receives them. One sale runs through several pages: its total is the debit in the
 * voucher entry, the amount of the linked invoice and the last receipt in the bank ledger. Two of
 * the pages also take props, from which they draw the module's own metrics or task card; the
 * others depend on constants alone.
 */
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { cn } from '#client/ui/cn.ts'
import { ShareBar } from '#client/ui/share-bar.tsx'
import { formatFigure, wholePercent } from '#domain/money.ts'
import {
  DemoBadge,
  DemoBars,
  DemoCard,
  type DemoColumn,
  DemoHeaderCard,
  DemoMetricGrid,
  type DemoRow,
  DemoTable,
  ruledGrid,
  TwoColumns,
} from '../pages/pieces.tsx'
import { DemoTaskCard } from '../pages/task-card.tsx'
import type { DemoPageProps } from '../records.ts'
import { type Example, transactions, vouchers } from './examples.ts'
import { mainFigures, yuan } from './figures.ts'

/**
 * The voucher counts are renamed because vouchers is already the name of the imported example
 * rows. Badges use the counts and tables use the rows, so a badge is not the number of rows shown.
 */
const { vouchers: counts, sale, accounts, bank, balanceSheet, matchRate, unmatchedLines } = mainFigures

/**
 * The key has to stay 'state', since withBadges puts its badge under that name. Only the heading
 * varies: the bank page passes its own, the others take the default.
 */
const state = (label = '状态'): DemoColumn => ({ key: 'state', label, align: 'center' })

/**
 * The badge must come after the spread, because it replaces the plain state text of the row. A row
 * with state '已关联' and tone 'success' keeps its other fields and gets a success badge reading
 * '已关联'. The parameter type wants string fields, so amounts are formatted before they arrive.
 */
const withBadges = (rows: readonly (Record<string, string> & Example)[]): DemoRow[] =>
  rows.map((row) => ({ ...row, state: <DemoBadge tone={row.tone}>{row.state}</DemoBadge> }))

/**
 * One debit against two credits: the entry balances only while sale.total equals sale.net plus
 * sale.tax, which nothing here verifies. Amounts stay unformatted until they are rendered.
 */
const entries = [
  { side: '借', account: '1002 银行存款', amount: sale.total },
  { side: '贷', account: '5001 主营业务收入', amount: sale.net },
  { side: '贷', account: '2221 应交税费', amount: sale.tax },
]

/**
 * Accounts serve as list keys, as the side would repeat for the two credits. The three entries and
 * the attachment note make four cells, which fill the two-column grid evenly.
 */
export const VoucherPage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="凭证管理表格" subtitle="筛选、审核、编辑和附件状态">
        <DemoBadge tone="warning">待审核 {counts.awaitingReview}</DemoBadge>
        <DemoBadge>AI 草稿 {counts.drafts}</DemoBadge>
      </DemoHeaderCard>
      <DemoTable
        columns={[
          { key: 'day', label: '日期' },
          { key: 'number', label: '字号' },
          { key: 'summary', label: '摘要' },
          state(),
        ]}
        rows={withBadges(vouchers.slice(0, 3))}
      />
    </DemoCard>
    <DemoCard>
      <DemoHeaderCard title="分录预览" />
      <div className={cn(ruledGrid, '@lg:grid-cols-2')}>
        {entries.map(({ side, account, amount }) => (
          <p key={account} className="flex min-h-11 items-center gap-2 px-3 text-sm">
            <span className="text-muted-foreground text-xs">{side}</span>
            <span className="min-w-0 flex-1 truncate">{account}</span>
            <span className="font-semibold tabular-nums">{yuan(amount)}</span>
          </p>
        ))}
        <p className="flex min-h-11 items-center px-3 text-muted-foreground text-sm">已附发票和银行回单</p>
      </div>
    </DemoCard>
  </>
)

/**
 * The middle row takes customer and total from the shared sale, so it agrees with the voucher and
 * the ledger; the outer rows stand on their own. The badges are built once, at load.
 */
const invoices = withBadges([
  { number: '26317204', party: '演示客户乙', total: formatFigure(12_430_00n), state: '待补全', tone: 'warning' },
  { number: '26317198', party: sale.customer, total: formatFigure(sale.total), state: '已关联', tone: 'success' },
  { number: '26440561', party: '演示供应商丙', total: formatFigure(9_040_00n), state: '待勾选', tone: 'primary' },
])

/**
 * The metrics come from the module passed in, not from a fixed record, so the page shows the same
 * counts as that module's description.
 */
export const InvoicePage = ({ module }: DemoPageProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title="发票管理视图" subtitle="销项、进项、抵扣和凭证关联，与台账一致">
        <DemoBadge>全部</DemoBadge>
        <DemoBadge tone="muted">销项</DemoBadge>
        <DemoBadge tone="muted">进项</DemoBadge>
      </DemoHeaderCard>
      <DemoMetricGrid metrics={module.metrics} />
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <DemoTable
          columns={[
            { key: 'number', label: '发票号' },
            { key: 'party', label: '购销方' },
            { key: 'total', label: '价税合计', align: 'right' },
            state(),
          ]}
          rows={invoices}
        />
      </DemoCard>
      <DemoCard>
        <DemoHeaderCard title="OCR 识别" />
        <div className="grid gap-3 p-3 text-sm">
          <p>自动核对发票要素、税额和购销方。</p>
          <p className="flex items-center justify-center gap-2 rounded-card border border-input/60 border-dashed p-4 text-muted-foreground">
            <UploadSimpleIcon aria-hidden className="size-icon" />
            拖入发票文件
          </p>
        </div>
      </DemoCard>
    </TwoColumns>
  </>
)

/**
 * The match rate is used in two forms: wholePercent makes the text, while ShareBar receives the
 * raw share. Passing the formatted text to the bar would not work as a share. Account names are
 * the list keys and must differ from one another.
 */
export const BankPage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="银行余额调节表" subtitle="账户、流水和对账记录分区查看">
        <DemoBadge tone="success">匹配率 {wholePercent(matchRate)}</DemoBadge>
      </DemoHeaderCard>
      <dl className={cn(ruledGrid, '@lg:grid-cols-3')}>
        {accounts.map(({ name, balance }) => (
          <div key={name} className="px-3 py-1.5">
            <dt className="truncate text-muted-foreground text-xs">{name}</dt>
            <dd className="truncate font-semibold text-lg tabular-nums">{yuan(balance)}</dd>
            <dd className="text-success text-xs">已同步</dd>
          </div>
        ))}
      </dl>
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <DemoTable
          columns={[
            { key: 'day', label: '日期' },
            { key: 'text', label: '流水摘要' },
            { key: 'amount', label: '金额', align: 'right' },
            state('匹配'),
          ]}
          rows={withBadges(transactions.slice(0, 3))}
        />
      </DemoCard>
      <DemoCard>
        <DemoHeaderCard title="对账匹配看板" />
        <div className="grid gap-2.5 p-3 text-sm">
          <p>
            匹配率 {wholePercent(matchRate)}，剩余 {unmatchedLines} 笔待确认
          </p>
          <ShareBar share={matchRate} className="rounded-pill bg-muted" />
          <p className="text-muted-foreground text-xs">银行日记账、发票和凭证候选放在一起核对。</p>
        </div>
      </DemoCard>
    </TwoColumns>
  </>
)

/**
 * Each line fills either debit or credit and leaves the other key out. The opening balance stands
 * under debit, the normal side of an asset account such as bank deposits.
 */
const ledgerLines = [
  { day: '07-01', summary: '期初余额', debit: formatFigure(bank.opening) },
  { day: '07-27', summary: '支付 7 月仓库租金', credit: formatFigure(bank.rent) },
  { day: '07-28', summary: `收到${sale.customer}货款`, debit: formatFigure(sale.total) },
]

/**
 * The highlight goes to the first account by position, and the table beside it always shows the
 * bank lines. Reordering the accounts would highlight one whose entries are not displayed.
 */
export const LedgerPage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="账簿检索台" subtitle="按科目和期间查总账、明细账和多栏账">
        <DemoBadge tone="muted">2026 年 7 月</DemoBadge>
      </DemoHeaderCard>
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <DemoHeaderCard title="科目树" />
        {['1002 银行存款', '1122 应收账款', '2202 应付账款', '5001 主营业务收入'].map((account, place) => (
          <p
            key={account}
            className={cn(
              'flex h-table-row items-center border-b px-3 text-sm last:border-0',
              place === 0 && 'bg-primary/8 font-medium text-primary',
            )}
          >
            {account}
          </p>
        ))}
      </DemoCard>
      <DemoCard>
        <DemoTable
          columns={[
            { key: 'day', label: '日期' },
            { key: 'summary', label: '摘要' },
            { key: 'debit', label: '借方', align: 'right' },
            { key: 'credit', label: '贷方', align: 'right' },
          ]}
          rows={ledgerLines}
        />
      </DemoCard>
    </TwoColumns>
  </>
)

/**
 * The right-hand total is added up from payables and equity, while the left-hand one is the stored
 * assets figure, so a mismatch would be visible in the last row. The sum has to be made before the
 * final map: after formatting, adding would join two texts.
 */
const balanceLines = [
  { asset: '货币资金', held: balanceSheet.cash, claim: '应付账款', owed: balanceSheet.payables },
  { asset: '应收账款', held: balanceSheet.receivables, claim: '所有者权益', owed: balanceSheet.equity },
  {
    asset: '资产总计',
    held: balanceSheet.assets,
    claim: '负债和权益总计',
    owed: balanceSheet.payables + balanceSheet.equity,
  },
].map((line) => ({ ...line, held: formatFigure(line.held), owed: formatFigure(line.owed) }))

/**
 * Both amount columns carry the same heading and are told apart by their keys, held and owed. The
 * bar heights are fixed and not derived from the figures.
 */
export const ReportsPage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="资产负债表" subtitle="切换报表、选择期间，逐项查到明细">
        <DemoBadge>资产负债表</DemoBadge>
        <DemoBadge tone="muted">利润表</DemoBadge>
        <DemoBadge tone="muted">现金流量表</DemoBadge>
      </DemoHeaderCard>
    </DemoCard>
    <TwoColumns>
      <DemoCard>
        <DemoTable
          columns={[
            { key: 'asset', label: '资产' },
            { key: 'held', label: '期末数', align: 'right' },
            { key: 'claim', label: '负债权益' },
            { key: 'owed', label: '期末数', align: 'right' },
          ]}
          rows={balanceLines}
        />
      </DemoCard>
      <DemoCard>
        <DemoBars title="经营趋势" heights={[10, 16, 14, 20, 16, 24]} note="报表项目可以一路查到明细账。" />
      </DemoCard>
    </TwoColumns>
  </>
)

/**
 * The const assertion keeps the pairs as tuples of literal texts, so comparing progress with a
 * text that is not in the list is a compile error.
 */
const steps = [
  ['凭证检查', '已完成'],
  ['损益结转', '处理中'],
  ['生成报表', '待执行'],
  ['锁定期间', '待执行'],
] as const

/**
 * The badge names step 2 as literal text, while the shading follows the progress text: index 1 is
 * in progress and is numbered 1 + 1 = 2. Moving the progress on means changing the badge too.
 */
export const PeriodPage = (props: DemoPageProps) => (
  <>
    <DemoCard>
      <DemoHeaderCard title="结账向导" subtitle="检查、结转、结账和反结账，按步骤完成">
        <DemoBadge tone="warning">第 2 步</DemoBadge>
      </DemoHeaderCard>
      <ol className={cn(ruledGrid, 'grid-cols-2 @lg:grid-cols-4')}>
        {steps.map(([name, progress], place) => (
          <li key={name} className={cn('px-3 py-2', progress === '处理中' && 'bg-primary/8')}>
            <p className="text-muted-foreground text-xs">STEP {place + 1}</p>
            <p className="font-semibold">{name}</p>
            <p className="text-xs">{progress}</p>
          </li>
        ))}
      </ol>
    </DemoCard>
    <DemoTaskCard {...props} />
  </>
)
