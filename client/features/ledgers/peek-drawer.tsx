import type { ReactNode } from 'react'
import { VoucherPeek } from '#client/features/bookkeeping/index.ts'
import { PeekDrawer } from '#client/ui/drawer.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import type { DateRange } from '#domain/date-presets.ts'
import { BankLinePeek } from './bank-line-peek.tsx'
import { DetailLedger } from './detail-ledger.tsx'
import type { FinancePeek } from './peek.ts'

interface FinancePeekDrawerProps {
  peek: FinancePeek
  /** Those of the page below, for a ledger. */
  days: Asked<DateRange>
  onClose: () => void
  /** Shows something else in the same place. */
  onMove: (peek: FinancePeek) => void
  /** Without it, voucher numbers are plain text. */
  onOpenEntry: ((entryId: string) => void) | undefined
}

const views: Record<FinancePeek['kind'], { title: string; show: (props: FinancePeekDrawerProps) => ReactNode }> = {
  entry: { title: '凭证详情', show: ({ peek }) => <VoucherPeek id={peek.id} /> },
  // By its key, so that nothing of the line before shows meanwhile.
  bank: { title: '银行流水详情', show: ({ peek, ...props }) => <BankLinePeek key={peek.id} id={peek.id} {...props} /> },
  ledger: {
    title: '明细账',
    show: ({ peek, days, onMove, onOpenEntry }) => (
      <ListState list={days} what="明细账" failure="明细账加载失败">
        {(days) => (
          <DetailLedger
            days={days}
            accountId={peek.id}
            onAccountChange={(id) => onMove({ kind: 'ledger', id })}
            onOpenEntry={onOpenEntry}
          />
        )}
      </ListState>
    ),
  },
}

/** A voucher, a bank line or an account's ledger over the page that it was found on. */
export function FinancePeekDrawer(props: FinancePeekDrawerProps) {
  const { title, show } = views[props.peek.kind]
  return (
    <PeekDrawer title={title} onClose={props.onClose}>
      {show(props)}
    </PeekDrawer>
  )
}
