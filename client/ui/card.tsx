import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from './cn.ts'

const cardVariants = cva(
  [
    'min-w-0 max-w-full overflow-clip rounded-card bg-card text-card-foreground',
    'transition-[background-color,border-color,box-shadow,translate,transform] duration-standard ease-standard',
    'aria-disabled:pointer-events-none aria-disabled:opacity-50',
  ],
  {
    variants: {
      variant: {
        default: 'border shadow-sm',
        elevated: 'shadow-md hover:shadow-lg',
        outlined: 'border-card-outline border-primary/20 hover:border-primary/40',
        ghost: 'bg-transparent',
      },
    },
    defaultVariants: { variant: 'default' },
  },
)

export function Card({ className, variant, ...props }: ComponentProps<'div'> & VariantProps<typeof cardVariants>) {
  return <div data-ui="card" className={cn(cardVariants({ variant }), className)} {...props} />
}
Card.displayName = 'Card'

export function CardHeader({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('flex flex-col gap-card-header p-card', className)} {...props} />
}
CardHeader.displayName = 'CardHeader'

export function CardTitle({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('font-semibold text-base leading-snug tracking-tight', className)} {...props} />
}
CardTitle.displayName = 'CardTitle'

export function CardDescription({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('text-muted-foreground text-sm', className)} {...props} />
}
CardDescription.displayName = 'CardDescription'

export function CardContent({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('p-card pt-0', className)} {...props} />
}
CardContent.displayName = 'CardContent'

export function CardFooter({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('flex items-center p-card pt-0', className)} {...props} />
}
CardFooter.displayName = 'CardFooter'

interface CardBarProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode
  note?: ReactNode
}

/** The head of a card that holds a list: low, so that the rows begin high. What it is given stands at the right end. */
export const CardBar = ({ title, note, className, children, ...props }: CardBarProps) => (
  <div
    className={cn(
      'flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1.5 border-b py-1.5 pr-2 pl-table-cell-x',
      className,
    )}
    {...props}
  >
    {title && <CardTitle>{title}</CardTitle>}
    {note && <span className="text-muted-foreground text-xs tabular-nums">{note}</span>}
    {children && (
      <div className="flex flex-wrap items-center justify-end gap-2 has-[button]:ml-auto md:ml-auto">{children}</div>
    )}
  </div>
)
