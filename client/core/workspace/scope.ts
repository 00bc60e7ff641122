/** User and company whose tabs are open, as "user:workspace" or "user:none"; null while nobody is signed in. */
export type WorkspaceScope = string | null

/** Undefined until the start has decided, so that the first null is heard too. */
let scope: WorkspaceScope | undefined
const listeners = new Set<(scope: WorkspaceScope) => void>()

export const getWorkspaceScope = (): WorkspaceScope => scope ?? null

/** Listeners have followed before this returns. */
export function setWorkspaceScope(next: WorkspaceScope): void {
  if (next === scope) return
  scope = next
  for (const listener of listeners) listener(next)
}

export function subscribeWorkspaceScope(listener: (scope: WorkspaceScope) => void): () => void {
  listeners.add(listener)
  return () => {
    listeners.delete(listener)
  }
}
