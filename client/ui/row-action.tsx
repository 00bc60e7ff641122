import type { Icon } from '@phosphor-icons/react'
import { Button, type ButtonProps } from './button.tsx'
import { cn } from './cn.ts'

interface RowActionProps extends Omit<ButtonProps, 'variant' | 'size'> {
  /** Stands in place of the text, whose words are its `title` then. */
  icon?: Icon
  /** What usually comes next for this row. */
  isNext?: boolean
}

/** What can be done with one row of a list: quiet text, so that a column of it doesn't drown the rows. */
export const RowAction = ({ icon: ActionIcon, isNext = false, className, children, ...props }: RowActionProps) => (
  <Button
    type="button"
    variant="ghost"
    size={ActionIcon ? 'icon-sm' : 'sm'}
    className={cn(
      'font-normal md:h-6',
      !ActionIcon && 'px-1.5 max-md:px-3',
      isNext ? 'text-primary hover:text-primary' : 'text-muted-foreground',
      className,
    )}
    {...props}
  >
    {ActionIcon ? <ActionIcon aria-hidden /> : children}
  </Button>
)
