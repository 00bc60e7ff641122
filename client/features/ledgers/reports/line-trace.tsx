/*
 * Explains what a line of a statement is made of and leads on to the ledger behind it.
 * `useLineTraces` reads the traces of a whole period at once, and the caller hands the fitting
 * one, with an opener from `useOpenLedger`, to `LineTracePreview`. That shows the line's name and,
 * once opened, a card with its amounts, formula and accounts. The number of vouchers is read
 * separately, when a card is open. Without a trace the card shows amounts only.
 */
import { useRef, useState } from 'react'
import { useNavigate } from 'react-router'
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { amountLook } from '#client/ui/amount-cell.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import { HoverCard, HoverCardContent, HoverCardTrigger } from '#client/ui/hover-card.tsx'
import { type ReportLineTrace, statementsApi } from '#domain/ledgers/statements/api.ts'
import { formatAmount, toCents } from '#domain/money.ts'
import type { SheetRow } from './sheets.ts'

/**
 * Shared by both reads below; their queries differ in `line_no`.
 */
const family = 'statement_line_trace'

/** What the lines of a period's balance sheet are made of, by their numbers. It is missed where it fails, not reported. */
export function useLineTraces(periodId: string) {
  const query = { workspace_id: useWorkspaceId(), period_id: periodId }
  // With an empty `periodId` nothing is asked.
  const ways = { ...forgetPrevious, enabled: !!periodId }
  const { data, isLoading } = useRead(family, statementsApi.lineTrace, { query }, ways)
  // Until an answer is there, or if it failed, the map is empty instead of undefined, so callers
  // look up a line without a check. If two traces had the same number, the later one would win.
  return { traces: new Map(data?.lines.map((trace) => [trace.lineNo, trace])), isLoading }
}

export type OpenLedger = (trace: ReportLineTrace) => void

/** Leads to the account that holds most of a line, at the days of its statement. */
export function useOpenLedger(): OpenLedger {
  const navigate = useNavigate()
  return ({ navigation: { ledgerUrl, accountIds } }) => {
    // Relies on the order of the ids in the answer; nothing is sorted here.
    const [first] = accountIds
    // A line without accounts leads nowhere. `ledgerUrl` must already have a query, because the
    // account is added with `&`: a URL ending in `?a=1` becomes `?a=1&accountId=…`. The encoding
    // keeps special characters in an id from being read as further parameters.
    if (first) void navigate(`${ledgerUrl}&accountId=${encodeURIComponent(first)}`)
  }
}

interface LineTraceProps {
  row: SheetRow
  periodId: string
  /** Whether its two amounts are of equal stretches or of two days: a quarter isn't less than its year so far. */
  isComparable?: boolean
  trace?: ReportLineTrace | undefined
  onOpenLedger?: OpenLedger
}

/** A line's name, which tells what the line is made of: to a resting pointer, to the keyboard and to a press. */
export function LineTracePreview({ row, ...card }: LineTraceProps) {
  // `card` holds all props but the row and is passed on whole to `Composition`.
  const { trace, onOpenLedger } = card
  // Held here and not left to the hover card, so that a press can open it as well as a resting
  // pointer.
  const [isOpen, setOpen] = useState(false)
  const name = useRef<HTMLButtonElement>(null)
  // Needs a trace, an opener and at least one account. It decides both the link colour of the name
  // and whether a key may lead on.
  const hasLedger = trace && onOpenLedger && trace.navigation.accountIds.length > 0
  // A click made with the keyboard has a `detail` of 0, one made with a pointer 1 or more. So the
  // first Enter opens the card and a second one goes to the ledger, while a mouse click or a tap
  // only ever opens it. Where there is no ledger, Enter just keeps the card open.
  return (
    <HoverCard openDelay={260} closeDelay={420} open={isOpen} onOpenChange={setOpen}>
      <HoverCardTrigger asChild>
        <button
          ref={name}
          type="button"
          aria-label={`预览${row.name}的余额构成`}
          className={cn(
            'focus-ring cursor-help rounded-button text-left underline decoration-dotted decoration-muted-foreground/60 underline-offset-4',
            hasLedger && !row.mark && 'text-primary',
          )}
          // The focus stays here while the card is open, so a key goes on to where the card's button leads.
          onClick={({ detail }) => (hasLedger && isOpen && detail === 0 ? onOpenLedger(trace) : setOpen(true))}
        >
          {row.name}
        </button>
      </HoverCardTrigger>
      {isOpen && (
        <HoverCardContent
          side="right"
          align="start"
          sideOffset={10}
          className="max-h-overlay-90 w-96 overflow-y-auto"
          onPointerDownOutside={(event) => {
            // The name lies outside the card, so pressing it would count as a press outside and
            // close the card just before the click opens it again. Presses anywhere else still
            // close it.
            if (name.current?.contains(event.target as Node)) event.preventDefault()
          }}
        >
          <Composition row={row} {...card} />
        </HoverCardContent>
      )}
    </HoverCard>
  )
}

