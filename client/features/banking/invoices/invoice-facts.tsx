import type { ReactNode } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { FactLine } from '#client/ui/fact.tsx'
import { type BusinessVatInvoice, InvoiceTypeOptions } from '#domain/banking/invoices/invoice.ts'
import { formatAmount } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { DirectionBadge, InvoiceStatusBadge } from './invoice-looks.tsx'

const typeLabel = labelIn(InvoiceTypeOptions, '')

interface FactsProps {
  title: string
  badges?: ReactNode
  children: ReactNode
}

const Facts = ({ title, badges, children }: FactsProps) => (
  <Card>
    <CardBar title={title}>{badges}</CardBar>
    <dl className="grid gap-2 px-table-cell-x py-3 text-sm">{children}</dl>
  </Card>
)

interface InvoiceProps {
  invoice: BusinessVatInvoice
}

export const BasicsCard = ({ invoice }: InvoiceProps) => (
  <Facts
    title="基本信息"
    badges={
      <span className="flex gap-2">
        <DirectionBadge {...invoice} />
        <InvoiceStatusBadge {...invoice} />
      </span>
    }
  >
    <FactLine name="发票类型">{typeLabel(invoice.invoice_type)}</FactLine>
    <FactLine name="发票号码">
      <span className="break-all font-mono">{invoice.invoice_identifier || invoice.invoice_number}</span>
    </FactLine>
    <FactLine name="开票日期">{invoice.issue_date}</FactLine>
    {invoice.remarks && (
      <FactLine name="备注">
        <span className="whitespace-pre-line">{invoice.remarks}</span>
      </FactLine>
    )}
  </Facts>
)

export const AmountsCard = ({ invoice }: InvoiceProps) => (
  <Facts title="金额信息">
    <FactLine name="不含税金额">
      <AmountText amount={formatAmount(invoice.amount_excl_tax)} />
    </FactLine>
    <FactLine name={`税额 (${invoice.tax_rates.map((rate) => `${Number(rate).toFixed(2)}%`).join('、')})`}>
      <AmountText amount={formatAmount(invoice.tax_amount)} />
    </FactLine>
    <FactLine name="价税合计" isTotal>
      <AmountText amount={formatAmount(invoice.amount_incl_tax)} className="font-semibold text-lg" />
    </FactLine>
  </Facts>
)

export const PartyCard = ({ title, invoice, party }: InvoiceProps & { title: string; party: 'seller' | 'buyer' }) => {
  const [taxNumber, address, bank] = [
    invoice[`${party}_tax_number`],
    invoice[`${party}_address`],
    invoice[`${party}_bank`],
  ]
  return (
    <Facts title={title}>
      <FactLine name="名称">{invoice[`${party}_name`]}</FactLine>
      {taxNumber && (
        <FactLine name="纳税人识别号">
          <span className="break-all font-mono">{taxNumber}</span>
        </FactLine>
      )}
      {address && <FactLine name="地址电话">{address}</FactLine>}
      {bank && <FactLine name="开户行及账号">{bank}</FactLine>}
    </Facts>
  )
}
