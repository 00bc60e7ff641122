import { promisify } from 'node:util'
import { gzip } from 'node:zlib'
import { type Endpoint, needsNoWorkspace } from '#domain/endpoint.ts'

const smallest = 1024

/**
 * The length of a compressed answer tells something of what it holds, so none that carries tokens is compressed. People
 * get those when they sign in, and by writes of their account.
 */
const mayCarryTokens = ({ access, method }: Endpoint): boolean =>
  access === 'anyone' || (method !== 'GET' && needsNoWorkspace(access))

/** A list takes a tenth of the time on its way to a phone. Undefined where it goes out as it is. */
export async function compressedAnswer(
  endpoint: Endpoint,
  accepted: string | undefined,
  answer: Uint8Array<ArrayBuffer>,
): Promise<Uint8Array<ArrayBuffer> | undefined> {
  if (answer.length < smallest || !accepted?.includes('gzip') || mayCarryTokens(endpoint)) return undefined
  return new Uint8Array(await promisify(gzip)(answer))
}
