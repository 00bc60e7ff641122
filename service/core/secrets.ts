import { createCipheriv, createDecipheriv, createHash, randomBytes } from 'node:crypto'

/** A secret to hand out once; the database keeps only its hash. */
export const newSecret = (): string => randomBytes(32).toString('base64url')
export const hashOf = (secret: string): string => createHash('sha256').update(secret).digest('base64url')

const cipher = 'aes-256-gcm'
const [nonceLength, tagLength] = [12, 16]

/** What only the holder of the key can read again. */
export function seal(key: Uint8Array, content: Uint8Array): Buffer {
  const nonce = randomBytes(nonceLength)
  const sealing = createCipheriv(cipher, key, nonce)
  const sealed = Buffer.concat([sealing.update(content), sealing.final()])
  return Buffer.concat([nonce, sealing.getAuthTag(), sealed])
}

/** Fails for another key, and where somebody has changed what was sealed. */
export function unseal(key: Uint8Array, sealed: Buffer): Buffer {
  const opening = createDecipheriv(cipher, key, sealed.subarray(0, nonceLength), { authTagLength: tagLength })
  opening.setAuthTag(sealed.subarray(nonceLength, nonceLength + tagLength))
  return Buffer.concat([opening.update(sealed.subarray(nonceLength + tagLength)), opening.final()])
}
