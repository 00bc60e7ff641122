import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { useEffect, useRef, useState } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { useHasCards } from '#client/ui/page-place.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import type { ContractObligation, EvidenceType } from '#domain/legal/contracts/obligations.ts'
import { ObligationRiskStateLabels, ObligationStatusLabels } from '#domain/legal/duties/evidence.ts'
import { formatAmount, sumOf, toCents, wholePercent } from '#domain/money.ts'
import { ContractObligationPanel } from './contract-obligation-panel.tsx'

type Duty = ContractObligation

interface Dimension {
  label: string
  completion: (duty: Duty) => number
  evidence?: EvidenceType
}

const dimensions: readonly Dimension[] = [
  { label: '资金', completion: (duty) => duty.financial_completion, evidence: 'bank_transaction' },
  { label: '会计', completion: (duty) => duty.accounting_completion, evidence: 'journal_entry' },
  { label: '税务', completion: (duty) => duty.tax_evidence_completion, evidence: 'vat_invoice' },
  { label: '履约', completion: (duty) => duty.performance_completion },
]

const shareOf = (completion: number): number => Math.min(Math.max(completion, 0), 1)
const percentOf = (completion: number): string => wholePercent(shareOf(completion))

const isLate = ({ risk }: Duty): boolean => risk?.state === 'overdue'

const sideOf = ({ obligation_type, due_date }: Duty): string =>
  [obligation_type === 'receivable' ? '应收' : '应付', due_date && `到期 ${due_date.slice(0, 10)}`]
    .filter(Boolean)
    .join(' · ')

const planned = ({ planned_amount, currency }: Duty): string =>
  planned_amount === null ? '—' : formatAmount(planned_amount, currency)

const DutyState = ({ duty: { status, risk } }: { duty: Duty }) => (
  <StateBadge>
    {status === 'pending' && risk ? ObligationRiskStateLabels[risk.state] : ObligationStatusLabels[status]}
  </StateBadge>
)

interface DutyListProps {
  contractId: string
  obligations: readonly ContractObligation[]
  /** The one that the address names. */
  markedId?: string | undefined
}

/** What is agreed, and how far it is proved. The first payment that lacks something stands open. */
export function DutyList({ contractId, obligations, markedId }: DutyListProps) {
  const [openId, setOpenId] = useState(() => markedId ?? firstLacking(obligations)?.id)
  const [shownMark, setShownMark] = useState(markedId)
  if (markedId !== shownMark) {
    setShownMark(markedId)
    if (markedId) setOpenId(markedId)
  }
  const List = useHasCards() ? DutyCards : DutyTable
  return (
    <Card>
      <Summary duties={obligations} />
      <List
        contractId={contractId}
        duties={obligations}
        openId={openId}
        markedId={markedId}
        onToggle={(id) => setOpenId(id === openId ? undefined : id)}
      />
    </Card>
  )
}

const firstLacking = (duties: readonly Duty[]): Duty | undefined =>
  duties.find(({ risk }) => risk?.state === 'overdue' || risk?.state === 'missing_evidence') ??
  duties.find(({ status }) => status === 'pending')

const centsOf = (amounts: (string | null)[]) => sumOf(amounts.map((amount) => toCents(amount ?? '0')))

function Summary({ duties }: { duties: readonly Duty[] }) {
  const currency = duties[0]?.currency
  const paid = centsOf(duties.map((duty) => duty.allocation_summary.financial_allocated_amount))
  return (
    <div className="flex min-h-table-bar items-center gap-3 border-b px-table-cell-x text-xs">
      <span className="text-muted-foreground">
        已分配 <b className="font-semibold text-foreground tabular-nums">{formatAmount(paid, currency)}</b>，计划{' '}
        <span className="tabular-nums">
          {formatAmount(centsOf(duties.map((duty) => duty.planned_amount)), currency)}
        </span>
      </span>
      <PaymentTrack duties={duties} />
    </div>
  )
}

/** All payments in one line, each as wide as its amount and filled as far as it is paid. */
const PaymentTrack = ({ duties }: { duties: readonly Duty[] }) => (
  <span aria-hidden className="ml-auto flex w-66 gap-0.5 max-sm:w-20">
    {duties.map((duty) => (
      <span
        key={duty.id}
        className={cn(
          'h-2 min-w-0.5 overflow-hidden first:rounded-l-pill last:rounded-r-pill',
          isLate(duty) ? 'bg-destructive/70' : 'bg-secondary',
        )}
        style={{ flexGrow: Number(duty.planned_amount ?? 0) }}
      >
        <span className="block h-full bg-chart-1/60" style={{ width: percentOf(duty.financial_completion) }} />
      </span>
    ))}
  </span>
)

interface ListProps {
  contractId: string
  duties: readonly Duty[]
  openId: string | undefined
  markedId: string | undefined
  onToggle: (id: string) => void
}

/** Somebody who comes for one payment sees it at once. */
function useInSight<Row extends HTMLElement>(isMarked: boolean) {
  const row = useRef<Row>(null)
  useEffect(() => {
    if (isMarked) row.current?.scrollIntoView({ block: 'nearest' })
  }, [isMarked])
  return row
}

const markedLook = 'outline-2 outline-primary -outline-offset-2'

