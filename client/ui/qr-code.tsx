import { toDataURL } from 'qrcode'
import { useEffect, useState } from 'react'
import { cn } from './cn.ts'

/** On white also in the dark theme, as cameras want it. */
export function QrCode({ text, label, className }: { text: string; label: string; className?: string }) {
  const [image, setImage] = useState('')
  useEffect(() => {
    let isWanted = true
    toDataURL(text, { margin: 2, width: 400 }).then(
      (address) => isWanted && setImage(address),
      (error: unknown) => console.error('No QR code could be drawn:', error),
    )
    return () => {
      isWanted = false
    }
  }, [text])
  return (
    <span className={cn('flex size-44 overflow-hidden rounded-card border', className)}>
      {image && <img src={image} alt={label} className="size-full" />}
    </span>
  )
}
