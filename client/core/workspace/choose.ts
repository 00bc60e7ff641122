import type { Workspace } from '#domain/workspaces/api.ts'

export interface WorkspaceSelectionHints {
  deepLinkedWorkspaceId: string | null
  defaultWorkspaceId: string | null
  /** A reload stays in the company of its window; only a new sign-in or window begins in the usual one. */
  idBeforeReload?: string | null
  lastWorkspaceId: string | null
  storedWorkspaceId: string | null
  /** Absent when the site takes workspaces of every jurisdiction. */
  eligibleWorkspaceIds?: string[]
}

/** Those that the platform hasn't suspended. */
export const openOnes = (workspaces: Workspace[]): Workspace[] =>
  workspaces.filter(({ is_suspended: isSuspended }) => !isSuspended)

export function chooseInitialWorkspace(workspaces: Workspace[], hints: WorkspaceSelectionHints): Workspace | null {
  const { eligibleWorkspaceIds: eligible } = hints
  const open = openOnes(workspaces)
  const candidates = eligible ? open.filter(({ id }) => eligible.includes(id)) : open
  const wished = [
    hints.deepLinkedWorkspaceId,
    hints.idBeforeReload,
    hints.defaultWorkspaceId,
    hints.lastWorkspaceId,
    hints.storedWorkspaceId,
  ]
  for (const id of wished) {
    const found = id && candidates.find((workspace) => workspace.id === id)
    if (found) return found
  }
  return candidates[0] ?? null
}

export const deepLinkWorkspaceId = (): string | null =>
  new URLSearchParams(location.search).get('workspaceId')?.trim() || null

/** Whether a listed record brings anything that screens show of the current workspace. */
export const workspaceRecordChanged = (a: Workspace, b: Workspace): boolean =>
  a.updated_at !== b.updated_at ||
  a.name !== b.name ||
  !a.is_suspended !== !b.is_suspended ||
  a.taxpayer_type !== b.taxpayer_type ||
  a.capability_profile?.cross_border_enabled !== b.capability_profile?.cross_border_enabled ||
  a.capability_profile?.inventory_enabled !== b.capability_profile?.inventory_enabled
