const TIMED_OUT = '请求超时，请稍后重试'

export interface Sent extends RequestInit {
  /** How much of the body has left, from 0 to 1. */
  onProgress?: ((share: number) => void) | undefined
}

/** Waits so long for the head of an answer. The caller's signal goes on to govern the body. */
export async function fetchWithTimeout(
  url: string,
  { onProgress, ...init }: Sent,
  milliseconds: number,
): Promise<Response> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), milliseconds)
  try {
    const signal = init.signal ? AbortSignal.any([init.signal, limit.signal]) : limit.signal
    if (!onProgress) return await fetch(url, { ...init, signal })
    const { fetchWithProgress } = await import('./fetch-with-progress.ts')
    return await fetchWithProgress(url, { ...init, signal }, onProgress)
  } catch (error) {
    if (init.signal?.aborted) throw new DOMException('The caller gave up the request', 'AbortError')
    throw limit.signal.aborted ? new Error(TIMED_OUT) : error
  } finally {
    clearTimeout(timer)
  }
}
