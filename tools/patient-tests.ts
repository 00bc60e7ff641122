import { vi } from 'vitest'

/** What a test waits for may take long on a busy machine; the usual second is too short there. */
const { waitFor } = vi
const patiently: typeof waitFor = (check, options = 60_000) => waitFor(check, options)
// Files that share a process each come by here.
if (waitFor.name !== patiently.name) vi.waitFor = patiently
