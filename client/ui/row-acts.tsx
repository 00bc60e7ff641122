import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import type { ReactNode } from 'react'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './dropdown-menu.tsx'
import { LoadingIndicator } from './loading-indicator.tsx'
import { RowAction } from './row-action.tsx'

export interface RowAct {
  label: string
  run: () => void
  isDisabled?: boolean | undefined
  isBusy?: boolean | undefined
  /** Takes something away for good. */
  isRemoval?: boolean | undefined
}

interface RowActsProps {
  /** What the row is called, for those who hear a button without seeing its row. */
  of: string
  /** What usually comes next for this row. */
  next?: RowAct | false | undefined
  /** An empty list keeps the column where other rows have some. */
  others?: readonly (RowAct | false)[]
}

/** At the right end of a line on a phone's card: what a finger can hit doesn't make the line higher. */
export const CardActs = ({ children }: { children: ReactNode }) => (
  <div className="-my-3 -mr-2 ml-auto flex shrink-0">{children}</div>
)

/** The row's next step in words, and whatever else can be done with it behind "···": each in its own column. */
export function RowActs({ of, next, others }: RowActsProps) {
  const offered = (others ?? []).filter((act) => act !== false)
  return (
    <div className="flex items-center justify-end">
      {next && (
        <RowAction
          isNext
          aria-label={`${next.label} ${of}`}
          disabled={next.isDisabled || next.isBusy}
          onClick={next.run}
        >
          {next.isBusy ? <LoadingIndicator label={next.label} /> : next.label}
        </RowAction>
      )}
      {offered.length > 0 ? (
        <DropdownMenu>
          <DropdownMenuTrigger asChild>
            <Button
              type="button"
              size="icon-sm"
              variant="ghost"
              className="size-11 mouse:size-6 text-muted-foreground"
              aria-label={`${of} 的更多操作`}
            >
              <DotsThreeIcon aria-hidden />
            </Button>
          </DropdownMenuTrigger>
          <DropdownMenuContent align="end">
            {offered.map(({ label, run, isDisabled, isBusy, isRemoval }) => (
              <DropdownMenuItem
                key={label}
                disabled={isDisabled || isBusy}
                className={cn(isRemoval && 'text-destructive')}
                onSelect={run}
              >
                {label}
              </DropdownMenuItem>
            ))}
          </DropdownMenuContent>
        </DropdownMenu>
      ) : (
        others && <span aria-hidden className="hidden mouse:block size-6" />
      )}
    </div>
  )
}
