import type { ComponentProps, MouseEvent } from 'react'
import { resolveAttachmentUrl } from './address.ts'
import { openWindow, showFile } from './open-window.ts'

/** A link to an uploaded file, by the address that records keep. */
export function AttachmentLink({ href = '', target, onClick, ...props }: ComponentProps<'a'>) {
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    onClick?.(event)
    if (event.defaultPrevented) return
    event.preventDefault()
    void showFile(() => resolveAttachmentUrl(href), target === '_blank' ? openWindow() : null)
  }
  return <a href={href} target={target} onClick={open} {...props} />
}
