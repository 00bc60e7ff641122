import { cva, type VariantProps } from 'class-variance-authority'
import { Slot } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { swallow, useHeldFocus } from './use-held-focus.ts'

export const buttonVariants = cva(
  [
    'focus-ring inline-flex max-w-full shrink-0 select-none items-center justify-center gap-1.5 overflow-hidden',
    // The narrowest windows, and pages at 400 %, have no room for a long name in one line.
    'max-[22rem]:whitespace-normal max-[22rem]:leading-tight',
    'whitespace-nowrap rounded-button font-medium text-body transition duration-micro ease-standard',
    'motion-safe:active:scale-98 disabled:pointer-events-none disabled:cursor-not-allowed disabled:opacity-50',
    'aria-disabled:pointer-events-none aria-disabled:cursor-not-allowed aria-disabled:opacity-50',
    '[&_svg]:pointer-events-none [&_svg]:shrink-0 [&_svg:not([class*=size-])]:size-icon',
  ],
  {
    variants: {
      variant: {
        default: 'bg-button-primary text-button-primary-foreground',
        destructive: 'bg-destructive text-destructive-foreground hover:bg-destructive/90',
        outline: 'border border-input/60 bg-background hover:bg-accent hover:text-accent-foreground',
        secondary: 'bg-secondary text-secondary-foreground hover:bg-secondary/70',
        ghost: 'hover:bg-accent hover:text-accent-foreground',
        link: 'text-primary underline-offset-4 hover:underline',
      },
      size: {
        default: 'h-button-default px-button-default',
        sm: 'h-button-small px-button-small',
        lg: 'h-button-large px-button-large',
        icon: 'size-button-icon',
        'icon-sm': 'size-button-icon-small',
      },
    },
    defaultVariants: { variant: 'default', size: 'default' },
  },
)

export type ButtonProps = ComponentProps<'button'> & VariantProps<typeof buttonVariants> & { asChild?: boolean }

/** A link has no `disabled`: it is announced as such, leaves the tab order and goes nowhere. */
const disabledChild = { 'aria-disabled': true, tabIndex: -1, onClickCapture: swallow }

export function Button({ variant, size, asChild = false, className, disabled, ...props }: ButtonProps) {
  const held = useHeldFocus({ disabled, ...props })
  const look = cn(buttonVariants({ variant, size }), className)
  if (asChild) return <Slot.Root className={look} {...props} {...(disabled ? disabledChild : null)} />
  return <button className={look} {...held} />
}
Button.displayName = 'Button'
