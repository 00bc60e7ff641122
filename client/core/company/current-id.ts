import { phoneBridge } from '../platform/bridges.ts'
import { readStored, removeStored, StorageKeys, writeStored } from '../storage.ts'

/**
 * The company that this page works for. Local storage belongs to all tabs and gives only the first value: after a
 * switch in another tab this page still writes into the books it shows.
 */
let current: string | null | undefined

const storedKeys = [
  StorageKeys.WORKSPACE_ID,
  StorageKeys.LEGACY.ZELMORA_WORKSPACE_ID,
  StorageKeys.LEGACY.WORKSPACE_ID,
  StorageKeys.LEGACY.CURRENT_WORKSPACE_ID,
]

const storedId = (): string | null => storedKeys.map(readStored).find(Boolean) ?? null

export const currentWorkspaceId = (): string | null => (current === undefined ? storedId() : current)

export async function readStoredWorkspaceId(): Promise<string | null> {
  const stored = storedId()
  if (stored) return stored
  const native = await phoneBridge()
    ?.preferences.get(StorageKeys.WORKSPACE_ID)
    .catch(() => null)
  if (!native) return null
  writeStored(StorageKeys.WORKSPACE_ID, native)
  return native
}

/** Outlives a reload but belongs to this tab alone. */
function keepForThisTab(id: string | null): void {
  try {
    if (id) sessionStorage.setItem(StorageKeys.WORKSPACE_ID, id)
    else sessionStorage.removeItem(StorageKeys.WORKSPACE_ID)
  } catch {
    // Without a session storage a reload starts in the usual company.
  }
}

/** The company that this tab worked for before it was reloaded. */
export function workspaceIdBeforeReload(): string | null {
  try {
    return sessionStorage.getItem(StorageKeys.WORKSPACE_ID)
  } catch {
    return null
  }
}

export function storeWorkspaceId(id: string): void {
  current = id
  keepForThisTab(id)
  writeStored(StorageKeys.WORKSPACE_ID, id)
  void phoneBridge()
    ?.preferences.set(StorageKeys.WORKSPACE_ID, id)
    .catch(() => undefined)
}

/** From now on requests name no company, until one is chosen again. What is stored stays as the next suggestion. */
export function leaveWorkspace(): void {
  current = null
  keepForThisTab(null)
}

/** For a user who has no company to work in. */
export function forgetWorkspaceId(): void {
  leaveWorkspace()
  for (const key of storedKeys) removeStored(key)
  void phoneBridge()
    ?.preferences.remove(StorageKeys.WORKSPACE_ID)
    .catch(() => undefined)
}
