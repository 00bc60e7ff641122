/*
 * Opens one kept reconciliation in a side sheet, fetched by its id, and lets a permitted user
 * delete it. The record feeds the heading directly, while the body waits behind the list state,
 * which stands in during loading. Below the figures, the outstanding entries appear by kind, each
 * kind as a list that draws just part of its rows at a time. Deleting goes through a confirmation
 * and closes the sheet afterwards.
 */
import { ArrowDownLeftIcon } from '@phosphor-icons/react/ArrowDownLeft'
import { ArrowUpRightIcon } from '@phosphor-icons/react/ArrowUpRight'
import { type ReactNode, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { useVirtualRows } from '#client/ui/virtual-rows.ts'
import type {
  OutstandingItem,
  OutstandingKind,
  ReconciliationRecordAnswer,
} from '#domain/banking/reconciliation/api.ts'
import { formatAccountAmount } from '../bank-data.ts'
import { OutstandingItemLine } from './outstanding-item-line.tsx'
import { filledKinds, isZero, outstandingKinds } from './outstanding-kinds.ts'
import { useDeleteReconciliation, useReconciliationDetails } from './reconciliation-data.ts'
import { ReconciliationState } from './reconciliation-history.tsx'

const longDay = (day: string): string => momentText(day, 'day')

/** A statement as it was when somebody kept it. */
export function ReconciliationDetailSheet({ id, onClose }: { id: string; onClose: () => void }) {
  // The sheet has no open flag of its own: it is open as long as the parent renders it, and the
  // parent must drop it when onClose is called.
  const details = useReconciliationDetails(id)
  const removal = useDeleteReconciliation()
  const { canReconcile } = usePermissions()
  // Tells only whether the confirmation is on screen; whether a deletion is running is read from
  // the write itself, which also disables the button.
  const [isRemoving, setRemoving] = useState(false)
  // Undefined until the answer arrives, so the heading needs its own loading text. The body gets
  // the record as an argument from the list state instead.
  const record = details.data
  return (
    <Sheet open onOpenChange={(open) => !open && onClose()}>
      <SheetContent className="max-sm:w-full sm:max-w-lg">
        <SheetHeader>
          <SheetTitle>银行余额调节表详情</SheetTitle>
          <SheetDescription>
            {record
              ? `${record.bank_account_name} · ${longDay(record.period_start)} 至 ${longDay(record.period_end)}`
              : '加载中...'}
          </SheetDescription>
        </SheetHeader>
        <ListState
          list={details}
          what="对账记录"
          loading={<LoadingIndicator label="正在加载对账记录" tone="muted" className="py-16" />}
        >
          {(record) => (
            <>
              <div className="flex items-center justify-between gap-3">
                <ReconciliationState {...record} />
                <Button
                  type="button"
                  size="sm"
                  variant="outline"
                  disabled={!canReconcile || removal.isPending}
                  onClick={() => setRemoving(true)}
                >
                  删除
                </Button>
              </div>
              <Figures record={record} />
              <Outstanding record={record} />
              {record.notes && (
                <section className="grid gap-1 border-t pt-4">
                  <h3 className="font-medium">备注</h3>
                  <p className="whitespace-pre-wrap break-words text-sm">{record.notes}</p>
                </section>
              )}
            </>
          )}
        </ListState>
        <SheetFooter>
          <Button type="button" variant="outline" onClick={onClose}>
            关闭
          </Button>
        </SheetFooter>
        {isRemoving && (
          <ConfirmDialog
            title="删除对账记录？"
            action="删除"
            onClose={() => setRemoving(false)}
            onConfirm={async () => {
              // Awaited so that the sheet closes only after the deletion succeeded. When it fails,
              // the rejection skips the next line and the record stays in view.
              await removal.mutateAsync({ params: { id } })
              // Closes the whole sheet, and the confirmation inside it goes too, as the record it
              // shows is gone.
              onClose()
            }}
          >
            确定要删除这条对账记录吗？此操作不可撤销。
          </ConfirmDialog>
        )}
      </SheetContent>
    </Sheet>
  )
}

/**
 * Lays the figures out on a grid of six columns: two balances of three columns each, the
 * difference across all six, and three counts of two columns each. A difference of zero is shown
 * in the success colour, one in either direction in the destructive colour.
 */
function Figures({ record }: { record: ReconciliationRecordAnswer }) {
  // The record's own currency, which need not be that of the books.
  const money = (amount: string) => formatAccountAmount(amount, record.currency)
  return (
    <dl className="grid grid-cols-6 gap-x-4 gap-y-3">
      <Figure name="银行账面余额" className="col-span-3">
        {money(record.bank_statement_balance)}
      </Figure>
      <Figure name="企业账面余额" className="col-span-3">
        {money(record.book_balance)}
      </Figure>
      <Figure name="差额" className="col-span-6" look={isZero(record.difference) ? 'text-success' : 'text-destructive'}>
        {money(record.difference)}
      </Figure>
      <Figure name="总交易数" className="col-span-2">
        {record.total_transactions}
      </Figure>
      <Figure name="已匹配" className="col-span-2" look="text-success">
        {record.matched_transactions}
      </Figure>
      <Figure name="未匹配" className="col-span-2" look="text-warning">
        {record.unmatched_transactions}
      </Figure>
    </dl>
  )
}

/**
 * The class name carries the column span, so spans within one row should add up to six; the look
 * colours the value alone, not its label.
 */
interface FigureProps {
  name: string
  className: string
  look?: string
  children: ReactNode
}

/**
 * A value too long for its columns is cut off, so a large amount cannot push its neighbours aside.
 */
const Figure = ({ name, className, look, children }: FigureProps) => (
  <div className={cn('grid min-w-0 gap-0.5', className)}>
    <dt className="text-muted-foreground text-xs">{name}</dt>
    <dd className={cn('truncate font-semibold tabular-nums', look)}>{children}</dd>
  </div>
)

/**
 * Keeps its heading even when no kind has entries, and then says so in place of the lists.
 */
function Outstanding({ record }: { record: ReconciliationRecordAnswer }) {
  const entries = record.outstanding_entries
  const kinds = filledKinds(entries)
  return (
    <section className="grid gap-4 border-t pt-4">
      <h3 className="font-medium">未达账项明细</h3>
      {kinds.length === 0 && <p className="py-4 text-center text-muted-foreground text-sm">无未达账项</p>}
      {kinds.map((kind) => (
        <Kind key={kind} kind={kind} items={entries[kind].transactions} currency={record.currency} />
      ))}
    </section>
  )
}

/**
 * Pixels per row, and it must match what a row really takes: 40 for the entry line (h-10), 8 for
 * the padding (py-1) and 1 for the bottom border. Change any of these classes and this number has
 * to follow, or the padding around the drawn rows no longer fits and the list shifts while
 * scrolling.
 */
const itemHeight = 49

/**
 * One kind with its heading and rows. Direction decides icon, colour and sign together: received
 * entries get the incoming arrow and "+", paid ones the outgoing arrow and "-". In the heading the
 * title's "、" becomes "，", so four cheques read "企业已付，银行未付 (4笔)".
 */
function Kind({ kind, items, currency }: { kind: OutstandingKind; items: OutstandingItem[]; currency: string }) {
  // The rows to draw come as positions in the list, and the padding before and after stands in for
  // those not drawn, which keeps the scroll length right.
  const { body, shown, before, after } = useVirtualRows<HTMLUListElement>(items.length, itemHeight)
  const { title, isReceived } = outstandingKinds[kind]
  const KindIcon = isReceived ? ArrowDownLeftIcon : ArrowUpRightIcon
  const look = isReceived ? 'text-success' : 'text-destructive'
  return (
    <div className="min-w-0">
      <h4 className={cn('flex items-center gap-1.5 font-medium text-sm', look)}>
        <KindIcon aria-hidden />
        {title.replace('、', '，')} ({items.length}笔)
      </h4>
      <ul ref={body} style={{ paddingTop: before, paddingBottom: after }}>
        {shown.map((place) => {
          // A position may lie past the end of the list, for example when the list has just become
          // shorter; such a row is skipped. The key joins id and amount, so two entries sharing an
          // id but not an amount stay apart.
          const item = items[place]
          return (
            item && (
              <li key={`${item.id} ${item.amount}`} className="border-b py-1">
                <OutstandingItemLine item={item}>
                  <span className={cn('whitespace-nowrap tabular-nums', look)}>
                    {isReceived ? '+' : '-'}
                    {formatAccountAmount(item.amount, currency)}
                  </span>
                </OutstandingItemLine>
              </li>
            )
          )
        })}
      </ul>
    </div>
  )
}