function Composition({ row, periodId, trace, onOpenLedger, isComparable = true }: LineTraceProps) {
  // A row without amounts shows 0. Without a second amount, or with one that isn't comparable,
  // only the current one is drawn; otherwise 120.00 against 100.00 gives a third figure of 20.00.
  const [current = '0', previous] = row.amounts
  return (
    <div className="grid gap-3">
      <div>
        <p className="font-medium">{row.name} · 余额构成</p>
        <p className="text-muted-foreground text-xs">悬浮预览，不离开当前报表</p>
      </div>
      <Amounts
        amounts={[
          ['当前/期末', toCents(current), true],
          ...(previous === undefined || !isComparable
            ? []
            : ([
                ['上期/年初', toCents(previous)],
                ['期间变动', toCents(current) - toCents(previous)],
              ] as const)),
        ]}
      />
      {trace ? (
        <>
          <Amounts
            className="-mx-1 rounded-button bg-muted px-1 py-2"
            amounts={[
              ['期初余额', toCents(trace.amounts.opening.balance)],
              ['本期净发生', toCents(trace.amounts.activity.net)],
              ['期末余额', toCents(trace.amounts.closing.balance), true],
            ]}
          />
          <div className="grid gap-1 text-xs">
            <p>
              公式：<code className="break-words font-mono">{trace.evidence.formula}</code>
            </p>
            <Evidence periodId={periodId} trace={trace} />
          </div>
          {trace.accounts.length > 0 && (
            <ul className="flex flex-wrap gap-1.5">
              {trace.accounts.map(({ id, code, name, role }) => (
                <li key={id}>
                  <ToneBadge>
                    {code} {name}（{role === 'deduct' ? '扣除' : '计入'}）
                  </ToneBadge>
                </li>
              ))}
            </ul>
          )}
          {onOpenLedger && trace.navigation.accountIds.length > 0 && (
            <Button type="button" size="sm" className="w-full" onClick={() => onOpenLedger(trace)}>
              查看组成科目明细账
            </Button>
          )}
        </>
      ) : (
        <p className="text-muted-foreground text-xs">
          该报表行目前只有报表金额，尚未建立到具体科目的可追溯映射。这里先保留金额预览，不再强制跳转。
        </p>
      )}
    </div>
  )
}

/** Counting vouchers takes longer than the whole sheet, so it is done for the line that is looked at. */
function Evidence({ periodId, trace: { lineNo, evidence } }: { periodId: string; trace: ReportLineTrace }) {
  // `line_no` narrows the question to one line. This component is mounted only inside an open
  // card, so lines that nobody looks at cost no count.
  const query = { workspace_id: useWorkspaceId(), period_id: periodId, line_no: lineNo }
  const { data } = useRead(family, statementsApi.lineTrace, { query })
  // The answer is again a list, so the line is picked by its number. Until it is there the count
  // reads `…`, while a count of 0 is shown as 0. The number of entries comes from the trace
  // already at hand and doesn't wait.
  const counted = data?.lines.find((line) => line.lineNo === lineNo)?.evidence.postedVoucherCount
  return (
    <p className="text-muted-foreground tabular-nums">
      {counted ?? '…'} 张已过账凭证 · {evidence.postedLineCount} 条明细
    </p>
  )
}

interface AmountsProps {
  /**
   * The amounts are in cents, and the main one is set in bold. The label serves as key too, so it
   * must not occur twice in one list.
   */
  amounts: readonly (readonly [label: string, amount: bigint, isMain?: boolean])[]
  className?: string
}

function Amounts({ amounts, className }: AmountsProps) {
  const currency = useBookCurrency()
  return (
    <dl className={cn('grid grid-cols-3 gap-2', className)}>
      {amounts.map(([label, amount, isMain]) => {
        // The whole text is also the tooltip, because a long amount is cut off in its narrow
        // column.
        const text = formatAmount(amount, currency)
        return (
          <div key={label} className="min-w-0">
            <dt className="text-muted-foreground text-xs">{label}</dt>
            <dd title={text} className={cn('truncate', amountLook(text), isMain && 'font-semibold')}>
              {text}
            </dd>
          </div>
        )
      })}
    </dl>
  )
}
