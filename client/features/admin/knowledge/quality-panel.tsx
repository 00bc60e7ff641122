/*
 * Shows how compliance answers have fared: a card of figures, a queue of negative feedback to
 * sort, and a list of topics that went unanswered. The panel at the end reads the summary once and
 * uses it twice, for the figures and for the supply note above the gaps, while the feedback and
 * gap cards read their own data. Each card hands its read to ListState, whose child function
 * receives the loaded data. The buttons for judging feedback and running a review appear only
 * where the operator may make the matching API call.
 */
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { FilterChoice } from '#client/ui/filter-bar.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import {
  type ComplianceQualitySummary,
  complianceQualityApi,
  FeedbackStatusLabels,
  GapActionLabels,
  type KnowledgeGap,
  type QualityFeedback,
} from '#domain/legal/knowledge/quality.ts'
import { FeedbackIssueTypes } from '#domain/legal/questions/sources.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import { Figure, Figures } from '../figures.tsx'
import { useListPage } from '../use-list-page.ts'
import {
  useComplianceKbCoverage,
  useComplianceKbQuality,
  useComplianceQualityFeedback,
  useRunQualityReview,
  useUpdateQualityFeedback,
} from './use-compliance-quality.ts'

/**
 * Stands in wherever a stored question is null, in feedback and gaps alike.
 */
const forgotten = '问题摘要已按保留期限清除'

/**
 * A null reach_rate is drawn as a dash and so kept apart from a true zero, which reads 0.0%. The
 * rate is a fraction: with 3 answered out of 8 and a rate of 0.375, the figure says 37.5% and its
 * note 3 / 8.
 */
function QualityFigures({ summary }: { summary: ComplianceQualitySummary }) {
  const { metrics, feedback, knowledge_reach: reach, refusal_distribution: refusals } = summary
  return (
    <Figures>
      <Figure title="近 7 天问答">{metrics.request_count}</Figure>
      <Figure title="安全拒答">{metrics.safe_refusal_count}</Figure>
      <Figure title="降级回答">{metrics.degraded_count}</Figure>
      <Figure title="待处理负反馈">{feedback.open_feedback_count}</Figure>
      <Figure title="知识触达率" note={`${reach.answered_count} / ${reach.request_count} 次可分级请求拿到结论`}>
        {reach.reach_rate === null ? '—' : `${(reach.reach_rate * 100).toFixed(1)}%`}
      </Figure>
      <Figure title="未收录" note="供给缺口，需加来源">
        {refusals.not_indexed}
      </Figure>
      <Figure title="不适用" note="内容在但地区不符">
        {refusals.not_applicable}
      </Figure>
      <Figure title="证据不足" note="线索弱，需补权威依据">
        {refusals.insufficient_evidence}
      </Figure>
    </Figures>
  )
}

const NothingLeft = ({ children }: { children: string }) => (
  <p className="flex items-center gap-2 px-table-cell-x py-4 text-muted-foreground text-sm">
    <CheckCircleIcon aria-hidden className="size-icon text-success" />
    {children}
  </p>
)

/**
 * Only null brings up the retention notice; an empty string would be shown as it is. min-w-0 lets
 * the text shrink inside the flex row, so that a long unbroken string wraps rather than widening
 * the card.
 */
const Excerpt = ({ text }: { text: string | null }) => (
  <p className="flex min-w-0 items-start gap-2 text-sm">
    <WarningIcon aria-hidden className="mt-0.5 size-icon shrink-0 text-warning" />
    <span className="min-w-0 break-words">{text ?? forgotten}</span>
  </p>
)

/**
 * Takes the first of the selected sources, and names it by its question when legal_basis is empty.
 * An empty list leaves source undefined, which picks the second sentence.
 */
const firstSource = ([source]: QualityFeedback['selected_sources']): string =>
  source ? `本次首要依据：${source.legal_basis || source.question}` : '本次没有选出足够依据'

/**
 * One piece of feedback with the acts that move it along. Choosing an issue type sends status
 * triaged as well, so doing it on a resolved piece asks for it to be opened again; resolving sends
 * the status alone and is held back until a type is set. Both kinds of button share one mutation
 * and are disabled while it runs, so a second judgement cannot be clicked on top of the first.
 */
function FeedbackBox({ feedback }: { feedback: QualityFeedback }) {
  const { may } = usePermissions()
  const judging = useUpdateQualityFeedback()
  const { id, status, issue_type: type } = feedback
  // The body type is drawn from the mutation's own parameters, so a change to the API's contract
  // shows up here at type checking.
  const judge = (body: Parameters<typeof judging.mutate>[0]['body']) => judging.mutate({ params: { id }, body })
  return (
    <li className="grid gap-2 px-table-cell-x py-3">
      <div className="flex items-start justify-between gap-3">
        <Excerpt text={feedback.question_excerpt} />
        <ToneBadge>{FeedbackStatusLabels[status]}</ToneBadge>
      </div>
      <p className="text-muted-foreground text-xs">{firstSource(feedback.selected_sources)}</p>
      {may(complianceQualityApi.judge) && (
        <div className="flex flex-wrap gap-1.5">
          {FeedbackIssueTypes.map(({ value, consoleLabel }) => (
            <Button
              key={value}
              type="button"
              size="sm"
              variant={value === type ? 'secondary' : 'outline'}
              aria-pressed={value === type}
              disabled={judging.isPending}
              onClick={() => judge({ issue_type: value, status: 'triaged' })}
            >
              {consoleLabel}
            </Button>
          ))}
          {status !== 'resolved' && (
            <Button
              type="button"
              size="sm"
              className="sm:ml-auto"
              disabled={judging.isPending || !type}
              onClick={() => judge({ status: 'resolved' })}
            >
              {type ? '标记已解决' : '请先选择问题类型'}
            </Button>
          )}
        </div>
      )}
    </li>
  )
}

