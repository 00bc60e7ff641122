import { useRef, useState } from 'react'
import { classifyError, describeFailure, failureFrom } from '#domain/failures.ts'

/** Why it failed, as far as that can be said; else that it failed. */
export function failureText(error: unknown, fallback: string): string {
  const isUnexplained = failureFrom(error).code === undefined && classifyError(error) === 'UNKNOWN'
  return isUnexplained ? fallback : describeFailure(error).text
}

/** One thing at a time, with its failure shown beside it until the next try. */
export function useAct() {
  const [running, setRunning] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)
  const isUnderWay = useRef(false)
  const act = async (name: string, fallback: string, work: () => Promise<unknown>): Promise<void> => {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setRunning(name)
    setError(null)
    try {
      await work()
    } catch (failure) {
      setError(failureText(failure, fallback))
    } finally {
      isUnderWay.current = false
      setRunning(null)
    }
  }
  return { running, error, act, forget: () => setError(null) }
}
