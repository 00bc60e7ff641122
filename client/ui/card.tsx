import { cva, type VariantProps } from 'class-variance-authority'
import { type ComponentProps, type ReactNode, useLayoutEffect, useRef } from 'react'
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

export interface CardFact {
  name: string
  value: ReactNode
  /** Says more of it to whoever rests on it. */
  note?: string
  /** For what asks for something. */
  isOpen?: boolean
}

interface CardBarProps extends Omit<ComponentProps<'div'>, 'title'> {
  title?: ReactNode
  note?: ReactNode
  /** Counts and sums of what the card holds: quiet figures, where tiles would push the rows down. */
  facts?: readonly CardFact[] | undefined
}

/** The head of a card that holds a list: low, so that the rows begin high. What it is given stands at the right end. */
export const CardBar = ({ title, note, facts = [], className, children, ...props }: CardBarProps) => (
  <div
    className={cn(
      'flex min-h-11 flex-wrap items-center gap-x-3 gap-y-1.5 border-b py-1.5 pr-2 pl-table-cell-x',
      className,
    )}
    {...props}
  >
    {title && <CardTitle>{title}</CardTitle>}
    {note && <span className="text-muted-foreground text-xs tabular-nums">{note}</span>}
    {facts.length > 0 && (
      <dl className="flex flex-wrap gap-x-5 gap-y-1 text-xs max-md:order-last max-md:w-full md:grow md:justify-end md:pr-1">
        {facts.map(({ name, value, note, isOpen }) => (
          <div key={name} title={note} className="flex items-baseline gap-1.5">
            <dt className="text-muted-foreground">{name}</dt>
            <dd className={cn('font-semibold tabular-nums', isOpen && 'text-warning')}>{value}</dd>
          </div>
        ))}
      </dl>
    )}
    {children && (
      <div
        className={cn(
          'flex flex-wrap items-center justify-end gap-2',
          facts.length > 0 ? 'ml-auto' : 'has-[a,button]:ml-auto md:ml-auto',
          // On a phone several controls would break into ragged rows, so each fills its own.
          'max-md:has-[>:nth-child(2)]:w-full max-md:has-[>:nth-child(2)]:*:flex-auto',
        )}
      >
        {children}
      </div>
    )}
  </div>
)

interface TableBarProps extends ComponentProps<'div'> {
  /** Is the card's head as well, where another line would push the rows too low. */
  isHead?: boolean
}

/**
 * The slim line between a card's head and its table, for what concerns the ticked rows. Both stay in sight while the
 * rows pass, so the table's head has to know how high the bar is.
 */
export function TableBar({ isHead = false, className, ...props }: TableBarProps) {
  const bar = useRef<HTMLDivElement>(null)
  useLayoutEffect(() => {
    const element = bar.current
    const card = element?.parentElement
    if (!element || !card) return
    const tell = () => card.style.setProperty('--table-bar-height', `${element.offsetHeight}px`)
    const observer = new ResizeObserver(tell)
    observer.observe(element)
    return () => {
      observer.disconnect()
      card.style.removeProperty('--table-bar-height')
    }
  }, [])
  return (
    <div ref={bar} className="border-b bg-card mouse:@container md:sticky md:top-0 md:z-5">
      <div
        className={cn(
          'flex min-h-table-bar flex-wrap items-center gap-x-3 gap-y-1 px-table-cell-x py-1.5 text-xs',
          isHead && 'min-h-11 pr-2',
          className,
        )}
        {...props}
      />
    </div>
  )
}
