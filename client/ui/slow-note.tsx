import { createContext, type ReactNode, use, useEffect, useState } from 'react'
import { Button } from './button.tsx'
import { cn } from './cn.ts'

const patience = 4000

/** Asks at once for whatever the screen still waits for, instead of at the next repeat. The app's root provides it. */
export const ReadAgain = createContext<(() => void) | undefined>(undefined)

const IsSaid = createContext(false)

/** Says it once above a placeholder that would say it too. */
export const WithSlowNote = ({ children }: { children: ReactNode }) => (
  <>
    <SlowNote className="pt-3" />
    <IsSaid value>{children}</IsSaid>
  </>
)

/** After a few seconds a loading state says why nothing comes. A request that fails meanwhile is repeated by itself. */
export function SlowNote({ className }: { className?: string }) {
  const readAgain = use(ReadAgain)
  const isSaid = use(IsSaid)
  const [tries, setTries] = useState(0)
  const [slowAt, setSlowAt] = useState<number>()
  useEffect(() => {
    const timer = setTimeout(() => setSlowAt(tries), patience)
    return () => clearTimeout(timer)
  }, [tries])
  if (isSaid || slowAt !== tries) return null
  const retry = () => {
    setTries(tries + 1)
    readAgain?.()
  }
  return (
    <div className={cn('flex flex-wrap items-center justify-center gap-x-3 text-muted-foreground text-sm', className)}>
      <p role="status">服务器暂时没有响应，正在继续尝试…</p>
      {readAgain && (
        <Button type="button" variant="link" size="sm" className="px-0" onClick={retry}>
          重试
        </Button>
      )}
    </div>
  )
}
