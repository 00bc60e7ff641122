import type { ComponentProps } from 'react'
import { cn } from './cn.ts'

interface PageContainerProps extends ComponentProps<'div'> {
  variant?: 'default' | 'narrow'
}

/** The frame around a page's content; a heading directly inside is drawn as the page's title. */
export function PageContainer({ variant = 'default', className, ...props }: PageContainerProps) {
  return (
    <div
      data-ui="page-container"
      data-page-variant={variant}
      className={cn(
        // The last row can be scrolled out from below a phone's buttons at the lower edge.
        'mx-auto w-full px-page-x py-page-y has-data-[mobile-action-bar=true]:pb-24',
        'mouse:has-data-[mobile-action-bar=true]:pb-page-y',
        variant === 'narrow' ? 'max-w-4xl' : 'max-w-content',
        '[&>h1]:mb-3 [&>h1]:font-semibold [&>h1]:text-lg',
        '[&>h2]:font-semibold [&>h2]:text-xl [&>h2]:tracking-tight',
        className,
      )}
      {...props}
    />
  )
}
