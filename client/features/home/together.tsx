import { createContext, type ReactNode, use, useCallback, useId, useLayoutEffect, useMemo, useState } from 'react'

interface Gathering {
  isComplete: boolean
  report: (part: string, isPending: boolean) => void
}

const Parts = createContext<Gathering>({ isComplete: true, report: () => undefined })

/** Nobody stares at grey bars for longer: what has come by then is shown. */
const patience = 1000

interface TogetherProps {
  /** Stands in for the parts until they are shown. */
  placeholder: ReactNode
  children: ReactNode
}

/** Shows its parts at once when each has its first answer, so that nothing moves under somebody's pointer. */
export function Together({ placeholder, children }: TogetherProps) {
  const [pending, setPending] = useState<ReadonlySet<string>>(new Set())
  const [isShown, setShown] = useState(false)
  const [hasBegun, setBegun] = useState(false)
  const report = useCallback((part: string, isPending: boolean) => {
    setPending((parts) => {
      if (parts.has(part) === isPending) return parts
      const next = new Set(parts)
      if (isPending) next.add(part)
      else next.delete(part)
      return next
    })
  }, [])
  const isComplete = hasBegun && pending.size === 0
  if (isComplete && !isShown) setShown(true)

  useLayoutEffect(() => {
    setBegun(true)
    const timer = setTimeout(() => setShown(true), patience)
    return () => clearTimeout(timer)
  }, [])

  const gathering = useMemo(() => ({ isComplete, report }), [isComplete, report])
  return (
    <Parts value={gathering}>
      {!isShown && placeholder}
      <div className={isShown ? 'contents' : 'hidden'}>{children}</div>
    </Parts>
  )
}

/** A part says whether it still waits for its first answer, and learns whether all have theirs. */
export function useTogether(isPending: boolean): boolean {
  const { isComplete, report } = use(Parts)
  const id = useId()
  useLayoutEffect(() => {
    report(id, isPending)
    return () => report(id, false)
  }, [report, id, isPending])
  return isComplete
}
