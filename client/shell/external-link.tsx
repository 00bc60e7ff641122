import type { ComponentProps, MouseEvent } from 'react'
import { openExternalUrl } from './site-links.ts'

/** A link out of the client, which each shell opens in its own way. */
export function ExternalLink({ href, onClick, ...props }: ComponentProps<'a'> & { href: string }) {
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    onClick?.(event)
    if (event.defaultPrevented || event.metaKey || event.ctrlKey || event.shiftKey || event.altKey) return
    event.preventDefault()
    openExternalUrl(href)
  }
  return <a href={href} onClick={open} {...props} />
}
