import { createHash, randomBytes } from 'node:crypto'

/** A secret to hand out once; the database keeps only its hash. */
export const newSecret = (): string => randomBytes(32).toString('base64url')
export const hashOf = (secret: string): string => createHash('sha256').update(secret).digest('base64url')
