import type { Icon } from '@phosphor-icons/react'
import { DotsThreeIcon } from '@phosphor-icons/react/DotsThree'
import { Button } from './button.tsx'
import { DropdownMenu, DropdownMenuContent, DropdownMenuItem, DropdownMenuTrigger } from './dropdown-menu.tsx'

export interface MenuAction {
  label: string
  icon: Icon
  isDisabled?: boolean
  run: () => void
}

/** Where there is little room, what a page can do besides the most usual: with words, which bare icons would lack. */
export const ActionMenu = ({ actions }: { actions: readonly MenuAction[] }) => (
  <DropdownMenu>
    <DropdownMenuTrigger asChild>
      <Button type="button" variant="outline" size="icon" aria-label="更多操作">
        <DotsThreeIcon aria-hidden weight="bold" />
      </Button>
    </DropdownMenuTrigger>
    <DropdownMenuContent align="end">
      {actions.map(({ label, icon: ActionIcon, isDisabled, run }) => (
        <DropdownMenuItem key={label} disabled={isDisabled} onSelect={run}>
          <ActionIcon aria-hidden />
          {label}
        </DropdownMenuItem>
      ))}
    </DropdownMenuContent>
  </DropdownMenu>
)
