/** Like `fetch`, which can't tell how much of a file has left. */
export const fetchWithProgress = (
  url: string,
  { method = 'GET', headers, body, credentials, signal }: RequestInit,
  onProgress: (share: number) => void,
): Promise<Response> =>
  new Promise((resolve, reject) => {
    const request = new XMLHttpRequest()
    request.open(method, url)
    request.withCredentials = credentials === 'include'
    // Keeps the bytes as they came, so the `Response` made from them can still be read as text or
    // JSON.
    request.responseType = 'blob'
    // Headers can be set only after `open`.
    for (const [name, value] of new Headers(headers)) request.setRequestHeader(name, value)
    // `total` is 0 while the length is unknown; that reports 0 instead of dividing by it.
    request.upload.addEventListener('progress', ({ loaded, total }) => onProgress(total > 0 ? loaded / total : 0))
    request.addEventListener('load', () => {
      const type = request.getResponseHeader('content-type') ?? 'application/octet-stream'
      resolve(new Response(request.response, { status: request.status, headers: { 'content-type': type } }))
    })
    // The same error type as `fetch` gives, so `apiFetch` judges a broken upload like any other
    // lost connection.
    request.addEventListener('error', () => reject(new TypeError('Failed to fetch')))
    request.addEventListener('abort', () => reject(new DOMException('The upload was given up', 'AbortError')))
    // Rejects indirectly: `abort()` fires the event handled above.
    signal?.addEventListener('abort', () => request.abort(), { once: true })
    request.send(body as XMLHttpRequestBodyInit)
  })
