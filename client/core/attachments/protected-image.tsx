import { type ComponentProps, useEffect, useState } from 'react'
import { resolveAttachmentUrl } from './address.ts'

/** Draws an uploaded picture; nothing until it may be shown, and nothing if it may not. */
export function ProtectedImage({ src = '', alt = '', ...props }: ComponentProps<'img'>) {
  const [shown, setShown] = useState<{ src: string; url: string }>()

  useEffect(() => {
    let isWanted = true
    setShown(undefined)
    resolveAttachmentUrl(src).then(
      (url) => isWanted && setShown({ src, url }),
      () => undefined,
    )
    return () => {
      isWanted = false
    }
  }, [src])

  return shown?.src === src ? <img {...props} src={shown.url} alt={alt} /> : null
}
