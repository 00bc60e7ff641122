const setupDeferredKey = (workspaceId: string): string => `zelm:workspace-setup-deferred:${workspaceId}`

/** For the rest of this browser session nobody is asked again. */
export function deferSetup(workspaceId: string): void {
  try {
    sessionStorage.setItem(setupDeferredKey(workspaceId), 'true')
  } catch {
    // Without storage the question comes up once more, which harms nobody.
  }
}

export function isSetupDeferred(workspaceId: string): boolean {
  try {
    return sessionStorage.getItem(setupDeferredKey(workspaceId)) === 'true'
  } catch {
    return false
  }
}
