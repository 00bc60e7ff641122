/*
 * Shows how well the AI caches work, who answered the requests and what the tokens are projected
 * to cost. `AIMonitoringTab` polls one set of statistics and hands it to `Figures`, which divides
 * it among the cards below. The two actions in `Head` refresh the same query family, so their
 * effect shows without waiting for the next poll. Hit rates come partly as numbers and partly as
 * text with a percent sign, and the text goes through `parsePercent` wherever a number is needed.
 */
import { ArrowCounterClockwiseIcon } from '@phosphor-icons/react/ArrowCounterClockwise'
import { BroomIcon } from '@phosphor-icons/react/Broom'
import type { ReactNode } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageActions } from '#client/ui/page-actions.tsx'
import { Progress } from '#client/ui/progress.tsx'
import { type AICacheStats, type AnsweredBy, aiFiguresApi } from '#domain/admin/ai/figures.ts'
import { providerName } from '#domain/ai/providers.ts'
import { AITaskTypeOptions } from '#domain/ai/tasks.ts'
import { formatCount } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'

/**
 * Shared by the read and both writes: under another name, a reset or clearing would leave the old
 * figures standing until the next poll.
 */
const family = 'admin-ai-cache-stats'
/**
 * In milliseconds. The line in `Head` that tells of the 30 seconds is fixed text and has to change
 * along with it.
 */
const halfMinute = 30_000

/**
 * "45.2%" gives 45.2. Text that is no number gives NaN, which `|| 0` turns into 0, so badge and
 * progress bar always get a number.
 */
export const parsePercent = (text: string): number => Number(text.replace('%', '')) || 0

/**
 * One decimal from a thousand upwards: 999 stays "999", 12,345 becomes "12.3K" and 2,500,000
 * becomes "2.5M". The larger unit has to be tested first, since a million also passes the test for
 * thousands.
 */
export function formatTokenCount(count: number): string {
  if (count >= 1_000_000) return `${(count / 1_000_000).toFixed(1)}M`
  return count >= 1000 ? `${(count / 1000).toFixed(1)}K` : String(count)
}

/**
 * Rounds to whole cents, so a saving of 0.004 reads $0.00.
 */
const formatUsd = (amount: number): string => `$${amount.toFixed(2)}`

export function AIMonitoringTab() {
  // `staleTime: 0` has the figures read anew when the tab is opened again, and the interval keeps
  // them coming while it stays open.
  const list = useRead(family, aiFiguresApi.read, {}, { staleTime: 0, refetchInterval: halfMinute })
  return (
    <ListState
      list={list}
      what="AI 监控数据"
      loading={<LoadingIndicator size="large" tone="muted" className="py-16" />}
    >
      {(stats) => <Figures stats={stats} />}
    </ListState>
  )
}

function Figures({ stats }: { stats: AICacheStats }) {
  const { realtime, prompt_cache: prompts, redis_cache: replies, token_usage: tokens } = stats
  const { cost_projection: projection, cost_savings: costs } = stats
  // Without an available projection the savings card shows a dash and says that the rates are
  // missing, rather than showing amounts that rest on no price.
  const hasCosts = projection.status === 'available'
  // Decides both the colour and the word of the badge, by different limits: 60 is '良好' in the
  // primary tone, 45 is '良好' in the neutral one.
  const rate = parsePercent(prompts.hit_rate)
  return (
    <div className="grid grid-cols-1 gap-3">
      <Head updatedAt={realtime.last_updated} />
      <Card>
        <dl className="grid grid-cols-2 gap-px bg-border sm:grid-cols-3 xl:grid-cols-5">
          <CacheStatCard
            label="实时缓存命中率"
            value={`${realtime.avg_hit_rate_pct.toFixed(1)}%`}
            line={`${realtime.cache_hits}/${realtime.total_requests} 请求命中`}
          />
          <CacheStatCard label="30天平均命中率" value={prompts.hit_rate} line={`${prompts.total_requests} 次请求`} />
          <CacheStatCard
            label="总 Token 用量"
            value={formatTokenCount(tokens.total_tokens)}
            line={`输入 ${formatTokenCount(tokens.total_input_tokens)}`}
          />
          <CacheStatCard
            label="缓存节省"
            value={hasCosts ? formatUsd(costs.total_savings_usd) : '—'}
            line={hasCosts ? `30天投影成本 ${formatUsd(costs.net_cost_usd)}` : '主模型费率待登记'}
          />
          <CacheStatCard
            label="缓存读取 Token"
            value={formatTokenCount(tokens.total_cache_read_tokens)}
            line={`输出 ${formatTokenCount(tokens.total_output_tokens)}`}
          />
        </dl>
      </Card>
      <div className="grid grid-cols-1 gap-3 lg:grid-cols-2">
        <CacheCard
          title="Prompt 缓存命中率"
          rate={prompts.hit_rate}
          badge={<ToneBadge tone={rate > 50 ? 'primary' : 'neutral'}>{gradeOf(rate)}</ToneBadge>}
        >
          <FactLine name="平均缓存读取：">{formatTokenCount(prompts.avg_cache_read_tokens)} Token</FactLine>
          <FactLine name="平均输入：">{formatTokenCount(prompts.avg_input_tokens)} Token</FactLine>
        </CacheCard>
        <CacheCard
          title="Redis 响应缓存"
          rate={replies.hit_rate}
          badge={<ToneBadge>{formatCount(replies.total_requests)} 请求</ToneBadge>}
        >
          <FactLine name="命中:">{formatCount(replies.hits)}</FactLine>
          <FactLine name="未命中:">{formatCount(replies.misses)}</FactLine>
        </CacheCard>
      </div>
      <WhoAnswered rows={stats.answered_by} />
      <Costs stats={stats} />
    </div>
  )
}

