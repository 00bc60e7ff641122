/*
 * Wraps the ghost button for icons in the sidebar, using one label as both accessible name and
 * tooltip. Other props are spread last and so override the defaults, while `className` is merged.
 */
import type { Icon } from '@phosphor-icons/react'
import type { ComponentProps } from 'react'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'

interface SidebarIconButtonProps extends Omit<ComponentProps<typeof Button>, 'children'> {
  label: string
  icon: Icon
}

export const SidebarIconButton = ({ label, icon: ButtonIcon, className, ...props }: SidebarIconButtonProps) => (
  <Button
    type="button"
    variant="ghost"
    size="icon"
    aria-label={label}
    title={label}
    className={cn(
      'w-7 text-muted-foreground aria-pressed:bg-accent aria-pressed:text-foreground max-md:w-11',
      className,
    )}
    {...props}
  >
    <ButtonIcon aria-hidden />
  </Button>
)
