/*
 * Shows two lists of words searched for in the help: the most frequent ones and those that found
 * nothing. SearchAnalyticsTab makes one read and splits its answer between two Terms cards, which
 * differ in texts, icon and columns.
 */
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
import { WarningCircleIcon } from '@phosphor-icons/react/WarningCircle'
import type { ReactNode } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { type HelpSearchTerm, helpFeedbackApi } from '#domain/admin/content/feedback.ts'
import { HelpSiteLabels } from '#domain/admin/content/help.ts'
import { labelOf } from '#domain/options.ts'

/** Words that were searched for this often without a result deserve a text. */
const often = 3
/**
 * Number() makes a count that arrives as text fit for comparing with often; '12' becomes 12.
 */
const timesOf = ({ search_count: count }: HelpSearchTerm) => Number(count)

const columnsFor = (isInVain: boolean): Column<HelpSearchTerm>[] => {
  // Among the words without a result, a count of 3 already earns the coloured pill, while 2 gets
  // the heavier type alone. In the other table isInVain is false and no class is left.
  const look = (term: HelpSearchTerm) =>
    cn(isInVain && 'font-medium', isInVain && timesOf(term) >= often && 'rounded-pill bg-warning/15 px-2 py-0.5')
  return [
    { title: '搜索词', value: ({ query }) => query, show: (term) => <span className={look(term)}>{term.query}</span> },
    { title: '地区', value: ({ site_key: site }) => labelOf(HelpSiteLabels, site), width: 'w-24' },
    figureColumn({ title: '次数', value: timesOf, width: 'w-20' }),
  ]
}

interface TermsProps {
  title: string
  icon: ReactNode
  description: string
  list: Asked<readonly HelpSearchTerm[]>
  columns: Column<HelpSearchTerm>[]
  empty: string
}

/**
 * The key joins site and query, since the same words can be searched for on more than one site.
 */
const Terms = ({ title, icon, description, list, columns, empty }: TermsProps) => (
  <Card className="self-start">
    <CardBar
      title={
        <span className="flex items-center gap-1.5">
          {icon}
          {title}
        </span>
      }
      note={description}
    />
    <DataTable
      label={title}
      what="搜索词"
      list={list}
      columns={columns}
      keyOf={({ site_key: site, query }) => `${site} ${query}`}
      empty={empty}
    />
  </Card>
)

/**
 * Built once when the module loads: they depend on nothing but the flag, so the tables get the
 * same arrays on every render.
 */
const [columns, columnsInVain] = [columnsFor(false), columnsFor(true)]

export function SearchAnalyticsTab() {
  // Everything but the data goes to both cards, so they wait and fail together.
  const { data, ...asked } = useRead('admin-help-searches', helpFeedbackApi.searches)
  return (
    <div className="grid grid-cols-1 gap-3 xl:grid-cols-2">
      <Terms
        title="热门搜索词（近30天）"
        icon={<MagnifyingGlassIcon aria-hidden />}
        description="用户搜索频率最高的关键词"
        list={{ ...asked, data: data && (data.top_queries ?? []) }}
        columns={columns}
        empty="暂无数据"
      />
      <Terms
        title="零结果搜索词"
        icon={<WarningCircleIcon aria-hidden className="text-destructive" />}
        description="用户搜索但没找到内容——这些是 FAQ 内容空白，考虑补充"
        list={{ ...asked, data: data && (data.zero_result_queries ?? []) }}
        columns={columnsInVain}
        empty="暂无零结果搜索"
      />
    </div>
  )
}
