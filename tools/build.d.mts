/**
 * Types the exports of build.mjs for TypeScript code that imports it.
 */
export const builtService: string
export function buildService(): Promise<void>
export function buildProduct(): Promise<void>
export function buildUnlessThere(folder: string, sources: string[], ...options: string[]): Promise<void>
