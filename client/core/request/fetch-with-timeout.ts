const TIMED_OUT = '请求超时，请稍后重试'

/** Waits so long for the head of an answer. The caller's signal goes on to govern the body. */
export async function fetchWithTimeout(url: string, init: RequestInit, milliseconds: number): Promise<Response> {
  const limit = new AbortController()
  const timer = setTimeout(() => limit.abort(), milliseconds)
  try {
    return await fetch(url, {
      ...init,
      signal: init.signal ? AbortSignal.any([init.signal, limit.signal]) : limit.signal,
    })
  } catch (error) {
    if (init.signal?.aborted) throw new DOMException('The caller gave up the request', 'AbortError')
    throw limit.signal.aborted ? new Error(TIMED_OUT) : error
  } finally {
    clearTimeout(timer)
  }
}
