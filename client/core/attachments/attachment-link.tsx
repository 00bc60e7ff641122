import type { ComponentProps, MouseEvent } from 'react'
import { reportError } from '../errors/report.ts'
import { resolveAttachmentUrl } from './address.ts'

/** A window that is opened after the click has passed would be taken for a pop-up. */
function openWindow(): Window | null {
  const opened = window.open('about:blank', '_blank')
  if (opened) opened.opener = null
  return opened
}

async function openAttachment(address: string, target: Window | null): Promise<void> {
  try {
    const url = await resolveAttachmentUrl(address)
    if (target) target.location.replace(url)
    else window.location.assign(url)
  } catch (error) {
    target?.close()
    reportError(error, { action: '打开附件' })
  }
}

/** A link to an uploaded file, by the address that records keep. */
export function AttachmentLink({ href = '', target, onClick, ...props }: ComponentProps<'a'>) {
  const open = (event: MouseEvent<HTMLAnchorElement>) => {
    onClick?.(event)
    if (event.defaultPrevented) return
    event.preventDefault()
    void openAttachment(href, target === '_blank' ? openWindow() : null)
  }
  return <a href={href} target={target} onClick={open} {...props} />
}
