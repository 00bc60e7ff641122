import type { Icon } from '@phosphor-icons/react'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { useRef } from 'react'
import { Button } from './button.tsx'
import { cn } from './cn.ts'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './dropdown-menu.tsx'
import { type FileChoice, FileChooser } from './file-button.tsx'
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

/** One that begins with a file of the person's. */
export type FileAct = Omit<PageAct, 'run'> & { file: FileChoice }

interface PageActionsProps {
  actions: readonly (PageAct | FileAct)[]
  /** The most usual one. */
  main?: PageAct | false | undefined
}

/**
 * What a page can do, the most usual at the right end. Where there is little room the others stand in a menu, which has
 * words for them that a row of bare icons would lack.
 */
export function PageActions({ actions: offered, main }: PageActionsProps) {
  const hasMenu = useHasCards() && offered.length > 1
  // Outside the menu, which is gone by the time a file is chosen.
  const choosers = useRef(new Map<string, HTMLInputElement | null>())
  const files = offered.flatMap((act) => ('file' in act ? [act.file] : []))
  const actions = offered.map((act) =>
    'file' in act ? { ...act, run: () => choosers.current.get(act.file.label)?.click() } : act,
  )
  return (
    <div className="ml-auto flex shrink-0 gap-2">
      {files.map((file) => (
        <FileChooser key={file.label} ref={(input) => void choosers.current.set(file.label, input)} {...file} />
      ))}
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

const ActionMenu = ({ actions }: { actions: readonly PageAct[] }) => (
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
