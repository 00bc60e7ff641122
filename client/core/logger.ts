/*
 * Writes log lines to the console in one form: time, level, message and, if there is any, the
 * context as JSON. Warnings and errors are always written, the other levels only while debugging
 * is switched on in the desktop application.
 */
import { desktopBridge } from './platform/bridges.ts'
import { readStored } from './storage.ts'

type Context = Record<string, unknown>

/**
 * Asked anew for each message, so the window's flag works without a reload.
 */
const isDebugging = (): boolean =>
  desktopBridge() !== undefined && (window.__ZELM_DESKTOP_DEBUG__ === true || readStored('zelm_desktop_debug') === '1')

/**
 * "WARN" is padded to "WARN ", so that messages line up. An empty context adds nothing.
 */
function line(level: string, message: string, context: Context = {}): string {
  const head = `[${new Date().toISOString()}] [${level.padEnd(5)}] ${message}`
  return Object.keys(context).length > 0 ? `${head} ${serialise(context)}` : head
}

/**
 * A circular object or a BigInt makes `JSON.stringify` throw; a log line must not fail the work it
 * tells of.
 */
function serialise(context: Context): string {
  try {
    return JSON.stringify(context)
  } catch {
    return '[context can not be written as text]'
  }
}

export const appLogger = {
  debug(message: string, context?: Context): void {
    if (isDebugging()) console.debug(line('DEBUG', message, context))
  },
  info(message: string, context?: Context): void {
    if (isDebugging()) console.log(line('INFO', message, context))
  },
  warn(message: string, context?: Context): void {
    console.warn(line('WARN', message, context))
  },
  error(message: string, error?: unknown, context?: Context): void {
    // JSON leaves out an error's message and stack, as they aren't enumerable, so they are copied
    // by name.
    const cause = error instanceof Error ? { error: error.message, stack: error.stack } : { error }
    console.error(line('ERROR', message, error === undefined ? context : { ...context, ...cause }))
  },
}
