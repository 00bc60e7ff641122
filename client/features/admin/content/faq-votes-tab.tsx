/*
 * Shows readers' votes on the help FAQs as a table that changes nothing. FaqVotesTab reads the
 * votes under votesFamily and hands them, with the fixed columns, to DataTable.
 */
import { ThumbsDownIcon } from '@phosphor-icons/react/ThumbsDown'
import { ThumbsUpIcon } from '@phosphor-icons/react/ThumbsUp'
import { useRead } from '#client/core/query/use-read.ts'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { type HelpFaqVote, helpFeedbackApi } from '#domain/admin/content/feedback.ts'
import { HelpSiteLabels } from '#domain/admin/content/help.ts'
import { labelOf } from '#domain/options.ts'
import { votesFamily } from './use-help-content.ts'

/**
 * Where a column has both, value is the plain text and show is what gets drawn. A null or missing
 * question reads as deleted, while an empty one would stay empty, since ?? lets it through.
 */
const columns: Column<HelpFaqVote>[] = [
  { title: 'FAQ 问题', value: ({ question }) => question ?? '(已删除)' },
  {
    title: '评价',
    value: ({ is_helpful: isHelpful }) => (isHelpful ? '有用' : '无用'),
    show: ({ is_helpful: isHelpful }) =>
      isHelpful ? (
        <ThumbsUpIcon aria-label="有用" className="text-success" />
      ) : (
        <ThumbsDownIcon aria-label="无用" className="text-destructive" />
      ),
    width: 'w-18',
  },
  { title: '评论', value: ({ comment }) => comment || '—', width: 'w-80' },
  {
    title: '地区',
    // A vote without a site key is called deleted before labelOf is reached.
    value: ({ site_key: site }) => (site ? labelOf(HelpSiteLabels, site) : '已删除'),
    width: 'w-20',
    isWideOnly: true,
  },
  { title: '时间', value: ({ created_at: at }) => momentText(at, 'time'), isQuiet: true, width: 'w-40' },
]

export function FaqVotesTab() {
  const list = useRead(votesFamily, helpFeedbackApi.votes)
  // Data stays undefined until there is an answer; an answer without feedback becomes an empty
  // list, so the two remain distinct.
  return (
    <div className="grid grid-cols-1 gap-3">
      <p className="text-muted-foreground text-sm">用户对 FAQ 的反馈记录（最近 200 条）</p>
      <Card>
        <DataTable
          label="FAQ 点赞记录"
          what="反馈记录"
          list={{ ...list, data: list.data && (list.data.feedback ?? []) }}
          columns={columns}
          keyOf={({ id }) => id}
          empty="暂无反馈记录"
        />
      </Card>
    </div>
  )
}
