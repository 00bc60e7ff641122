import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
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
