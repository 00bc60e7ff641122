import type { ComponentProps, MouseEvent } from 'react'
import { openExternalUrl } from './site-links.ts'

/** With one of these keys the browser opens a link as the person wishes. */
export const isPlainPress = ({ metaKey, ctrlKey, shiftKey, altKey }: MouseEvent): boolean =>
  !(metaKey || ctrlKey || shiftKey || altKey)

/** A link out of the client, which each shell opens in its own way. */
export function ExternalLink({ href, onClick, ...props }: ComponentProps<'a'> & { href: string }) {
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    onClick?.(event)
    if (event.defaultPrevented || !isPlainPress(event)) return
    event.preventDefault()
    openExternalUrl(href)
  }
  return <a href={href} onClick={open} {...props} />
}
