import { useState } from 'react'
import { useUpdateWorkspace } from '#client/core/workspace/update-workspace.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { failureFrom } from '#domain/failures.ts'
import { buildWorkspacePatch } from '#domain/workspaces/profile-changes.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/** What every section of the profile's editor works with. */
export interface ProfileSection {
  /** As the service has it. */
  saved: Workspace
  /** What the fields show: the copy that is being edited, else the saved record. */
  shown: Workspace
  isEditing: boolean
  /** Fields can't be changed now. */
  isLocked: boolean
  change: (changed: Partial<Workspace>) => void
}

interface Draft {
  base: Workspace
  edited: Workspace
  /** The user has read that a colleague changed the same, and what is saved next counts. */
  isInsisting?: boolean
}

/**
 * The copy is compared with the record that it was taken from, not with the newest one: a field that a colleague has
 * changed meanwhile is then neither sent nor set back.
 */
export function useProfileEditing(workspace: Workspace, { successMessage }: { successMessage?: string } = {}) {
  const [draft, setDraft] = useState<Draft | null>(null)
  const { mutateAsync, isPending } = useUpdateWorkspace({ workspaceId: workspace.id, successMessage })
  const patch = draft ? buildWorkspacePatch(draft.base, draft.edited) : {}
  const isChanged = Object.keys(patch).length > 0
  useUnsavedChanges(isChanged)

  const edit = (changed: Partial<Workspace> = {}) =>
    setDraft((present) => ({
      ...present,
      base: present?.base ?? workspace,
      edited: { ...(present?.edited ?? workspace), ...changed },
    }))
  const cancel = () => setDraft(null)
  const save = () => {
    // A page with a message of its own confirms every save.
    if (!isChanged && !successMessage) return cancel()
    const seen = draft && !draft.isInsisting ? buildWorkspacePatch(draft.edited, draft.base) : undefined
    mutateAsync({ ...patch, seen }).then(cancel, (error: unknown) => {
      if (failureFrom(error).code === 'WORKSPACE_CHANGED')
        setDraft((present) => present && { ...present, isInsisting: true })
    })
  }
  const section: ProfileSection = {
    saved: workspace,
    shown: draft?.edited ?? workspace,
    isEditing: draft !== null,
    isLocked: draft === null || isPending,
    change: edit,
  }
  return { section, isPending, edit, cancel, save }
}
