import { Label as LabelPrimitive } from 'radix-ui'
import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

export function Label({ className, ...props }: ComponentProps<typeof LabelPrimitive.Root>) {
  return (
    <LabelPrimitive.Root
      className={cn(
        'relative z-1 font-medium text-body',
        'peer-disabled:cursor-not-allowed peer-disabled:opacity-form-label-disabled',
        'has-[+:disabled]:cursor-not-allowed has-[+:disabled]:opacity-form-label-disabled',
        className,
      )}
      {...props}
    />
  )
}
Label.displayName = 'Label'
