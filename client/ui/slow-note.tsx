import { useEffect, useState } from 'react'

const patience = 4000

/** After a few seconds a loading state says why nothing comes. A request that fails meanwhile is repeated by itself. */
export function SlowNote({ className }: { className?: string }) {
  const [isSlow, setSlow] = useState(false)
  useEffect(() => {
    const timer = setTimeout(() => setSlow(true), patience)
    return () => clearTimeout(timer)
  }, [])
  return (
    isSlow && (
      <p role="status" className={`text-center text-muted-foreground text-sm ${className ?? ''}`}>
        服务器暂时没有响应，正在继续尝试…
      </p>
    )
  )
}
