import type { ComponentProps } from 'react'
import { cn } from './cn.ts'
import { ignoreKeysWhileComposing } from './composing.ts'
import { textField } from './input.tsx'

export function Textarea({ className, onKeyDown, ...props }: ComponentProps<'textarea'>) {
  return (
    <textarea
      className={cn(textField, 'min-h-control-textarea py-control-y text-body', className)}
      onKeyDown={ignoreKeysWhileComposing(onKeyDown)}
      {...props}
    />
  )
}
Textarea.displayName = 'Textarea'
