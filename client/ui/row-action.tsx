import type { Icon } from '@phosphor-icons/react'
import type { ComponentProps } from 'react'
import { Button, type ButtonProps } from './button.tsx'
import { cn } from './cn.ts'

interface RowActionProps extends Omit<ButtonProps, 'variant' | 'size'> {
  /** Stands in place of the text, whose words are its `title` then. */
  icon?: Icon | undefined
  /** What usually comes next for this row. */
  isNext?: boolean
}

/** What a row is called, and the way to its details. */
export const RowName = ({ className, ...props }: ComponentProps<'button'>) => (
  <button
    type="button"
    className={cn(
      'focus-ring max-w-full truncate rounded-button text-left underline-offset-4 hover:underline',
      // As high as a finger, without making the row higher.
      '-my-3 mouse:my-0 py-3 mouse:py-0',
      className,
    )}
    {...props}
  />
)

/** What can be done with one row of a list: quiet text, so that a column of it doesn't drown the rows. */
export const RowAction = ({ icon: ActionIcon, isNext = false, className, children, ...props }: RowActionProps) => (
  <Button
    type="button"
    variant="ghost"
    size={ActionIcon ? 'icon-sm' : 'sm'}
    className={cn(
      'font-normal mouse:h-6',
      !ActionIcon && 'px-3 mouse:px-1.5',
      isNext ? 'text-primary hover:text-primary' : 'text-muted-foreground',
      className,
    )}
    {...props}
  >
    {ActionIcon ? <ActionIcon aria-hidden /> : children}
  </Button>
)