const DutyTable = ({ contractId, duties, openId, markedId, onToggle }: ListProps) => (
  <Table aria-label="履约与证据" className="table-fixed">
    <TableHeader>
      <TableRow>
        <TableHead>付款节点</TableHead>
        <TableHead className="w-30 text-right">计划</TableHead>
        {dimensions.map(({ label }) => (
          <TableHead key={label} className="w-16 pr-0">
            {label}
          </TableHead>
        ))}
        <TableHead className="w-25 pl-6">状态</TableHead>
      </TableRow>
    </TableHeader>
    <TableBody>
      {duties.map((duty) => [
        <DutyRow
          key={duty.id}
          duty={duty}
          isOpen={duty.id === openId}
          isMarked={duty.id === markedId}
          onToggle={() => onToggle(duty.id)}
        />,
        duty.id === openId && (
          <tr key={`${duty.id} evidence`}>
            <td colSpan={dimensions.length + 3} className="border-b bg-sidebar px-table-cell-x py-3">
              <ContractObligationPanel contractId={contractId} obligation={duty} />
            </td>
          </tr>
        ),
      ])}
    </TableBody>
  </Table>
)

interface RowProps {
  duty: Duty
  isOpen: boolean
  isMarked: boolean
  onToggle: () => void
}

const isMissing = ({ risk }: Duty, { evidence }: Dimension): boolean =>
  evidence !== undefined && risk?.state === 'missing_evidence' && !!risk.missingEvidenceTypes?.includes(evidence)

function DutyRow({ duty, isOpen, isMarked, onToggle }: RowProps) {
  const row = useInSight<HTMLTableRowElement>(isMarked)
  return (
    <TableRow
      ref={row}
      id={`obligation-${duty.id}`}
      className={cn('h-11 cursor-pointer', isMarked && markedLook)}
      onClick={onToggle}
    >
      <TableCell isRowName>
        {/* Its press reaches the row, which toggles once. */}
        <button
          type="button"
          aria-expanded={isOpen}
          className="focus-ring flex max-w-full items-center gap-2 text-left"
        >
          <CaretRightIcon
            aria-hidden
            className={cn('size-3 shrink-0 text-muted-foreground transition-transform', isOpen && 'rotate-90')}
          />
          <span className="min-w-0">
            <span className="block truncate">{duty.title}</span>
            <span className="block text-muted-foreground text-xs tabular-nums">{sideOf(duty)}</span>
          </span>
        </button>
      </TableCell>
      <TableCell className="text-right">
        <AmountText amount={planned(duty)} />
      </TableCell>
      {dimensions.map((dimension) => (
        <TableCell key={dimension.label} className="pr-0">
          <Share duty={duty} dimension={dimension} />
        </TableCell>
      ))}
      <TableCell className="pl-6">
        <DutyState duty={duty} />
      </TableCell>
    </TableRow>
  )
}

function Share({ duty, dimension }: { duty: Duty; dimension: Dimension }) {
  const percent = percentOf(dimension.completion(duty))
  return (
    <span
      className={cn(
        'block text-xs tabular-nums leading-4',
        isMissing(duty, dimension) ? 'text-warning' : 'text-muted-foreground',
      )}
    >
      <span className="sr-only">{dimension.label} </span>
      {percent}
      <span aria-hidden className="mt-0.5 block h-1 overflow-hidden rounded-pill bg-secondary">
        <span className="block h-full rounded-pill bg-chart-1/60" style={{ width: percent }} />
      </span>
    </span>
  )
}

const DutyCards = ({ contractId, duties, openId, markedId, onToggle }: ListProps) => (
  <ul>
    {duties.map((duty) => (
      <DutyCard
        key={duty.id}
        contractId={contractId}
        duty={duty}
        isOpen={duty.id === openId}
        isMarked={duty.id === markedId}
        onToggle={() => onToggle(duty.id)}
      />
    ))}
  </ul>
)

function DutyCard({ contractId, duty, isOpen, isMarked, onToggle }: RowProps & { contractId: string }) {
  const row = useInSight<HTMLLIElement>(isMarked)
  return (
    <li
      ref={row}
      id={`obligation-${duty.id}`}
      className={cn('border-b text-sm last:border-b-0', isMarked && markedLook)}
    >
      <button
        type="button"
        aria-expanded={isOpen}
        className="focus-ring grid w-full gap-1 px-3 py-2.5 text-left"
        onClick={onToggle}
      >
        <span className="flex justify-between gap-3">
          {duty.title}
          <AmountText amount={planned(duty)} />
        </span>
        <span className="flex items-center justify-between gap-3 text-muted-foreground text-xs tabular-nums">
          {sideOf(duty)}
          <DutyState duty={duty} />
        </span>
        {duty.status === 'pending' && (
          <span className="flex justify-between text-muted-foreground text-xs tabular-nums">
            {dimensions.map((dimension) => (
              <span key={dimension.label} className={cn(isMissing(duty, dimension) && 'text-warning')}>
                {dimension.label} {percentOf(dimension.completion(duty))}
              </span>
            ))}
          </span>
        )}
      </button>
      {isOpen && (
        <div className="border-t bg-sidebar p-3">
          <ContractObligationPanel contractId={contractId} obligation={duty} />
        </div>
      )}
    </li>
  )
}
