/*
 * Makes and checks addresses that carry their own proof: an HMAC over workspace, path and expiry,
 * keyed with `TOKEN_SECRET`. Signing and checking build it through the same function, so changing
 * the signed text also ends addresses already given out.
 */
import { createHmac, timingSafeEqual } from 'node:crypto'
import type { Settings } from '../settings.ts'
import { addressOf, type FileRow } from './files.ts'

const validFor = 5 * 60_000

const signatureOf = ({ TOKEN_SECRET }: Settings, workspaceId: string, path: string, until: string): string =>
  createHmac('sha256', TOKEN_SECRET).update(`file ${workspaceId} ${path} ${until}`).digest('base64url')

/** The path that opens a file, for whoever holds it and for a short while. */
export function signedPath(settings: Settings, file: FileRow, now: Date): string {
  const path = addressOf(file)
  const until = String(now.getTime() + validFor)
  const signature = signatureOf(settings, file.workspaceId, path, until)
  return `${path}?${new URLSearchParams({ workspace: file.workspaceId, until, signature })}`
}

export function isSigned(
  settings: Settings,
  path: string,
  { workspace, until, signature }: { workspace: string; until: string; signature: string },
  now: Date,
): boolean {
  const right = Buffer.from(signatureOf(settings, workspace, path, until))
  const given = Buffer.from(signature)
  // `timingSafeEqual` throws on buffers of unequal length, so lengths are compared first. An
  // `until` that is no number becomes NaN, which fails the last comparison.
  return given.length === right.length && timingSafeEqual(given, right) && Number(until) > now.getTime()
}
