/*
 * Replaces the network in tests: `serve` stubs the global fetch, answers from a table and returns
 * a list that grows with each request. Tokens and JSON answers are built here too.
 */
import { vi } from 'vitest'

/** An access token whose payload reads as the service would write it. */
export function accessToken(user: string, number = 1, expiresIn = 900): string {
  // `exp` counts seconds, not milliseconds; `number` tells tokens of one user apart.
  const payload = { sub: user, exp: Math.floor(Date.now() / 1000) + expiresIn, number }
  return `head.${btoa(JSON.stringify(payload)).replace(/\+/g, '-').replace(/\//g, '_').replace(/=/g, '')}.sign`
}

export const json = (body: unknown, status = 200): Response =>
  new Response(JSON.stringify(body), { status, headers: { 'Content-Type': 'application/json' } })

export interface SentRequest {
  method: string
  path: string
  headers: Headers
  body: unknown
}

type Answer = (request: SentRequest) => Response | Promise<Response>

/** Stands in for the network: answers by "METHOD /path", and keeps what was sent. */
export function serve(answers: Record<string, Answer>): SentRequest[] {
  const sent: SentRequest[] = []
  vi.stubGlobal('fetch', async (address: string, init: RequestInit = {}) => {
    const url = new URL(address)
    const method = init.method ?? 'GET'
    const body = typeof init.body === 'string' ? JSON.parse(init.body) : init.body
    const request = { method, path: url.pathname + url.search, headers: new Headers(init.headers), body }
    // Recorded before the answer is sought, so aborted and unanswered requests are listed too.
    sent.push(request)
    // Gives the caller a turn to abort right after the call.
    await Promise.resolve()
    if (init.signal?.aborted) throw new DOMException('aborted', 'AbortError')
    // The query is left out of the key but kept in the recorded path.
    const answer = answers[`${method} ${url.pathname}`]
    if (!answer) throw new TypeError('Failed to fetch')
    return answer(request)
  })
  return sent
}

export const pathsOf = (sent: SentRequest[]): string[] => sent.map(({ method, path }) => `${method} ${path}`)
