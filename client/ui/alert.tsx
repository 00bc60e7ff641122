import { WarningIcon } from '@phosphor-icons/react/Warning'
import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps, ReactNode } from 'react'
import { cn } from './cn.ts'

const alertVariants = cva(
  [
    'relative grid w-full gap-x-2.5 rounded-alert border-alert-border p-alert text-sm',
    '[&:has(>svg:first-child)]:grid-cols-[auto_minmax(0,1fr)] [&>svg:first-child]:row-span-3',
    '[&>svg:first-child]:mt-0.5 [&>svg:first-child]:size-icon [&>svg~*]:col-start-2',
  ],
  {
    variants: {
      variant: {
        default: 'bg-background text-foreground',
        destructive: 'border-destructive/50 text-destructive dark:border-destructive',
      },
    },
    defaultVariants: { variant: 'default' },
  },
)

export function Alert({ className, variant, ...props }: ComponentProps<'div'> & VariantProps<typeof alertVariants>) {
  return <div role="alert" className={cn(alertVariants({ variant }), className)} {...props} />
}
Alert.displayName = 'Alert'

interface WarningBarProps extends Omit<ComponentProps<'div'>, 'title'> {
  title: ReactNode
  text: ReactNode
}

/** What speaks against going on with a page's work, above it and in one line, so that the work still begins high. */
export const WarningBar = ({ title, text, children, ...props }: WarningBarProps) => (
  <div
    role="status"
    className="flex min-h-10 flex-wrap items-center gap-x-3 gap-y-2 rounded-card border border-warning/40 bg-warning/10 py-1.5 pr-2 pl-table-cell-x text-sm"
    {...props}
  >
    <WarningIcon aria-hidden weight="duotone" className="size-icon shrink-0 text-warning" />
    <div className="flex min-w-0 flex-1 basis-56 flex-wrap gap-x-3">
      <p className="font-medium">{title}</p>
      <p className="text-muted-foreground">{text}</p>
    </div>
    {children}
  </div>
)

export function AlertTitle({ className, children, ...props }: ComponentProps<'h5'>) {
  return (
    <h5 className={cn('mb-0.5 font-medium leading-normal tracking-tight', className)} {...props}>
      {children}
    </h5>
  )
}
AlertTitle.displayName = 'AlertTitle'

export function AlertDescription({ className, ...props }: ComponentProps<'div'>) {
  return <div className={cn('text-sm [&_p]:leading-relaxed', className)} {...props} />
}
AlertDescription.displayName = 'AlertDescription'