/**
 * as const keeps the values literal, since the type of the state in FeedbackTriage is drawn from
 * them.
 */
const feedbackFilters = [
  { value: 'open', label: '待分流' },
  { value: 'triaged', label: '处理中' },
  { value: 'resolved', label: '已解决' },
  { value: 'all', label: '全部' },
] as const

/**
 * Status and page together choose what is read, so the filter's setter passes through fromStart
 * from the paging hook: a page number that suits one status may lie past the end of another.
 */
function FeedbackTriage() {
  const [status, setStatus] = useState<(typeof feedbackFilters)[number]['value']>('open')
  const { page, setPage, fromStart } = useListPage()
  const list = useComplianceQualityFeedback(status, page)
  return (
    <Card>
      <CardBar title="负反馈分流" note="区分知识缺失、来源过期、依据相关性和回答生成问题。">
        <FilterChoice label="处理状态" value={status} options={feedbackFilters} onChange={fromStart(setStatus)} />
      </CardBar>
      <ListState list={list} what="负反馈" loading={<LoadingIndicator label="正在加载质量队列…" className="h-20" />}>
        {({ feedback, pagination }) => (
          <>
            {feedback.length === 0 ? (
              <NothingLeft>当前没有待处理反馈</NothingLeft>
            ) : (
              <ul className="divide-y">
                {feedback.map((one) => (
                  <FeedbackBox key={one.id} feedback={one} />
                ))}
              </ul>
            )}
            <AdminListPagination pagination={pagination} unit="条反馈" onPageChange={setPage} />
          </>
        )}
      </ListState>
    </Card>
  )
}

const GapBox = ({ gap }: { gap: KnowledgeGap }) => (
  <li className="flex items-start gap-3 px-table-cell-x py-3">
    <div className="grid min-w-0 flex-1 gap-1">
      <p className="flex flex-wrap items-center gap-2 font-medium text-sm">
        <WarningIcon aria-hidden className="size-icon text-warning" />
        {gap.topic}
        <ToneBadge>{GapActionLabels[gap.suggested_action]}</ToneBadge>
      </p>
      <p className="break-words text-muted-foreground text-xs">{gap.example_question ?? forgotten}</p>
    </div>
    <span className="whitespace-nowrap text-muted-foreground text-sm tabular-nums">{gap.request_count} 次</span>
  </li>
)

/**
 * Zero counts are written out like the rest, so the note has the same three parts whatever the
 * supply.
 */
const supplyOf = ({ supply_coverage: supply }: ComplianceQualitySummary): string =>
  [
    `可检索供给 ${supply.supply_documents} 篇`,
    `带引用 ${supply.documents_with_citations} 篇`,
    `待复核陈旧 ${supply.stale_supply_rows} 项`,
  ].join(' · ')

/**
 * The summary comes from the panel and may still be undefined, in which case the note is left off
 * while the gaps, read here on their own, can already be shown. Rows are keyed by topic and
 * outcome together, so one topic under two outcomes gives two distinct keys.
 */
const KnowledgeGaps = ({ summary }: { summary: ComplianceQualitySummary | undefined }) => (
  <Card>
    <CardBar title="待补知识队列" note={summary && supplyOf(summary)} />
    <p className="border-b px-table-cell-x py-2 text-muted-foreground text-xs">
      按主题汇总近期答不上的问题，并给出对应的供给动作；只统计脱敏后的结果，不含用户与工作区身份。
    </p>
    <ListState
      list={useComplianceKbCoverage()}
      what="知识缺口"
      loading={<LoadingIndicator label="正在加载知识缺口…" className="h-20" />}
    >
      {({ gaps }) =>
        gaps.length === 0 ? (
          <NothingLeft>近 90 天没有被判为答不上的主题</NothingLeft>
        ) : (
          <ul className="divide-y">
            {gaps.map((gap) => (
              <GapBox key={`${gap.topic} ${gap.outcome}`} gap={gap} />
            ))}
          </ul>
        )
      }
    </ListState>
  </Card>
)

/** How answers have fared, and what would make them better. */
export function ComplianceQualityPanel() {
  const { may } = usePermissions()
  const summary = useComplianceKbQuality()
  // The mutation itself names the summary and coverage families for refresh, so the click handler
  // has nothing to reload. Its button is off while a review runs.
  const review = useRunQualityReview()
  return (
    <section aria-label="问答质量运营" className="mt-3 grid grid-cols-1 gap-3">
      <Card>
        <CardBar title="问答质量运营" note="只保留脱敏问题摘要和检索结果，不保存完整用户提问。">
          {may(complianceQualityApi.review) && (
            <Button
              type="button"
              variant="outline"
              size="sm"
              className="ml-auto"
              disabled={review.isPending}
              onClick={() => review.mutate()}
            >
              <ArrowsClockwiseIcon aria-hidden />
              更新本周复核
            </Button>
          )}
        </CardBar>
        <ListState list={summary} what="问答质量" loading={<LoadingIndicator className="h-32" />}>
          {(figures) => <QualityFigures summary={figures} />}
        </ListState>
      </Card>
      <div className="grid grid-cols-1 items-start gap-3 xl:grid-cols-2">
        <FeedbackTriage />
        <KnowledgeGaps summary={summary.data} />
      </div>
    </section>
  )
}
