interface Moment {
  /** In milliseconds: then it runs, idle or not. */
  latest?: number
  /** Where the browser can't tell when it is idle. */
  delay?: number
}

/** Runs when the browser has nothing else to do. Returns what takes it back. */
export function whenIdle(run: () => void, { latest, delay = 2000 }: Moment = {}): () => void {
  if (!('requestIdleCallback' in window)) {
    const timer = setTimeout(run, delay)
    return () => clearTimeout(timer)
  }
  const handle = window.requestIdleCallback(run, latest === undefined ? undefined : { timeout: latest })
  return () => window.cancelIdleCallback(handle)
}
