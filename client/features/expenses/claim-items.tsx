import { Table, TableBody, TableCell, TableFooter, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { ExpenseClaimDetail, ExpenseClaimItem } from '#domain/expenses/api.ts'
import { formatClaimAmount } from '#domain/expenses/claim.ts'
import { ClaimFile } from './claim-looks.tsx'

/** Its lines with the invoices that approvers have to see. */
export function ClaimItems({ claim }: { claim: ExpenseClaimDetail }) {
  const Items = useIsMobile() ? ItemCards : ItemTable
  return (
    <section className="grid min-w-0 grid-cols-1 gap-2">
      <h3 className="font-medium text-sm">费用明细</h3>
      <Items {...claim} />
    </section>
  )
}

const Files = ({ attachment_urls: urls }: ExpenseClaimItem) =>
  urls.length > 0 && (
    <ul aria-label="附件" className="flex flex-wrap gap-x-3 gap-y-1">
      {urls.map((url, place) => (
        <li key={url}>
          <ClaimFile url={url} name={urls.length > 1 ? `发票附件 ${place + 1}` : '发票附件'} />
        </li>
      ))}
    </ul>
  )

const ItemTable = ({ items, total_amount, currency }: ExpenseClaimDetail) => (
  <div className="overflow-hidden rounded-card border">
    <Table aria-label="费用明细" className="table-fixed">
      <TableHeader>
        <TableRow>
          <TableHead className="w-28">日期</TableHead>
          <TableHead className="w-28">类别</TableHead>
          <TableHead>描述</TableHead>
          <TableHead className="w-48">发票号</TableHead>
          <TableHead className="w-36 text-right">金额</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {items.map((item) => (
          <TableRow key={item.id}>
            <TableCell className="align-top">{item.expense_date}</TableCell>
            <TableCell isRowName className="align-top">
              {item.category_name || '-'}
            </TableCell>
            <TableCell className="align-top">
              <span className="block truncate" title={item.description ?? undefined}>
                {item.description || '-'}
              </span>
              <Files {...item} />
            </TableCell>
            <TableCell className="truncate align-top tabular-nums">{item.invoice_number || '-'}</TableCell>
            <TableCell className="text-right align-top tabular-nums">
              {formatClaimAmount(item.amount, currency)}
            </TableCell>
          </TableRow>
        ))}
      </TableBody>
      <TableFooter>
        <TableRow>
          <TableCell colSpan={4}>合计</TableCell>
          <TableCell className="text-right tabular-nums">{formatClaimAmount(total_amount, currency)}</TableCell>
        </TableRow>
      </TableFooter>
    </Table>
  </div>
)

const ItemCards = ({ items, total_amount, currency }: ExpenseClaimDetail) => (
  <ul aria-label="费用明细" className="rounded-card border text-sm">
    {items.map((item) => (
      <li key={item.id} className="grid grid-cols-1 gap-1 border-b p-3">
        <p className="flex justify-between gap-3">
          <span className="min-w-0 break-words font-medium">{item.description || item.category_name}</span>
          <span className="shrink-0 tabular-nums">{formatClaimAmount(item.amount, currency)}</span>
        </p>
        <p className="flex flex-wrap gap-x-3 text-muted-foreground text-xs">
          <span>{item.expense_date}</span>
          <span>{item.category_name}</span>
          {item.invoice_number && <span className="break-all">发票号 {item.invoice_number}</span>}
        </p>
        <Files {...item} />
      </li>
    ))}
    <li className="flex justify-between gap-3 p-3 font-semibold">
      <span>合计</span>
      <span className="tabular-nums">{formatClaimAmount(total_amount, currency)}</span>
    </li>
  </ul>
)
