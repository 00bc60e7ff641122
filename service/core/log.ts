import { databaseError } from './database/database-error.ts'

/**
 * One line of JSON per event. Errors of the database are written without their query and values, which hold
 * people's data and hashes.
 */
export function log(level: 'info' | 'error', message: string, context: Record<string, unknown> = {}): void {
  const line = JSON.stringify({ at: new Date().toISOString(), level, message, ...context })
  if (level === 'error') console.error(line)
  else console.log(line)
}

export function logError(error: unknown, context: Record<string, unknown>): void {
  const known = databaseError(error)
  const message = messageOf(error)
  const details = known ? { code: known.code, table: known.table } : {}
  log('error', message.split('\n')[0] ?? '', { ...context, ...details, where: stackOf(error) })
}

/** What began it: the layers above say only what they were doing. */
const messageOf = (error: unknown): string => {
  if (!(error instanceof Error)) return String(error)
  return error.cause ? messageOf(error.cause) : error.message || String((error as NodeJS.ErrnoException).code)
}

const stackOf = (error: unknown): string[] =>
  (error instanceof Error ? (error.stack ?? '') : '')
    .split('\n')
    .filter((line) => /^\s+at .*(service|domain)\//.test(line))
    .slice(0, 6)
    .map((line) => line.trim())
