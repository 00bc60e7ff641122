/**
 * Types for TypeScript code that uses these exports of the plain JavaScript module.
 */
export const root: string
export function run(command: string, args: string[]): void
export function findBrowser(options?: { isHeadless?: boolean }): string | undefined
