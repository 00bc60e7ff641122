import { vi } from 'vitest'
import { patience } from './patience.ts'

/** The usual second is too short on a busy machine. */
const { waitFor } = vi
const patiently: typeof waitFor = (check, options = patience) => waitFor(check, options)
// Files that share a process each come by here.
if (waitFor.name !== patiently.name) vi.waitFor = patiently

if ('document' in globalThis) {
  const { configure } = await import('@testing-library/react')
  configure({ asyncUtilTimeout: patience })
}
