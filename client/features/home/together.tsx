import {
  createContext,
  type ReactNode,
  use,
  useCallback,
  useEffect,
  useId,
  useLayoutEffect,
  useMemo,
  useState,
} from 'react'
import { useIsMemberKnown } from '#client/core/workspace/permissions.ts'
import { SlowNote } from '#client/ui/slow-note.tsx'

interface Gathering {
  isComplete: boolean
  /** The parts that were missing when the others were shown; nothing before that. */
  late: ReadonlySet<string> | undefined
  report: (part: string, isPending: boolean) => void
}

const Parts = createContext<Gathering>({ isComplete: true, late: undefined, report: () => undefined })

/** A part that takes far longer than any answer before doesn't hold up the others: something is wrong with it. */
function patience(): number {
  const answers = performance.getEntriesByType('resource').filter(({ name }) => name.includes('/api/'))
  return Math.min(Math.max(2000, ...answers.map(({ duration }) => duration * 3)), 8000)
}

interface TogetherProps {
  /** Stands in for the parts until they are shown. */
  placeholder: ReactNode
  children: ReactNode
}

/**
 * Shows its parts at once when each has its first answer. Some turn out to have nothing to say, and shown one by one they
 * would push each other around under somebody's pointer.
 */
export function Together({ placeholder, children }: TogetherProps) {
  const [pending, setPending] = useState<ReadonlySet<string>>(new Set())
  const [late, setLate] = useState<ReadonlySet<string>>()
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
  const isMemberKnown = useIsMemberKnown()
  const isComplete = hasBegun && pending.size === 0
  if (!late && isComplete) setLate(pending)

  useLayoutEffect(() => setBegun(true), [])
  // Each answer gives the next ones time.
  useEffect(() => {
    if (!isMemberKnown || late) return
    const timer = setTimeout(() => setLate(pending), patience())
    return () => clearTimeout(timer)
  }, [isMemberKnown, late, pending])

  const gathering = useMemo(() => ({ isComplete, late, report }), [isComplete, late, report])
  return (
    <Parts value={gathering}>
      {pending.size > 0 && <SlowNote className="pb-3" />}
      {!late && placeholder}
      <div hidden={!late}>{children}</div>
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
  const isAwaited = !useIsMemberKnown() || isPending
  useLayoutEffect(() => {
    report(id, isAwaited)
    return () => report(id, false)
  }, [report, id, isAwaited])
  return isComplete || (late !== undefined && !late.has(id))
}
