import type { ReactNode } from 'react'
import { cn } from './cn.ts'
import { Label } from './label.tsx'

interface FieldProps {
  label: string
  /** The id of the control inside. */
  htmlFor: string
  className?: string
  children: ReactNode
}

/** A control under its name, for forms that keep their own state; `FormItem` is for those of react-hook-form. */
export const Field = ({ label, htmlFor, className, children }: FieldProps) => (
  <div className={cn('grid gap-1.5', className)}>
    <Label htmlFor={htmlFor}>{label}</Label>
    {children}
  </div>
)
