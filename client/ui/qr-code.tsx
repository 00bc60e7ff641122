import { type ReactNode, useEffect, useState } from 'react'
import { cn } from './cn.ts'

interface QrCodeProps {
  text: string
  label: string
  /** Stands there until the code is drawn. */
  waiting?: ReactNode
  className?: string
}

/** On white also in the dark theme, as cameras want it. */
export function QrCode({ text, label, waiting, className }: QrCodeProps) {
  const [image, setImage] = useState('')
  useEffect(() => {
    let isWanted = true
    const draw = async () => {
      // Nobody waits for it, so it doesn't hold up what does count.
      const { toDataURL } = await import('qrcode')
      const address = await toDataURL(text, { margin: 2, width: 400 })
      if (isWanted) setImage(address)
    }
    draw().catch((error: unknown) => console.error('No QR code could be drawn:', error))
    return () => {
      isWanted = false
    }
  }, [text])
  return (
    <span
      className={cn(
        'flex size-44 overflow-hidden rounded-card border',
        !image && waiting && 'border-dashed',
        className,
      )}
    >
      {image ? <img src={image} alt={label} className="size-full" /> : waiting}
    </span>
  )
}
