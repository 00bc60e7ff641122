/*
 * Shows the outcome of an import as three counts, followed by lists of failures, duplicates and
 * stored invoices. `ResultList` takes care of heading, scrolling and rows, while a function passed
 * as its child renders each item, so the three kinds of item can share it. Nothing is fetched or
 * kept here; it all comes from `result`.
 */
import type { ReactNode } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { DialogFooter } from '#client/ui/dialog.tsx'
import type { VatInvoiceImportResult } from '#domain/banking/invoices/api.ts'
import { toCents, toDecimal } from '#domain/money.ts'

/**
 * Empty parts are dropped before joining, so no stray hyphen appears: code 0123 and number 456
 * give 0123-456, while an empty code gives just 456.
 */
const identifierOf = ({ invoice_code, invoice_number }: { invoice_code: string; invoice_number: string }): string =>
  [invoice_code, invoice_number].filter(Boolean).join('-')

/**
 * The colour in `look` applies to counts above zero, so a zero for failures does not look like an
 * alarm.
 */
const Tile = ({ name, count, look }: { name: string; count: number; look: string }) => (
  <div className="grid gap-0.5 rounded-card border px-3 py-2 text-center">
    <dd className={cn('font-semibold text-lg tabular-nums', count > 0 && look)}>{count}</dd>
    <dt className="text-muted-foreground text-xs">{name}</dt>
  </div>
)

interface ResultListProps<Item> {
  title: string
  items: readonly Item[]
  children: (item: Item) => ReactNode
}

/**
 * An empty list renders nothing, not even its heading. The place serves as key, which holds only
 * while the items are neither reordered nor removed; a list that changes would need a key of its
 * own.
 */
function ResultList<Item>({ title, items, children }: ResultListProps<Item>) {
  if (items.length === 0) return null
  return (
    <section className="grid gap-1">
      <h3 className="font-medium text-sm">
        {title} ({items.length})
      </h3>
      <ul
        // biome-ignore lint/a11y/noNoninteractiveTabindex: a long list scrolls, also by keyboard
        tabIndex={0}
        aria-label={title}
        className="focus-ring max-h-48 divide-y overflow-y-auto rounded-card border text-sm"
      >
        {items.map((item, place) => (
          // biome-ignore lint/suspicious/noArrayIndexKey: an answer that stays as it is
          <li key={place} className="flex flex-wrap items-baseline gap-x-3 px-3 py-1.5">
            {children(item)}
          </li>
        ))}
      </ul>
    </section>
  )
}

/**
 * Takes the invoice's fields as its own props, so callers spread a whole item into it and the
 * other fields are ignored.
 */
const Identifier = (invoice: { invoice_code: string; invoice_number: string }) => (
  <span className="break-all text-muted-foreground tabular-nums">{identifierOf(invoice)}</span>
)

interface ImportResultProps {
  result: VatInvoiceImportResult
  onClose: () => void
}

/**
 * Failures are listed before duplicates and stored invoices. The second button appears only when
 * at least one invoice was stored.
 */
export const ImportResult = ({ result: { success, duplicates, failed }, onClose }: ImportResultProps) => (
  <>
    <dl className="grid grid-cols-3 gap-2">
      <Tile name="成功导入" count={success.length} look="text-success" />
      <Tile name="重复跳过" count={duplicates.length} look="text-warning" />
      <Tile name="导入失败" count={failed.length} look="text-destructive" />
    </dl>
    <ResultList title="导入失败" items={failed}>
      {({ filename, error }) => (
        <>
          <span className="break-all">{filename}</span>
          <span className="text-destructive">{error}</span>
        </>
      )}
    </ResultList>
    <ResultList title="重复发票" items={duplicates}>
      {(invoice) => (
        <>
          <Identifier {...invoice} />
          <span>({invoice.reason})</span>
        </>
      )}
    </ResultList>
    <ResultList title="成功导入" items={success}>
      {(invoice) => (
        <>
          <span className="min-w-0 flex-1 basis-40 truncate">{invoice.seller_name}</span>
          <Identifier {...invoice} />
          <span className="ml-auto tabular-nums">¥{toDecimal(toCents(invoice.amount_incl_tax))}</span>
        </>
      )}
    </ResultList>
    <DialogFooter>
      <Button type="button" variant="outline" onClick={onClose}>
        关闭
      </Button>
      {success.length > 0 && (
        <Button type="button" onClick={onClose}>
          查看已导入发票
        </Button>
      )}
    </DialogFooter>
  </>
)
