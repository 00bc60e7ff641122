import type { ReactNode } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { cn } from '#client/ui/cn.ts'
import { formatAmount } from '#domain/money.ts'
import type { Sheet, SheetGroup, SheetRow } from './sheets.ts'
import { indents } from './statement-table.tsx'

interface StatementPhoneProps {
  sheet: Sheet
  nameOf: ((row: SheetRow) => ReactNode) | undefined
  children?: ReactNode
}

/** Only the present amounts: a phone has no room for two columns. */
export const StatementPhone = ({ sheet: { parts, name }, nameOf, children }: StatementPhoneProps) => (
  <div className="grid gap-3 p-3">
    {parts.flatMap(({ groups, title, main = 0 }) =>
      groups.map((group) => (
        <Group key={`${title} ${group.title}`} group={group} main={main} label={group.short ?? name} nameOf={nameOf} />
      )),
    )}
    {children}
  </div>
)

interface GroupProps {
  group: SheetGroup
  main: number
  label: string
  nameOf: StatementPhoneProps['nameOf']
}

const Group = ({ group: { side, short, rows, total }, label, ...line }: GroupProps) => (
  <>
    {side && <h3 className="font-semibold text-sm">{side}</h3>}
    <section aria-label={label}>
      {short && <h4 className="mb-1.5 text-muted-foreground text-sm">{short}</h4>}
      <ul className="rounded-card border text-sm">
        {rows.map((row) => (
          <Line key={row.no} row={row} {...line} />
        ))}
      </ul>
    </section>
    {total && (
      <ul className="rounded-card bg-muted text-sm">
        <Line row={total} {...line} />
      </ul>
    )}
  </>
)

function Line({ row, main, nameOf }: { row: SheetRow } & Pick<GroupProps, 'main' | 'nameOf'>) {
  const currency = useBookCurrency()
  return (
    <li
      className={cn(
        'flex min-h-11 items-center justify-between gap-3 border-b px-3 py-2 last:border-b-0',
        row.mark && 'font-semibold',
        row.mark === 'subtotal' && 'bg-muted/40',
      )}
    >
      <span className={indents[row.level]}>{nameOf?.(row) ?? row.short ?? row.name}</span>
      <AmountText amount={formatAmount(row.amounts[main] ?? '', currency)} />
    </li>
  )
}
