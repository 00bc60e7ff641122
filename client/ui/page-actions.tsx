import type { Icon } from '@phosphor-icons/react'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { type Ref, useRef } from 'react'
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

type Act = PageAct | FileAct

interface PageActionsProps {
  actions?: readonly Act[]
  /** Seldom needed, so that they stand in the menu everywhere. */
  rare?: readonly Act[]
  /** The most usual one. */
  main?: PageAct | false | undefined
  mainButton?: Ref<HTMLButtonElement> | undefined
}

/**
 * What a page can do, the most usual at the right end. Where there is little room the others stand in a menu, which has
 * words for them that a row of bare icons would lack.
 */
export function PageActions({ actions = [], rare = [], main, mainButton }: PageActionsProps) {
  const hasLittleRoom = useHasCards() && actions.length + rare.length > 1
  // Outside the menu, which is gone by the time a file is chosen.
  const choosers = useRef(new Map<string, HTMLInputElement | null>())
  const files = [...actions, ...rare].flatMap((act) => ('file' in act ? [act.file] : []))
  const ready = (act: Act): PageAct =>
    'file' in act ? { ...act, run: () => choosers.current.get(act.file.label)?.click() } : act
  const inMenu = (hasLittleRoom ? [...actions, ...rare] : rare).map(ready)
  return (
    <div className="ml-auto flex shrink-0 justify-end gap-2">
      {files.map((file) => (
        <FileChooser key={file.label} ref={(input) => void choosers.current.set(file.label, input)} {...file} />
      ))}
      {inMenu.length > 0 && <ActionMenu actions={inMenu} />}
      {!hasLittleRoom &&
        actions
          .map(ready)
          .map(({ label, icon, isDisabled, isBusy, run }) => (
            <PageAction
              key={label}
              icon={icon}
              label={label}
              variant="outline"
              disabled={isDisabled || isBusy}
              className={cn('md:@max-4xl:[&>svg]:hidden', isBusy && 'motion-safe:[&>svg]:animate-spin')}
              onClick={run}
            />
          ))}
      {main && (
        <PageAction
          ref={mainButton}
          icon={main.icon}
          label={main.label}
          disabled={main.isDisabled}
          // Disabled, it would lose the focus while it works; whoever goes on by keyboard needs it for the next step.
          aria-disabled={main.isBusy}
          onClick={() => main.isBusy || main.run()}
        />
      )}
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
