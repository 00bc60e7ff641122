import type { ComponentProps } from 'react'
import { cn } from '#client/ui/cn.ts'

/**
 * Leads to the request form as to a new document: only then does the browser itself ask before its back button drops what
 * was typed.
 */
export const RequestLink = ({ className, ...props }: Omit<ComponentProps<'a'>, 'href'>) => (
  <a
    href="/request"
    className={cn('focus-ring rounded-skeleton text-primary underline underline-offset-4', className)}
    {...props}
  />
)
