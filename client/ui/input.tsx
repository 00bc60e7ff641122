import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { ignoreKeysWhileComposing } from './composing.ts'

/** What text fields of one and of several lines have in common. */
export const textField = [
  'field-frame w-full min-w-0 max-w-full touch-manipulation rounded-control-web bg-background px-control-x',
  '[&[readonly]:enabled]:border-transparent [&[readonly]:enabled]:bg-muted/60',
  'placeholder:text-muted-foreground disabled:cursor-not-allowed disabled:opacity-50',
]

export function Input({ className, type, onKeyDown, ...props }: ComponentProps<'input'>) {
  return (
    <input
      type={type}
      className={cn(
        textField,
        'h-control text-control',
        'file:mr-2 file:h-full file:border-0 file:bg-transparent file:font-medium file:text-foreground',
        type === 'date' && 'date-picker-input',
        className,
      )}
      onKeyDown={ignoreKeysWhileComposing(onKeyDown)}
      {...props}
    />
  )
}
Input.displayName = 'Input'
