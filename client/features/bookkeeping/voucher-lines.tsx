import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import type { JournalEntryLine } from '#domain/bookkeeping/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'

export function VoucherLines({ lines }: { lines: readonly JournalEntryLine[] }) {
  const currency = useBookCurrency()
  const amount = (text: string) => (toCents(text) > 0n ? formatAmount(text, currency) : '-')
  if (useIsMobile()) {
    return (
      <ul className="divide-y rounded-card border">
        {lines.map((line) => {
          const isDebit = toCents(line.debit_amount) > 0n
          return (
            <li key={line.id} className="grid gap-0.5 px-3 py-2 text-sm">
              <p className="flex items-baseline gap-2">
                <span className="text-muted-foreground">{isDebit ? '借' : '贷'}</span>
                <span className="min-w-0 flex-1">
                  {line.account.code} {line.account.name}
                  {line.needs_part && <NeedsPart />}
                </span>
                <span className="tabular-nums">{amount(isDebit ? line.debit_amount : line.credit_amount)}</span>
              </p>
              <p className="pl-6 text-muted-foreground text-xs">{line.description}</p>
              {line.transaction_currency && <ForeignAmount line={line} />}
            </li>
          )
        })}
      </ul>
    )
  }
  return (
    <div className="overflow-hidden rounded-card border">
      <Table>
        <TableHeader>
          <TableRow>
            <TableHead>科目代码</TableHead>
            <TableHead>科目名称</TableHead>
            <TableHead>摘要</TableHead>
            <TableHead className="text-right">借方</TableHead>
            <TableHead className="text-right">贷方</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody>
          {lines.map((line) => (
            <TableRow key={line.id}>
              <TableCell className="tabular-nums">{line.account.code || '-'}</TableCell>
              <TableCell isRowName>
                {line.account.name || '-'}
                {line.needs_part && <NeedsPart />}
              </TableCell>
              <TableCell className="max-w-96 break-words">
                {line.description || '-'}
                {line.transaction_currency && <ForeignAmount line={line} />}
              </TableCell>
              <TableCell className="text-right tabular-nums">{amount(line.debit_amount)}</TableCell>
              <TableCell className="text-right tabular-nums">{amount(line.credit_amount)}</TableCell>
            </TableRow>
          ))}
        </TableBody>
      </Table>
    </div>
  )
}

const NeedsPart = () => <span className="block text-warning text-xs">待选明细科目，请编辑凭证</span>

function ForeignAmount({ line }: { line: JournalEntryLine }) {
  const { transaction_debit = '0', transaction_credit = '0', transaction_currency } = line
  const amount = toCents(transaction_debit) || toCents(transaction_credit)
  return (
    <span className="block text-muted-foreground text-xs tabular-nums">
      原币 {formatAmount(amount, transaction_currency)}
    </span>
  )
}
