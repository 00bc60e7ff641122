import { memo, useEffect, useMemo } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { type MemberPermissionFlags, usePermissions } from '#client/core/workspace/permissions.ts'
import { AmountCell } from '#client/ui/amount-cell.tsx'
import { SelectAllCheckbox } from '#client/ui/batch-selection.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { cn } from '#client/ui/cn.ts'
import { momentText } from '#client/ui/moment.tsx'
import { isOnRowItself, Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { useElementWidth } from '#client/ui/use-element-width.ts'
import { pixelsOf, useVirtualRows } from '#client/ui/virtual-rows.ts'
import type { JournalEntry } from '#domain/bookkeeping/api.ts'
import { formatAmount } from '#domain/money.ts'
import { VoucherSourceBadge, VoucherStatusBadge } from './voucher-badges.tsx'
import { isBatchSelectableVoucher, RowActions, summarizeLineAccounts, type VouchersProps } from './voucher-row.tsx'

/**
 * In the size of the letters, with room for eight of a summary. Narrower, the accounts stand below it and the source
 * gives way: amount and state must be in sight.
 */
const fullWidth = 66
/** "1234567.89" */
const shortFigure = 10
const rowHeight = { wide: 2.125, narrow: 2.75 }

const Spacer = ({ height }: { height: number }) =>
  height > 0 && (
    <tr aria-hidden>
      <td style={{ height }} />
    </tr>
  )

/** Not the kit's table: a row has two lines where there is little room, and the list goes on while one scrolls. */
export function VoucherTable({ entries, selection, isBusy, onAction, onRowsShown }: VouchersProps) {
  const currency = useBookCurrency()
  const permissions = usePermissions()
  const { element, width } = useElementWidth<HTMLDivElement>()
  const isWide = width >= pixelsOf(fullWidth)
  const hasLongFigures = useMemo(() => entries.some(({ total_debit }) => total_debit.length > shortFigure), [entries])
  const { body, shown, before, after } = useVirtualRows<HTMLTableSectionElement>(
    entries.length,
    pixelsOf(isWide ? rowHeight.wide : rowHeight.narrow),
  )
  const [first = 0, last = 0] = [shown[0], shown.at(-1)]
  useEffect(() => onRowsShown(first, last), [first, last, onRowsShown])
  return (
    <div ref={element}>
      {/* Fixed widths: the rows in view must not move the columns while the list scrolls. */}
      <Table aria-label="凭证" aria-rowcount={entries.length + 1} className="min-w-[40rem] table-fixed">
        <TableHeader>
          <TableRow>
            <TableHead className="w-10">
              <SelectAllCheckbox selection={selection} />
            </TableHead>
            <TableHead className="w-31">凭证号</TableHead>
            <TableHead className="w-15">日期</TableHead>
            <TableHead>摘要</TableHead>
            {isWide && (
              <>
                <TableHead className="w-30">来源</TableHead>
                <TableHead className="w-29">借方科目</TableHead>
                <TableHead className="w-31">贷方科目</TableHead>
              </>
            )}
            <TableHead className={cn('text-right', hasLongFigures ? 'w-42' : 'w-29')}>金额</TableHead>
            <TableHead className="w-19">状态</TableHead>
            <TableHead className="w-42 mouse:w-30">操作</TableHead>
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
                  isWide={isWide}
                  currency={currency}
                  permissions={permissions}
                  isSelected={selection.selectedIds.has(entry.id)}
                  onSelect={selection.toggle}
                  isBusy={isBusy(entry.id)}
                  onAction={onAction}
                />
              )
            )
          })}
          <Spacer height={after} />
        </TableBody>
      </Table>
    </div>
  )
}

interface VoucherRowProps extends Pick<VouchersProps, 'onAction'> {
  index: number
  entry: JournalEntry
  isWide: boolean
  currency: string
  permissions: MemberPermissionFlags
  isSelected: boolean
  onSelect: (id: string, tick: boolean) => void
  isBusy: boolean
}

const VoucherRow = memo(function VoucherRow({
  index,
  entry,
  isWide,
  currency,
  permissions,
  isSelected,
  onSelect,
  isBusy,
  onAction,
}: VoucherRowProps) {
  const debit = summarizeLineAccounts(entry, 'debit_amount')
  const credit = summarizeLineAccounts(entry, 'credit_amount')
  return (
    <TableRow
      aria-rowindex={index + 2}
      data-state={isSelected ? 'selected' : undefined}
      className="cursor-pointer"
      onClick={(event) => isOnRowItself(event) && onAction('view', entry)}
    >
      <TableCell>
        <Checkbox
          aria-label={`选择凭证 ${entry.entry_number}`}
          disabled={!isBatchSelectableVoucher(entry)}
          checked={isSelected}
          onCheckedChange={(tick) => onSelect(entry.id, tick === true)}
        />
      </TableCell>
      <TableCell isRowName className="whitespace-nowrap tabular-nums">
        <button
          type="button"
          className="focus-ring rounded-button underline-offset-4 hover:underline"
          onClick={() => onAction('view', entry)}
        >
          {entry.entry_number}
        </button>
      </TableCell>
      <TableCell className="whitespace-nowrap text-muted-foreground tabular-nums">
        {momentText(entry.entry_date, 'dayOfYear')}
      </TableCell>
      <TableCell className={cn('truncate', !isWide && 'h-11 py-0 leading-5')} title={entry.description}>
        {entry.description || '-'}
        {!isWide && (
          <span className="block truncate text-muted-foreground text-xs leading-4" title={`借 ${debit} / 贷 ${credit}`}>
            借 {debit} / 贷 {credit}
          </span>
        )}
      </TableCell>
      {isWide && (
        <>
          <TableCell>
            <VoucherSourceBadge source={entry.source_type} />
          </TableCell>
          <TableCell className="truncate" title={debit}>
            {debit}
          </TableCell>
          <TableCell className="truncate" title={credit}>
            {credit}
          </TableCell>
        </>
      )}
      <AmountCell amount={formatAmount(entry.total_debit, currency)} />
      <TableCell>
        <VoucherStatusBadge status={entry.status} />
      </TableCell>
      <TableCell>
        <RowActions {...{ entry, permissions, isBusy, onAction }} />
      </TableCell>
    </TableRow>
  )
})
