import { cva, type VariantProps } from 'class-variance-authority'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

const badgeVariants = cva(
  [
    'inline-flex min-h-badge max-w-full items-center overflow-hidden whitespace-nowrap rounded-pill border px-badge-x',
    'py-badge-y font-semibold text-xs leading-4 transition-colors duration-micro',
  ],
  {
    variants: {
      variant: {
        default: 'border-transparent bg-primary text-primary-foreground hover:bg-primary/90',
        secondary: 'border-transparent bg-secondary text-secondary-foreground hover:bg-secondary/80',
        destructive: 'border-transparent bg-destructive text-destructive-foreground hover:bg-destructive/90',
        success: 'border-transparent bg-success text-success-foreground hover:bg-success/90',
        warning: 'border-transparent bg-warning text-warning-foreground hover:bg-warning/90',
        outline: 'border-input/50 text-foreground',
      },
    },
    defaultVariants: { variant: 'default' },
  },
)

const tones = {
  neutral: 'bg-muted text-muted-foreground',
  primary: 'bg-primary/10 text-primary',
  info: 'bg-info/10 text-info',
  success: 'bg-success/10 text-success',
  warning: 'bg-warning/10 text-warning',
  destructive: 'bg-destructive/10 text-destructive',
}
export type Tone = keyof typeof tones

/** The state of a row in a list, where a filled badge would be louder than the text beside it. */
export const ToneBadge = ({ tone = 'neutral', className, ...props }: ComponentProps<'span'> & { tone?: Tone }) => (
  <span
    className={cn(
      'relative inline-flex max-w-full items-center whitespace-nowrap rounded-pill px-badge-x py-badge-y text-xs md:-top-px',
      tones[tone],
      className,
    )}
    {...props}
  />
)

export function Badge({ className, variant, ...props }: ComponentProps<'div'> & VariantProps<typeof badgeVariants>) {
  return <div className={cn(badgeVariants({ variant }), className)} {...props} />
}
Badge.displayName = 'Badge'
