import type { Icon } from '@phosphor-icons/react'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './dropdown-menu.tsx'
import { PageAction } from './page-action.tsx'
import { useHasCards } from './page-place.tsx'

export interface PageAct {
  label: string
  icon: Icon
  isDisabled?: boolean
  /** Turns its icon while the work lasts. */
  isBusy?: boolean
  run: () => void
}

interface PageActionsProps {
  actions: readonly PageAct[]
  /** The most usual one. */
  main?: PageAct | false
}

/**
 * What a page can do, the most usual at the right end. Where there is little room the others stand in a menu, which has
 * words for them that a row of bare icons would lack.
 */
export function PageActions({ actions, main }: PageActionsProps) {
  const hasMenu = useHasCards() && actions.length > 1
  return (
    <div className="ml-auto flex shrink-0 gap-2">
      {hasMenu ? (
        <ActionMenu actions={actions} />
      ) : (
        actions.map(({ label, icon, isDisabled, isBusy, run }) => (
          <PageAction
            key={label}
            icon={icon}
            label={label}
            variant="outline"
            disabled={isDisabled || isBusy}
            className={cn('md:@max-4xl:[&>svg]:hidden', isBusy && 'motion-safe:[&>svg]:animate-spin')}
            onClick={run}
          />
        ))
      )}
      {main && <PageAction icon={main.icon} label={main.label} disabled={main.isDisabled} onClick={main.run} />}
    </div>
  )
}

const ActionMenu = ({ actions }: Pick<PageActionsProps, 'actions'>) => (
  <DropdownMenu>
    <DropdownMenuTrigger asChild>
      <Button type="button" variant="outline" size="icon" aria-label="更多操作">
        <DotsThreeIcon aria-hidden weight="bold" />
      </Button>
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      {actions.map(({ label, icon: ActionIcon, isDisabled, isBusy, run }) => (
        <DropdownMenuItem key={label} disabled={isDisabled || isBusy} onSelect={run}>
          <ActionIcon aria-hidden />
          {label}
        </DropdownMenuItem>
      ))}
    </DropdownMenuContent>
  </DropdownMenu>
)
