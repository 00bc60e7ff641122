import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { Fragment, type ReactNode, useState } from 'react'
import { Link, useNavigate, useParams } from 'react-router'
import { bookFamilies } from '#client/core/books.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useTabTitle } from '#client/shell/tabs/tab-context.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { BackArrow } from '#client/ui/back-arrow.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { type BusinessVatInvoice, belongsInBooks } from '#domain/banking/invoices/invoice.ts'
import { classifyError } from '#domain/failures.ts'
import { toCents } from '#domain/money.ts'
import { ConfirmedPayments } from '../settlement/confirmed-payments.tsx'
import { useBusinessVatInvoice } from './invoice-data.ts'
import { AmountsCard, BasicsCard, PartyCard } from './invoice-facts.tsx'
import { InvoiceOriginalCard } from './original-card.tsx'
import { useAskedBooking } from './supplier-question.tsx'
import { VoidInvoiceButton } from './void-invoices.tsx'

const InvoiceEntryForm = lazyPart(async () => (await import('./entry-form.tsx')).InvoiceEntryForm)

const crossYearAdvice =
  '这是一张跨会计年度红字发票。系统不会自动生成凭证或改写原年度报表；请先核对本期增值税申报、重开蓝票（如有）和业务依据，再在更正工作流中确定是前期差错还是当期调整。'

export default function BusinessVatInvoiceDetailPage() {
  const { id } = useParams()
  const invoice = useBusinessVatInvoice(id)
  // The end of a long number tells invoices apart.
  useTabTitle(invoice.data && `发票 ${invoice.data.invoice_number.slice(-8)}`)
  const isMissing = invoice.data === undefined && classifyError(invoice.error) === 'NOT_FOUND'
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      {isMissing ? (
        <>
          <Header />
          <Alert variant="destructive">
            <WarningIcon aria-hidden />
            <AlertDescription>发票不存在</AlertDescription>
          </Alert>
        </>
      ) : (
        <ListState list={invoice} what="发票" loading={<LoadingSkeleton variant="detail" />}>
          {(invoice) => <InvoiceDetails invoice={invoice} />}
        </ListState>
      )}
    </PageContainer>
  )
}

interface HeaderProps {
  number?: string
  children?: ReactNode
}

function Header({ number, children }: HeaderProps) {
  const navigate = useNavigate()
  return (
    <div className="flex min-w-0 flex-wrap items-center justify-between gap-x-3 gap-y-2">
      <div className="flex min-w-0 items-center gap-2">
        <BackArrow label="返回发票台账" onClick={() => void navigate('/invoices')} />
        {number && (
          <>
            <FileTextIcon aria-hidden className="size-5 shrink-0 text-muted-foreground" />
            <h2 className="break-all font-semibold text-base tabular-nums">{number}</h2>
          </>
        )}
      </div>
      {children}
    </div>
  )
}

function InvoiceDetails({ invoice }: { invoice: BusinessVatInvoice }) {
  const { may, hasPermission } = usePermissions()
  const [isEditing, setEditing] = useState(false)
  const isFree = invoice.linked_entries.length === 0
  const isBookable = isFree && belongsInBooks(invoice) && !invoice.is_cross_year_reversal
  const isChangeable = isFree && invoice.status === 'normal'
  // Red ones only come in files, and can't be typed.
  const isRed = toCents(invoice.amount_excl_tax) < 0n
  if (isEditing) return <InvoiceEntryForm invoice={invoice} onClose={() => setEditing(false)} />
  return (
    <>
      <Header number={invoice.invoice_identifier || invoice.invoice_number}>
        <div className="flex flex-wrap gap-2">
          {isChangeable && may(businessVatInvoicesApi.void) && <VoidInvoiceButton {...invoice} />}
          {isChangeable && !isRed && may(businessVatInvoicesApi.update) && (
            <Button type="button" variant="outline" onClick={() => setEditing(true)}>
              编辑
            </Button>
          )}
          {isBookable && may(businessVatInvoicesApi.createEntry) && <CreateEntryButton id={invoice.id} />}
        </div>
      </Header>
      {invoice.is_cross_year_reversal && (
        <Alert>
          <WarningIcon aria-hidden className="text-warning" />
          <AlertDescription>{crossYearAdvice}</AlertDescription>
        </Alert>
      )}
      <LinkedEntries entries={invoice.linked_entries} />
      <ConfirmedPayments of={{ invoice_id: invoice.id }} />
      <div className="@container">
        <div className="grid grid-cols-1 gap-3 @min-2xl:grid-cols-2">
          <BasicsCard invoice={invoice} />
          <AmountsCard invoice={invoice} />
          <PartyCard title="销方信息" invoice={invoice} party="seller" />
          <PartyCard title="购方信息" invoice={invoice} party="buyer" />
        </div>
      </div>
      <InvoiceOriginalCard
        invoiceId={invoice.id}
        url={invoice.attachment_url}
        canManage={hasPermission('invoices:configure')}
        status={invoice.status}
      />
    </>
  )
}

function CreateEntryButton({ id }: { id: string }) {
  const booking = useWrite(businessVatInvoicesApi.createEntry, {
    action: '生成凭证',
    done: '凭证已生成',
    more: ({ entry_number, journal_entry_id }) => `凭证号：${entry_number || journal_entry_id}`,
    refreshes: bookFamilies,
  })
  const asked = useAskedBooking([id], (supplier_accounts) =>
    booking.mutateAsync({ params: { id }, body: { supplier_accounts } }),
  )
  const isPending = booking.isPending || asked.isPending
  return (
    <>
      <Button type="button" disabled={isPending} onClick={asked.start}>
        {isPending && <LoadingIndicator label="正在生成凭证" />}
        {isPending ? '生成中...' : '生成会计凭证'}
      </Button>
      {asked.question}
    </>
  )
}

const LinkedEntries = ({ entries }: { entries: BusinessVatInvoice['linked_entries'] }) =>
  entries.length > 0 && (
    <Card className="flex items-start gap-2 px-table-cell-x py-2.5 text-sm">
      <CheckCircleIcon aria-hidden className="mt-0.5 size-icon shrink-0 text-success" />
      <p>
        已关联会计凭证（{entries.length}）：
        {entries.map(({ entry_id, entry_number }, place) => (
          <Fragment key={entry_id}>
            {place > 0 && '、'}
            <Link
              to={`/journal-entries?id=${entry_id}`}
              className="focus-ring rounded-button text-primary underline-offset-4 hover:underline"
            >
              {entry_number || entry_id}
            </Link>
          </Fragment>
        ))}
      </p>
    </Card>
  )
