import { useRef, useState } from 'react'
import { describeFailure } from '#domain/failures.ts'

/** One thing at a time, with its failure shown beside it until the next try. */
export function useAct() {
  const [running, setRunning] = useState<string | null>(null)
  const [error, setError] = useState<string | null>(null)
  const isUnderWay = useRef(false)
  const act = async (name: string, work: () => Promise<unknown>): Promise<void> => {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setRunning(name)
    setError(null)
    try {
      await work()
    } catch (failure) {
      setError(describeFailure(failure).text)
    } finally {
      isUnderWay.current = false
      setRunning(null)
    }
  }
  return { running, error, act }
}
