import { type Refusal, refuse } from '../../core/refusal.ts'

/** Where a provider answers, with the key that was entered for this origin. */
export interface Account {
  address: string
  key: string | undefined
}

interface Asked {
  body?: object
  signal: AbortSignal
}

export const notUnderstood = 'AI_REQUEST_REFUSED'

/** Neither the key nor the provider's own words reach a person. */
export const unavailable = (cause: unknown, code = 'AI_UNAVAILABLE'): Refusal =>
  Object.assign(refuse(503, code, 'AI 服务暂时不可用，请稍后重试或手工处理'), { cause })

/** What a provider has answered in place of what was asked. */
export class ProviderFailure extends Error {
  constructor(readonly status: number) {
    super(`the provider answered ${status}`)
  }
}

function refusalFor(status: number): Refusal {
  const cause = new ProviderFailure(status)
  if (status === 429) return Object.assign(refuse(503, 'AI_BUSY', 'AI 服务当前繁忙，请稍等片刻后重试'), { cause })
  if (status === 401 || status === 403) {
    return Object.assign(refuse(503, 'AI_KEY_REFUSED', 'AI 服务拒绝了平台的密钥，请联系系统管理员'), { cause })
  }
  const isOurs = status >= 400 && status < 500 && status !== 402
  return unavailable(cause, isOurs ? notUnderstood : undefined)
}

const isSendable = (key: string): boolean => /^[\x21-\x7e]+$/.test(key)

/**
 * The only place from which anything leaves for a provider. A redirect could lead to somebody else, so none is
 * followed.
 */
export async function askProvider({ address, key }: Account, path: string, { body, signal }: Asked): Promise<Response> {
  // Sent all the same, it would stand in the error, and so in the log.
  if (key && !isSendable(key)) throw unavailable(new Error('the key holds characters that no header can carry'))
  const response = await fetch(`${address.replace(/\/+$/, '')}/${path}`, {
    method: body ? 'POST' : 'GET',
    redirect: 'error',
    headers: { ...(body && { 'content-type': 'application/json' }), ...(key && { authorization: `Bearer ${key}` }) },
    ...(body && { body: JSON.stringify(body) }),
    signal,
  }).catch((error: unknown) => {
    throw unavailable(error)
  })
  if (response.ok) return response
  await response.body?.cancel()
  throw refusalFor(response.status)
}
