import { useEffect, useState } from 'react'

/** Nobody knows how far the service has come, but people see that it is at work. */
export function useRisingPercent(everyMs: number): number {
  const [percent, setPercent] = useState(0)
  useEffect(() => {
    const rising = setInterval(() => setPercent((value) => Math.min(value + 10, 90)), everyMs)
    return () => clearInterval(rising)
  }, [everyMs])
  return percent
}
