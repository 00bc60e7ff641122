import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { RecordState } from '#client/shell/phone/record-state.tsx'
import { goBackTo } from '#client/shell/phone/way-back.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { type BusinessVatInvoice, InvoiceDirectionLabels } from '#domain/banking/invoices/invoice.ts'
import { formatAmount } from '#domain/money.ts'
import { useBusinessVatInvoice } from '../invoice-data.ts'
import { InvoiceStatusBadge, ratesOf } from '../invoice-looks.tsx'
import { Original, UploadButtons, whatIsMissing } from '../original-card.tsx'
import { InvoiceTypeLabels } from './invoice-words.ts'

export function MobileInvoiceDetail({ id }: { id: string }) {
  const navigate = useNavigate()
  const invoice = useBusinessVatInvoice(id)
  return (
    <RecordState
      record={invoice}
      entity="发票"
      id={id}
      requestPath={invoice.requestPath ?? undefined}
      onBack={() => goBackTo('/invoices', navigate)}
    >
      {(data) => <Invoice invoice={data} />}
    </RecordState>
  )
}

function Invoice({ invoice }: { invoice: BusinessVatInvoice }) {
  const { direction, status, invoice_type, linked_entries, remarks, reversed_by_number } = invoice
  const [voucher] = linked_entries
  return (
    <PageContainer className="flex min-h-full max-w-2xl flex-col gap-2.5">
      <Card className="grid grid-cols-1 gap-0.5 p-3">
        <p className="flex flex-wrap items-center gap-x-2 text-base">
          <span className="font-semibold">{InvoiceDirectionLabels[direction]}发票</span>
          <span className="flex-1 whitespace-nowrap text-muted-foreground text-sm">
            {InvoiceTypeLabels[invoice_type] ?? invoice_type}
          </span>
          <InvoiceStatusBadge status={status} />
        </p>
        <p className="flex flex-wrap justify-between gap-x-3 text-muted-foreground text-sm tabular-nums">
          <span className="break-all">{invoice.invoice_identifier || invoice.invoice_number}</span>
          <span>开票日期：{invoice.issue_date}</span>
        </p>
      </Card>
      {direction === 'output' && <Party title="购买方信息" invoice={invoice} party="buyer" />}
      <Party title="销售方信息" invoice={invoice} party="seller" />
      <Facts title="金额明细">
        <FactLine name="不含税金额">{formatAmount(invoice.amount_excl_tax)}</FactLine>
        <FactLine name="税率">{ratesOf(invoice)}</FactLine>
        <FactLine name="税额">{formatAmount(invoice.tax_amount)}</FactLine>
        <FactLine name="价税合计" isTotal>
          <span className="font-semibold text-xl">{formatAmount(invoice.amount_incl_tax)}</span>
        </FactLine>
      </Facts>
      <OriginalCard invoice={invoice} />
      {voucher && (
        <Facts title="关联凭证">
          <FactLine name={voucher.entry_number || '未编号'}>{voucher.entry_date}</FactLine>
        </Facts>
      )}
      {remarks && (
        <Facts title="备注">
          <p className="whitespace-pre-line break-words">{remarks}</p>
        </Facts>
      )}
      {status === 'reversed' && <Facts title="已冲红">{reversed_by_number && `冲红凭证：${reversed_by_number}`}</Facts>}
    </PageContainer>
  )
}

const Facts = ({ title, children }: { title: string; children: ReactNode }) => (
  <Card className="p-3">
    <h2 className="font-semibold text-base">{title}</h2>
    <dl className="mt-1.5 grid grid-cols-1 gap-1.5 text-sm tabular-nums empty:hidden">{children}</dl>
  </Card>
)

interface PartyProps {
  title: string
  invoice: BusinessVatInvoice
  party: 'buyer' | 'seller'
}

function Party({ title, invoice, party }: PartyProps) {
  const facts: readonly [string, string | null][] = [
    ['税号', invoice[`${party}_tax_number`]],
    ['地址', invoice[`${party}_address`]],
    ['银行', invoice[`${party}_bank`]],
  ]
  return (
    <Facts title={title}>
      <FactLine name="名称">{invoice[`${party}_name`] || '--'}</FactLine>
      {facts.map(
        ([name, value]) =>
          value && (
            <FactLine key={name} name={name}>
              {value}
            </FactLine>
          ),
      )}
    </Facts>
  )
}

const fact = '这张发票只有结构化数据，没有对应的原件文件，所以无法预览。'

function OriginalCard({ invoice: { id, status, attachment_url: url } }: { invoice: BusinessVatInvoice }) {
  const mayManage = usePermissions().hasPermission('invoices:configure')
  const isNormal = status === 'normal'
  return (
    <Card className="grid grid-cols-1 gap-2.5 p-3 text-sm">
      <h2 className="flex items-center justify-between font-semibold text-base">
        发票原件
        <ToneBadge tone={url ? 'neutral' : 'destructive'} className="font-normal">
          {url ? '已上传' : '未上传'}
        </ToneBadge>
      </h2>
      {url ? (
        <Original url={url} />
      ) : (
        <p className="text-muted-foreground">{whatIsMissing(isNormal, mayManage, fact)}</p>
      )}
      {mayManage && isNormal && <UploadButtons invoiceId={id} hasOriginal={url !== null} album="相册" />}
    </Card>
  )
}
