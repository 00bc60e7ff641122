import { createRequire } from 'node:module'
import type axe from 'axe-core'

declare global {
  interface Window {
    /** There once the script below has run in the page. */
    axe: typeof axe
  }
}

/** Finds what keeps people from using a page. */
export const axeScript = { path: createRequire(import.meta.url).resolve('axe-core') }