function Head({ updatedAt }: { updatedAt: string }) {
  const { may } = usePermissions()
  const reset = useWrite(aiFiguresApi.reset, { action: '重置统计', done: '缓存统计已重置', refreshes: [family] })
  const clear = useWrite(aiFiguresApi.clear, {
    action: '清除缓存',
    // Built from the reply, as only the server knows how many entries went.
    done: ({ cleared_count: count }) => `已清除 ${count} 条缓存`,
    refreshes: [family],
  })
  return (
    <div className="flex flex-wrap items-center justify-between gap-2">
      <p className="text-muted-foreground text-xs tabular-nums">
        实时数据更新: {momentText(updatedAt, 'time', '—')} · 每30秒自动刷新
      </p>
      {may(aiFiguresApi.reset) && (
        <PageActions
          actions={[
            { label: '重置统计', icon: ArrowCounterClockwiseIcon, isBusy: reset.isPending, run: () => reset.mutate() },
            { label: '清除缓存', icon: BroomIcon, isBusy: clear.isPending, run: () => clear.mutate() },
          ]}
        />
      )}
    </div>
  )
}

/**
 * Below `xl` the last card takes two columns. The five cards then fill six cells, which is three
 * rows of two or two rows of three; otherwise an empty cell would show the border colour that the
 * grid has as its background.
 */
const CacheStatCard = ({ label, value, line }: { label: string; value: string; line: string }) => (
  <div className="bg-card px-table-cell-x py-2.5 max-xl:last:col-span-2">
    <dt className="text-muted-foreground text-xs">{label}</dt>
    <dd className="font-semibold text-xl tabular-nums leading-8">{value}</dd>
    <dd className="text-muted-foreground text-xs tabular-nums">{line}</dd>
  </div>
)

/**
 * Both limits are exclusive: exactly 70 is still '良好', and exactly 40 is '待优化'.
 */
function gradeOf(rate: number): string {
  if (rate > 70) return '优秀'
  return rate > 40 ? '良好' : '待优化'
}

interface CacheCardProps {
  title: string
  /**
   * Text with its percent sign. It is shown as it comes and parsed only for the progress bar, so
   * an unreadable rate still appears as text above a bar at 0.
   */
  rate: string
  badge: ReactNode
  children: ReactNode
}

const CacheCard = ({ title, rate, badge, children }: CacheCardProps) => (
  <Card>
    <CardBar title={title} />
    <div className="grid gap-2.5 px-table-cell-x py-3">
      <div className="flex items-center justify-between">
        <span className="font-semibold text-2xl tabular-nums">{rate}</span>
        {badge}
      </div>
      <Progress size="md" value={parsePercent(rate)} aria-label={title} />
      <dl className="grid gap-1 text-sm">{children}</dl>
    </div>
  </Card>
)

