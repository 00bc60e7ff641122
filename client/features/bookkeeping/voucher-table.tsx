import { memo } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type MemberPermissionFlags, usePermissions } from '#client/core/workspace/permissions.ts'
import { SelectAllCheckbox } from '#client/ui/batch-selection.tsx'
import { Card } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { cn } from '#client/ui/cn.ts'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { useVirtualRows } from '#client/ui/virtual-rows.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { formatDateValue } from '#domain/dates.ts'
import { formatAmount } from '#domain/money.ts'
import { VoucherSourceBadge, VoucherStatusBadge } from './voucher-badges.tsx'
import { isBatchSelectableVoucher, RowActions, summarizeLineAccounts, type VouchersProps } from './voucher-row.tsx'

const rowHeight = 45

/** Where there is no room for these columns, the accounts stand below the summary: amount and state must be in sight. */
const wideOnly = '@max-[59rem]:hidden'

const Spacer = ({ height }: { height: number }) =>
  height > 0 && (
    <tr aria-hidden>
      <td style={{ height }} />
    </tr>
  )

export function VoucherTable({ entries, selection, pending, onAction }: VouchersProps) {
  const currency = useBookCurrency()
  const permissions = usePermissions()
  const { body, shown, before, after } = useVirtualRows<HTMLTableSectionElement>(entries.length, rowHeight)
  return (
    <Card className="@container max-md:border-0 max-md:shadow-none">
      {/* Fixed widths: the rows in view must not move the columns while the list scrolls. */}
      <Table aria-rowcount={entries.length + 1} className="min-w-[44rem] table-fixed max-md:min-w-[44rem]">
        <TableHeader>
          <TableRow>
            <TableHead className="w-10">
              <SelectAllCheckbox
                allSelected={selection.allSelected}
                someSelected={selection.someSelected}
                disabled={selection.selectableCount === 0}
                onToggleAll={selection.toggleAll}
              />
            </TableHead>
            <TableHead className="w-32">凭证号</TableHead>
            <TableHead className="w-16">日期</TableHead>
            <TableHead>摘要</TableHead>
            <TableHead className={cn('w-25', wideOnly)}>来源</TableHead>
            <TableHead className={cn('w-[9%] min-[90rem]:w-[11%]', wideOnly)}>借方科目</TableHead>
            <TableHead className={cn('w-[9%] min-[90rem]:w-[11%]', wideOnly)}>贷方科目</TableHead>
            <TableHead className="w-31 text-right">金额</TableHead>
            <TableHead className="w-20">状态</TableHead>
            <TableHead className="w-29 text-right xl:w-39">操作</TableHead>
          </TableRow>
        </TableHeader>
        <TableBody ref={body}>
          <Spacer height={before} />
          {shown.map((index) => {
            const entry = entries[index]
            return (
              entry && (
                <VoucherRow
                  key={entry.id}
                  index={index}
                  entry={entry}
                  currency={currency}
                  permissions={permissions}
                  isSelected={selection.selectedIds.has(entry.id)}
                  onSelect={selection.toggle}
                  pending={pending}
                  onAction={onAction}
                />
              )
            )
          })}
          <Spacer height={after} />
        </TableBody>
      </Table>
    </Card>
  )
}

interface VoucherRowProps extends Pick<VouchersProps, 'pending' | 'onAction'> {
  index: number
  entry: JournalEntry
  currency: string
  permissions: MemberPermissionFlags
  isSelected: boolean
  onSelect: (id: string, tick: boolean) => void
}

const VoucherRow = memo(function VoucherRow({
  index,
  entry,
  currency,
  permissions,
  isSelected,
  onSelect,
  pending,
  onAction,
}: VoucherRowProps) {
  const debit = summarizeLineAccounts(entry, 'debit_amount')
  const credit = summarizeLineAccounts(entry, 'credit_amount')
  return (
    <TableRow aria-rowindex={index + 2} data-state={isSelected ? 'selected' : undefined}>
      <TableCell>
        <Checkbox
          aria-label={`选择凭证 ${entry.entry_number}`}
          disabled={!isBatchSelectableVoucher(entry)}
          checked={isSelected}
          onCheckedChange={(tick) => onSelect(entry.id, tick === true)}
        />
      </TableCell>
      <TableCell className="whitespace-nowrap font-medium tabular-nums">
        <button
          type="button"
          className="focus-ring rounded-button underline-offset-4 hover:underline"
          onClick={() => onAction('view', entry)}
        >
          {entry.entry_number}
        </button>
      </TableCell>
      <TableCell className="whitespace-nowrap tabular-nums">{formatDateValue(entry.entry_date, 'MM-dd')}</TableCell>
      <TableCell className="truncate @max-[59rem]:py-0 @max-[59rem]:leading-tight" title={entry.description}>
        {entry.description || '-'}
        <span
          className="block truncate text-muted-foreground text-xs @min-[59rem]:hidden"
          title={`借 ${debit} / 贷 ${credit}`}
        >
          借 {debit} / 贷 {credit}
        </span>
      </TableCell>
      <TableCell className={wideOnly}>
        <VoucherSourceBadge source={entry.source_type} />
      </TableCell>
      <TableCell className={cn('truncate', wideOnly)} title={debit}>
        {debit}
      </TableCell>
      <TableCell className={cn('truncate', wideOnly)} title={credit}>
        {credit}
      </TableCell>
      <TableCell className="whitespace-nowrap text-right tabular-nums">
        {formatAmount(entry.total_debit, currency)}
      </TableCell>
      <TableCell>
        <VoucherStatusBadge status={entry.status} />
      </TableCell>
      <TableCell>
        <RowActions {...{ entry, permissions, pending, onAction }} />
      </TableCell>
    </TableRow>
  )
})
