/*
 * Lists the portal steps with a mark for done, current or still to come, and keeps the current one
 * in view. StepList finds the current step's place and scrolls its own box there whenever that
 * place changes. Each row takes its words from the step's id where that names a field and a value,
 * and otherwise falls back to the step's kind.
 */
import { CheckIcon } from '@phosphor-icons/react/Check'
import { useLayoutEffect, useRef } from 'react'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { cn } from '#client/ui/cn.ts'
import { parseAmount, toDecimal } from '#domain/money.ts'
import { readPortalStepId } from '#domain/tax/corrections/portal-steps.ts'
import type { PortalBrowserAction } from '#domain/tax/corrections/task.ts'
import { formatTaxAmount } from './amounts.ts'

/** What has been filled in, and what comes next. */
export function StepList({ steps, current }: { steps: readonly PortalBrowserAction[]; current: PortalBrowserAction }) {
  const list = useRef<HTMLOListElement>(null)
  // Compared by identity, so current has to be the very object held in steps. A copy would give
  // -1: no row would be marked and nothing would scroll.
  const place = steps.indexOf(current)
  // A layout effect, so the list is already in position before the browser paints and doesn't
  // visibly jump.
  useLayoutEffect(() => {
    const row = list.current?.children[place]
    // Only the list itself moves, not what the person is reading beside it.
    if (list.current && row instanceof HTMLElement) {
      // Brings the top of the row to the middle of the list. With offsetTop 640 and a height of
      // 352 it scrolls to 640 - 176 = 464; near the start the result is negative and the browser
      // takes it as 0. The list's "relative" class matters here, since offsetTop is measured from
      // the nearest positioned ancestor.
      list.current.scrollTop = row.offsetTop - list.current.clientHeight / 2
    }
  }, [place])
  return (
    <ol
      ref={list}
      // biome-ignore lint/a11y/noNoninteractiveTabindex: what scrolls has to take the arrow keys
      tabIndex={0}
      aria-label="门户步骤"
      className="focus-ring -outline-offset-2 relative max-h-88 overflow-y-auto py-1 text-sm @max-2xl:max-h-52 @max-2xl:border-b"
    >
      {steps.map((step) => (
        <StepRow key={step.id} step={step} isCurrent={step === current} />
      ))}
    </ol>
  )
}

const StepRow = ({ step, isCurrent }: { step: PortalBrowserAction; isCurrent: boolean }) => {
  const { name, value } = wordsOf(step)
  const isDone = step.status === 'completed'
  return (
    <li
      aria-current={isCurrent ? 'step' : undefined}
      className={cn(
        'flex h-8 items-center gap-2 px-table-cell-x',
        isCurrent && (step.status === 'blocked' ? 'bg-warning/10 font-medium' : 'bg-primary/10 font-medium'),
        !isCurrent && !isDone && 'text-muted-foreground',
      )}
    >
      <span className="flex w-4 justify-center">
        {isDone ? (
          <CheckIcon role="img" aria-label="已完成" className="size-icon text-success" />
        ) : (
          <span aria-hidden className={cn('size-1.5 rounded-pill', isCurrent ? 'bg-warning' : 'bg-input')} />
        )}
      </span>
      <span title={step.kind} className="min-w-0 flex-1 truncate">
        {name}
      </span>
      {value && <AmountText amount={value} />}
    </li>
  )
}

/** What is filled in stands by its name and value; all else says what is done. */
function wordsOf({ id, kind }: PortalBrowserAction): { name: string; value?: string } {
  const step = readPortalStepId(id)
  if (!step?.field || !step.value) return { name: kind }
  // Just the values of a 填写 step are tried as amounts, so the value of another act is shown as
  // written even if it looks like a number. Text that doesn't parse as an amount also stays as it
  // is.
  const amount = step.act === '填写' ? parseAmount(step.value) : undefined
  return { name: step.field, value: amount === undefined ? step.value : formatTaxAmount(Number(toDecimal(amount))) }
}
