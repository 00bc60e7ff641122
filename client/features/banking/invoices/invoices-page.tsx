import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { useState } from 'react'
import { useNavigate, useSearchParams } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { BatchSelectionBar, useBatchSelection } from '#client/ui/batch-selection.tsx'
import { Card, TableBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { DataTable, type EmptyRows } from '#client/ui/data-table.tsx'
import { DateRangePresetSelect } from '#client/ui/date-range-preset-select.tsx'
import { FilterBar, FilterDay, FilterSearch } from '#client/ui/filter-bar.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { useHasCards } from '#client/ui/page-place.tsx'
import { useDebouncedValue } from '#client/ui/use-debounced-value.ts'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { type BusinessVatInvoice, belongsInBooks } from '#domain/banking/invoices/invoice.ts'
import { ForeignCompanyNotice, isForeign } from '../foreign-company-notice.tsx'
import { BatchVouchersButton } from './batch-vouchers-button.tsx'
import { type InvoiceQuery, useBusinessVatInvoices } from './invoice-data.ts'
import { InvoiceDirectionFilters, type InvoiceFilters, useInvoiceFilters } from './invoice-filters.ts'
import { InvoiceCard, invoiceColumns } from './invoice-table.tsx'
import { RegisterActions } from './register-actions.tsx'
import { VoidInvoicesButton } from './void-invoices.tsx'

const VatInvoiceImportDialog = lazyPart(async () => (await import('./import-dialog.tsx')).VatInvoiceImportDialog)

const noInvoices: BusinessVatInvoice[] = []

/** Whether a voucher can be made for it together with others. */
const isEntryCandidate = (invoice: BusinessVatInvoice): boolean =>
  !invoice.has_entry && belongsInBooks(invoice) && !invoice.is_cross_year_reversal

const queryOf = ({ direction, days }: InvoiceFilters, search: string): InvoiceQuery => ({
  direction: direction === 'all' ? undefined : direction,
  search: search.trim() || undefined,
  date_from: days.startDate || undefined,
  date_to: days.endDate || undefined,
})

/** The phone application names an invoice as a parameter. */
export default function BusinessVatInvoicesPage() {
  const [parameters] = useSearchParams()
  const company = useWorkspace().currentWorkspace
  const id = parameters.get('id')
  if (id) return <TabRedirect to={`/invoices/${encodeURIComponent(id)}`} />
  if (!company || !isForeign(company)) return <InvoiceRegister />
  return (
    <PageContainer>
      <ForeignCompanyNotice />
    </PageContainer>
  )
}

function InvoiceRegister() {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const hasCards = useHasCards()
  const { filters, change } = useInvoiceFilters()
  const query = queryOf(filters, useDebouncedValue(filters.search))
  const list = useBusinessVatInvoices(query)
  const selection = useBatchSelection(list.data ?? noInvoices, isEntryCandidate)
  const [isImporting, setImporting] = useState(false)

  const openImport = () => setImporting(true)
  const emptyRegister = useEmptyRegister(openImport)
  const open = ({ id }: BusinessVatInvoice) => void navigate(`/invoices/${id}`)
  const actions = <RegisterActions query={query} isEmpty={!list.data?.length} onImport={openImport} />
  const mayBook = may(businessVatInvoicesApi.batchCreateEntries)
  const isFiltered = Object.values(query).some(Boolean)
  return (
    <PageContainer className="grid grid-cols-1 gap-3 max-md:gap-2.5">
      <div className="@container">
        <div className="flex flex-wrap items-center justify-between gap-x-3 gap-y-2">
          <FilterTabs
            label="发票方向"
            value={filters.direction}
            options={InvoiceDirectionFilters}
            onChange={(direction) => change({ direction })}
          />
          {!hasCards && actions}
        </div>
      </div>
      <InvoiceFilterBar filters={filters} onChange={change} actions={hasCards && actions} />
      <Card>
        {list.total !== undefined && list.total > 0 && (
          <TableBar>
            <span
              className={cn(
                'text-muted-foreground tabular-nums max-md:order-last',
                // Its place is taken by what clears the selection.
                selection.selectedCount > 0 && 'max-md:hidden',
              )}
            >
              共 {list.total} 条记录
            </span>
            {mayBook && (
              <BatchSelectionBar selection={selection}>
                {may(businessVatInvoicesApi.void) && (
                  <VoidInvoicesButton invoices={selection.selectedItems} onDone={selection.clear} />
                )}
                <BatchVouchersButton ids={selection.selectedItems.map(({ id }) => id)} onDone={selection.clear} />
              </BatchSelectionBar>
            )}
          </TableBar>
        )}
        <DataTable
          label="发票列表"
          what="发票"
          list={list}
          columns={invoiceColumns}
          currency="CNY"
          keyOf={({ id }) => id}
          selection={
            mayBook
              ? {
                  rows: selection,
                  labelOf: ({ invoice_number }) => `选择发票 ${invoice_number}`,
                  isSelectable: isEntryCandidate,
                }
              : undefined
          }
          onOpen={open}
          cardHeight={88}
          card={(invoice) => <InvoiceCard invoice={invoice} onOpen={() => open(invoice)} />}
          empty={isFiltered ? '没有符合当前筛选条件的发票。' : emptyRegister}
        />
        {list.hasMore && (
          <MoreBelow
            key={`${list.data?.length} ${list.isReading}`}
            what="发票"
            hasFailed={list.hasFailedBelow}
            onReach={list.loadMore}
          />
        )}
      </Card>
      {isImporting && <VatInvoiceImportDialog onClose={() => setImporting(false)} />}
    </PageContainer>
  )
}

interface FilterProps {
  onChange: (changes: Partial<InvoiceFilters>) => void
}

interface InvoiceFilterBarProps extends FilterProps {
  filters: InvoiceFilters
  actions: React.ReactNode
}

function InvoiceFilterBar({ filters: { search, days }, onChange, actions }: InvoiceFilterBarProps) {
  const today = useToday()
  return (
    <FilterBar
      className="max-md:order-first"
      search={
        <FilterSearch placeholder="搜索客户/供应商名称..." value={search} onChange={(search) => onChange({ search })} />
      }
      actions={actions}
    >
      <FilterDay
        label="开票日期（起）"
        className="w-37 @min-filter-names:w-54"
        value={days.startDate}
        onChange={(startDate) => onChange({ days: { ...days, startDate } })}
      />
      <FilterDay
        label="开票日期（止）"
        className="w-37 @min-filter-names:w-54"
        value={days.endDate}
        onChange={(endDate) => onChange({ days: { ...days, endDate } })}
      />
      <DateRangePresetSelect {...days} today={today} onChange={(days) => onChange({ days })} />
    </FilterBar>
  )
}

function useEmptyRegister(onImport: () => void): EmptyRows {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const mayEnter = may(businessVatInvoicesApi.create)
  return {
    icon: InvoiceIcon,
    title: '暂无发票记录',
    description: '开始记录企业的增值税发票，建立完整的发票台账。您可以手动录入或批量导入。',
    ...(mayEnter && {
      action: { label: '录入发票', onClick: () => void navigate('/invoices/new') },
      secondaryAction: { label: '批量导入', onClick: onImport },
    }),
  }
}
