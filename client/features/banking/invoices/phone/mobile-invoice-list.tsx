import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { Link, useLocation, useParams, useSearchParams } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { PagedCard } from '#client/shell/phone/paged-card.tsx'
import { useLinkedFilter } from '#client/shell/phone/use-linked-filter.ts'
import { useVisit } from '#client/shell/phone/use-visit.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { ListBesideDetail } from '#client/ui/list-beside-detail.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { pixelsOf, useVirtualRows } from '#client/ui/virtual-rows.ts'
import { type BusinessVatInvoice, InvoiceDirectionLabels } from '#domain/banking/invoices/invoice.ts'
import { formatAmount, formatCount } from '#domain/money.ts'
import { ForeignCompanyNotice, isForeign } from '../../foreign-company-notice.tsx'
import { useBusinessVatInvoices } from '../invoice-data.ts'
import { InvoiceDirectionFilters } from '../invoice-filters.ts'
import { counterpartyOf, InvoiceStatusBadge, rateOf } from '../invoice-looks.tsx'
import { MobileInvoiceDetail } from './mobile-invoice-detail.tsx'

const detail = '/invoices/detail'

/** The list and its open invoice: one page, so that the list keeps its place. */
export default function MobileInvoicePage() {
  const company = useWorkspace().currentWorkspace
  const { pathname } = useLocation()
  const [parameters] = useSearchParams()
  const named = useParams().id ?? parameters.get('id')
  const openId = named ?? (pathname === detail ? '' : undefined)
  const visit = useVisit(openId !== undefined)
  if (company && isForeign(company))
    return (
      <PageContainer className="max-w-xl">
        <ForeignCompanyNotice />
      </PageContainer>
    )
  return (
    <ListBesideDetail
      key={visit}
      list={<MobileInvoiceList openId={openId} />}
      detail={openId !== undefined && <MobileInvoiceDetail key={openId} id={openId} />}
      hint={['选择左侧的发票查看详情', '可在此查看并上传发票原件']}
    />
  )
}

function MobileInvoiceList({ openId }: { openId: string | undefined }) {
  const [direction, setDirection] = useLinkedFilter('direction', InvoiceDirectionFilters, 'all')
  const list = useBusinessVatInvoices(direction === 'all' ? {} : { direction })
  return (
    <PageContainer className="grid max-w-xl grid-cols-1 content-start gap-2.5">
      <FilterTabs
        isStrip
        label="发票方向"
        value={direction}
        options={InvoiceDirectionFilters}
        onChange={setDirection}
      />
      <PagedCard
        list={list}
        what="发票"
        empty="暂无发票记录"
        head={
          <p className="flex min-h-8 items-center border-b bg-sidebar px-3 text-muted-foreground text-xs tabular-nums">
            {list.total !== undefined && `共 ${formatCount(list.total)} 条记录`}
          </p>
        }
      >
        {(invoices) => <InvoiceRows invoices={invoices} openId={openId} />}
      </PagedCard>
    </PageContainer>
  )
}

/** In rem, as its class says. */
const rowHeight = 5.75

interface InvoiceRowsProps {
  invoices: readonly BusinessVatInvoice[]
  openId: string | undefined
}

function InvoiceRows({ invoices, openId }: InvoiceRowsProps) {
  const { body, shown, before, after } = useVirtualRows<HTMLUListElement>(invoices.length, pixelsOf(rowHeight))
  return (
    <ul ref={body} aria-label="发票" style={{ paddingTop: before, paddingBottom: after }}>
      {shown.map((index) => {
        const invoice = invoices[index]
        return (
          invoice && (
            <li key={invoice.id}>
              <InvoiceRow invoice={invoice} isOpen={invoice.id === openId} />
            </li>
          )
        )
      })}
    </ul>
  )
}

/** Whom it is from or for, and how much: the number comes below, since nobody knows an invoice by it. */
function InvoiceRow({ invoice, isOpen }: { invoice: BusinessVatInvoice; isOpen: boolean }) {
  const { id, direction, status, issue_date, amount_incl_tax, tax_amount, tax_rate } = invoice
  const isBesideRecord = useLocation().pathname === detail
  const partner = counterpartyOf(invoice)
  const total = formatAmount(amount_incl_tax)
  return (
    <Link
      to={`${detail}?id=${encodeURIComponent(id)}`}
      replace={isBesideRecord}
      aria-label={`${partner}，${total}`}
      aria-current={isOpen || undefined}
      className="focus-ring flex h-23 items-center gap-2 border-b pr-2 pl-3 -outline-offset-2 active:bg-accent aria-[current]:bg-primary/6"
    >
      <span className="grid min-w-0 flex-1 grid-cols-1 gap-1">
        <span className="flex items-baseline gap-2 text-base">
          <span className="min-w-0 flex-1 truncate font-medium">{partner}</span>
          <AmountText amount={total} className="font-medium" />
        </span>
        <span className="flex items-center gap-2 text-muted-foreground text-xs tabular-nums">
          <span className="min-w-0 flex-1 truncate">{invoice.invoice_identifier || invoice.invoice_number}</span>
          <span>{momentText(issue_date, 'day')}</span>
        </span>
        <span className="flex items-center gap-2 whitespace-nowrap text-muted-foreground text-xs tabular-nums">
          <ToneBadge tone={direction === 'output' ? 'info' : 'neutral'}>{InvoiceDirectionLabels[direction]}</ToneBadge>
          <InvoiceStatusBadge status={status} />
          <span className="ml-auto">税额 {formatAmount(tax_amount)}</span>
          <span className="truncate">税率 {rateOf(tax_rate)}</span>
        </span>
      </span>
      <CaretRightIcon aria-hidden className="size-4 shrink-0 text-muted-foreground" />
    </Link>
  )
}
