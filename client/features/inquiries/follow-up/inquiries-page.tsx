/*
 * Lists the inquiries under two filters and shows the selected one beside the table for follow-up.
 * Filters and page number are state of this page and form the query; the selection comes from
 * useFollowUp and is independent of them, so the open inquiry need not be among the rows shown. A
 * click on a row goes through followUp.select, which asks first if a note is half typed.
 */
import { useEffect, useState } from 'react'
import { ListFoot } from '#client/features/admin/index.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { ListState, listed } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowName } from '#client/ui/row-action.tsx'
import type { Inquiry } from '#domain/inquiries/api.ts'
import {
  type InquiryStatus,
  InquiryStatusOptions,
  type InquiryType,
  InquiryTypeOptions,
  inquiryStatusLabel,
  inquiryTypeLabel,
} from '#domain/inquiries/options.ts'
import { InquiryDetail } from './inquiry-detail.tsx'
import { useFollowUp } from './use-follow-up.ts'
import { useAdminInquiries } from './use-inquiries.ts'

/**
 * The value 'all' exists only for the choice on screen and is kept out of the query. As const
 * preserves it as a literal, so it fits the type of the state.
 */
const statuses = [{ value: 'all', label: '全部状态' }, ...InquiryStatusOptions] as const
const types = [{ value: 'all', label: '全部类型' }, ...InquiryTypeOptions] as const

const Status = ({ status }: Pick<Inquiry, 'status'>) => (
  <Badge variant={status === 'new' ? 'default' : 'outline'}>{inquiryStatusLabel(status)}</Badge>
)

const columns: Column<Inquiry>[] = [
  {
    title: '联系人 / 公司',
    value: ({ contact_name: name }) => name,
    below: ({ company_name: company }) => company,
  },
  { title: '类型', value: ({ inquiry_type: type }) => inquiryTypeLabel(type), width: 'w-32' },
  {
    title: '来源',
    // An empty source falls back like a null one, which ?? wouldn't do. InquiryCard repeats this
    // fallback, so the two have to change together.
    value: ({ source }) => source || '官网',
    below: ({ campaign_slug: campaign }) => campaign || '—',
    width: 'w-36',
  },
  {
    title: '状态',
    value: ({ status }) => inquiryStatusLabel(status),
    // Text and badge are made from the same status, so they can't disagree.
    show: ({ status }) => <Status status={status} />,
    width: 'w-24',
  },
]

/**
 * Takes the place of the table's columns for one inquiry. Empty parts are dropped before joining,
 * so an inquiry without a campaign leaves no dangling dot after its source.
 */
const InquiryCard = ({ inquiry, onOpen }: { inquiry: Inquiry; onOpen: () => void }) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex items-center justify-between gap-3">
      <RowName onClick={onOpen} className="font-medium">
        {inquiry.contact_name}
      </RowName>
      <Status status={inquiry.status} />
    </div>
    <span className="truncate">{inquiry.company_name}</span>
    <span className="truncate text-muted-foreground text-xs">
      {[inquiryTypeLabel(inquiry.inquiry_type), inquiry.source || '官网', inquiry.campaign_slug]
        .filter(Boolean)
        .join(' · ')}
    </span>
  </div>
)

export default function BusinessInquiriesPage() {
  const [status, setStatus] = useState<InquiryStatus | 'all'>('all')
  const [type, setType] = useState<InquiryType | 'all'>('all')
  const [page, setPage] = useState(1)
  // Only what narrows the list is sent: status 'new' with all types on page 1 gives { status:
  // 'new' } and nothing else. Spreading false adds no key.
  const list = useAdminInquiries({
    ...(status !== 'all' && { status }),
    ...(type !== 'all' && { inquiry_type: type }),
    ...(page > 1 && { page }),
  })
  const followUp = useFollowUp()
  const { selected, open } = followUp
  const { data } = list
  const first = data?.inquiries[0]
  // Has no dependency list, so it runs after each render and does nothing while something is
  // selected. It opens the first inquiry when the first answer arrives, and would do so again if
  // the selection became empty. With nothing selected there is no note to ask about, hence open
  // and not select.
  useEffect(() => {
    if (!selected && first) open(first)
  })
  // Wraps a setter so that a new filter also leads back to the first page: someone on page 3 might
  // otherwise ask for a page the narrower list doesn't have. React batches both updates, so no
  // query goes out with the new filter and the old page. The comma after Value keeps the type
  // parameter from being parsed as a JSX tag.
  const fromStart =
    <Value,>(set: (value: Value) => void) =>
    (value: Value) => {
      set(value)
      setPage(1)
    }
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar>
        <FilterChoice label="状态筛选" short="状态" value={status} options={statuses} onChange={fromStart(setStatus)} />
        <FilterChoice label="需求类型" value={type} options={types} onChange={fromStart(setType)} />
      </FilterBar>
      {!data && (
        <ListState list={list} what="合作需求" loading={<LoadingIndicator size="large" className="h-60" />}>
          {() => null}
        </ListState>
      )}
      {/* Hidden and not taken away, so that a half-typed note outlives a change of filters. */}
      <div hidden={!data} className={cn('grid grid-cols-1 gap-3', selected && 'xl:grid-cols-[minmax(0,1fr)_26rem]')}>
        <Card className="self-start">
          <DataTable
            label="合作需求"
            list={listed(data?.inquiries ?? [])}
            columns={columns}
            keyOf={({ id }) => id}
            onOpen={followUp.select}
            openKey={selected?.id}
            card={(inquiry) => <InquiryCard inquiry={inquiry} onOpen={() => followUp.select(inquiry)} />}
            empty="暂无合作需求"
          />
          <ListFoot list={data} unit="条需求" onPageChange={setPage} />
        </Card>
        <InquiryDetail {...followUp} />
      </div>
    </PageContainer>
  )
}
