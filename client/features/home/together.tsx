import { createContext, type ReactNode, use, useCallback, useId, useLayoutEffect, useMemo, useState } from 'react'

interface Gathering {
  isComplete: boolean
  /** The parts that were missing when the others were shown; nothing before that. */
  late: ReadonlySet<string> | undefined
  report: (part: string, isPending: boolean) => void
}

const Parts = createContext<Gathering>({ isComplete: true, late: undefined, report: () => undefined })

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
  const [late, setLate] = useState<ReadonlySet<string>>()
  const [isLongAgo, setLongAgo] = useState(false)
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
  if (!late && (isComplete || isLongAgo)) setLate(pending)

  useLayoutEffect(() => {
    setBegun(true)
    const timer = setTimeout(() => setLongAgo(true), patience)
    return () => clearTimeout(timer)
  }, [])

  const gathering = useMemo(() => ({ isComplete, late, report }), [isComplete, late, report])
  return (
    <Parts value={gathering}>
      {!late && placeholder}
      <div className={late ? 'contents' : 'hidden'}>{children}</div>
    </Parts>
  )
}

/**
 * A part says whether it still waits for its first answer, and learns whether it may take its room: with the first ones,
 * or once all have their answers.
 */
export function useTogether(isPending: boolean): boolean {
  const { isComplete, late, report } = use(Parts)
  const id = useId()
  useLayoutEffect(() => {
    report(id, isPending)
    return () => report(id, false)
  }, [report, id, isPending])
  return isComplete || (late !== undefined && !late.has(id))
}
