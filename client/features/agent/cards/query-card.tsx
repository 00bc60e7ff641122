import { Link } from 'react-router'
import { hasPage } from '#client/shell/pages.ts'
import { Card } from '#client/ui/card.tsx'
import type { QueryResultCard } from '#domain/agent/conversations/records.ts'

/** What was found, and the page that has all of it. */
export const QueryCard = ({ card: { title, summary, href } }: { card: QueryResultCard }) => (
  <Card role="group" aria-label={title} className="flex flex-wrap items-center gap-x-3 px-table-cell-x py-2 text-sm">
    <span className="font-medium">{title}</span>
    <span className="min-w-0 flex-1 basis-40 text-muted-foreground tabular-nums">{summary}</span>
    {href && hasPage(href) && (
      <Link to={href} className="focus-ring rounded-button text-primary hover:underline">
        查看全部
      </Link>
    )}
  </Card>
)