const taskLabel = labelIn(AITaskTypeOptions, '')

/**
 * Made from the rows, because the first column has to know which row comes first for its task.
 */
const answeredColumns = (rows: readonly AnsweredBy[]): Column<AnsweredBy>[] => [
  {
    title: '任务',
    value: ({ task_type: task }) => taskLabel(task),
    // Names a task only on its first row: rows for ocr, ocr and all show ocr, nothing and all. The
    // comparison is by identity, so the table must be given the very objects that are in `rows`;
    // for copies the name would vanish everywhere. `false` renders as nothing.
    show: (row) => rows.find(({ task_type }) => task_type === row.task_type) === row && taskLabel(row.task_type),
    width: 'w-32',
  },
  {
    title: '供应商',
    value: ({ provider }) => providerName(provider),
    show: ({ provider, is_standby: isStandby }) => (
      <>
        {providerName(provider)}
        {isStandby && <span className="ml-2 text-muted-foreground text-xs">备用</span>}
      </>
    ),
    width: 'w-56',
  },
  { title: '模型', value: ({ model }) => model, isQuiet: true, isWideOnly: true },
  figureColumn({ title: '请求', value: ({ requests }) => requests, width: 'w-22' }),
  figureColumn({ title: '失败', value: ({ failures }) => failures, width: 'w-20' }),
  figureColumn({
    title: '平均用时',
    // In seconds like the text beside it: 1500 ms gives 1.5 and "1.5 秒".
    value: ({ average_ms: time }) => time / 1000,
    show: ({ average_ms: time }) => `${(time / 1000).toFixed(1)} 秒`,
    isWideOnly: true,
    width: 'w-24',
  }),
  figureColumn({
    title: 'Token 用量',
    // The full number, whereas the cell shows the shortened form, in which 12,310 and 12,340 would
    // look alike.
    value: ({ total_tokens: tokens }) => tokens,
    show: ({ total_tokens: tokens }) => formatTokenCount(tokens),
    width: 'w-26',
  }),
]

/**
 * The key includes `is_standby`, since the same model can have answered a task both as first
 * choice and as standby. List and columns get the same `rows`, on which the identity check in the
 * first column relies.
 */
const WhoAnswered = ({ rows }: { rows: readonly AnsweredBy[] }) => (
  <Card>
    <CardBar title="由谁应答" note="近 30 天，首选失败时由备用接替" />
    <DataTable
      label="由谁应答"
      list={listed(rows)}
      columns={answeredColumns(rows)}
      keyOf={({ task_type, provider, model, is_standby }) => `${task_type} ${provider} ${model} ${is_standby}`}
      empty="近 30 天没有调用"
    />
  </Card>
)

function Costs({ stats: { cost_projection: projection, cost_savings: costs } }: { stats: AICacheStats }) {
  // `as const` keeps each entry a tuple, so that the amount stays a number and the look a string
  // when they are taken apart. The name doubles as the React key and must not repeat.
  const figures = [
    ['提示词缓存节省：', costs.prompt_cache_savings_usd, 'text-success'],
    ['Redis 缓存节省：', costs.redis_cache_savings_usd, 'text-success'],
    ['总节省：', costs.total_savings_usd, 'text-success'],
    ['输出成本：', costs.total_output_cost_usd, ''],
    ['投影成本：', costs.net_cost_usd, ''],
  ] as const
  // Checking `status` also tells the compiler which fields are there: provider and model with an
  // available projection, a reason without one.
  return (
    <Card>
      <CardBar title="成本分析（当前主模型投影）" />
      <div className="grid gap-3 px-table-cell-x py-3 text-muted-foreground text-sm">
        {projection.status === 'available' ? (
          <>
            <p>
              依据：{projection.provider} · {projection.model} · 近 30 天 Token
              用量按当前主模型费率投影；历史调用未保存模型归因，不能视作供应商账单。缓存读取的 Token
              没有单独报价，按输入价计算。
            </p>
            <dl className="grid gap-1">
              {figures.map(([name, amount, look]) => (
                <FactLine key={name} name={name} className={look}>
                  {formatUsd(amount)}
                </FactLine>
              ))}
            </dl>
          </>
        ) : (
          <p>{projection.reason}</p>
        )}
      </div>
    </Card>
  )
}
