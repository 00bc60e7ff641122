import { currentWorkspaceId } from '../company/current-id.ts'

type Read = () => Promise<unknown>

/** By address: what this page has read while no offline worker stood behind it to keep the answers. */
const reads = new Map<string, { workspaceId: string | null; read: Read }>()

export function noteRead(address: string, read: Read): void {
  if (navigator.serviceWorker?.controller !== null) return
  reads.set(address, { workspaceId: currentWorkspaceId(), read })
}

/** Reads once more, for the worker that has come: without it, a browser's first visit would leave nothing to show. */
export async function repeatEarlyReads(): Promise<void> {
  const early = [...reads.values()]
  reads.clear()
  for (const { workspaceId, read } of early) {
    if (workspaceId === null || workspaceId === currentWorkspaceId()) await read().catch(() => undefined)
  }
}
