import { useEffect, useState } from 'react'
import { useForm } from 'react-hook-form'
import { useUpdateWorkspace } from '#client/core/workspace-changes/update-workspace.ts'
import { useLeaveQuestion } from '#client/shell/tabs/leave-question.tsx'
import { failureFrom } from '#domain/failures.ts'
import { missingSetupFields } from '#domain/jurisdictions/index.ts'
import { carriedOver } from '#domain/seen.ts'
import { buildWorkspacePatch } from '#domain/workspaces/profile-changes.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { setFacts } from '../fields/company-form.tsx'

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

/**
 * The form is compared with the record that it was filled from, not with the newest one: a field that a colleague has
 * changed meanwhile is then neither sent nor set back.
 */
export function useProfileEditing(workspace: Workspace, { successMessage }: { successMessage?: string } = {}) {
  const form = useForm<Workspace>({ defaultValues: workspace })
  const [filledFrom, setFilledFrom] = useState<Workspace | null>(null)
  /** The user has read that a colleague changed the same, and what is saved next counts. */
  const [isInsisting, setInsisting] = useState(false)
  const { mutateAsync, isPending } = useUpdateWorkspace({ workspaceId: workspace.id, successMessage })
  const edited = form.watch()
  const patch = filledFrom ? buildWorkspacePatch(filledFrom, edited) : {}
  const isChanged = Object.keys(patch).length > 0
  const { theirs } = carriedOver(filledFrom ?? workspace, edited, workspace)
  const { leave, question } = useLeaveQuestion(isChanged)

  // While it is only read, the form follows the record.
  useEffect(() => {
    if (!filledFrom) form.reset(workspace)
  }, [filledFrom, workspace, form.reset])

  const edit = (changed: Partial<Workspace> = {}) => {
    setFilledFrom((present) => present ?? workspace)
    setFacts(form, changed)
  }
  const close = () => {
    setFilledFrom(null)
    setInsisting(false)
  }
  const save = () => {
    // A page with a message of its own confirms every save.
    if (!isChanged && !successMessage) return close()
    const seen = filledFrom && !isInsisting ? buildWorkspacePatch(edited, filledFrom) : undefined
    // Whoever has put the setup off completes it here, and isn't asked again.
    const isSetUp = edited.settings?.setup_completed !== true && missingSetupFields(edited).length === 0
    const settings = isSetUp ? { ...patch.settings, setup_completed: true } : patch.settings
    mutateAsync({ ...patch, ...(settings && { settings }), seen }).then(close, (error: unknown) => {
      if (failureFrom(error).code === 'CHANGED_MEANWHILE') setInsisting(true)
    })
  }
  const isEditing = filledFrom !== null
  const isLocked = !isEditing || isPending
  const section: ProfileSection = {
    saved: workspace,
    shown: isEditing ? edited : workspace,
    isEditing,
    isLocked,
    change: edit,
  }
  return {
    section,
    /** For the `CompanyForm` around the sections. */
    mode: { form, theirs, isReading: !isEditing, isLocked, isExplained: true },
    edit,
    buttons: { isPending, cancel: () => leave(close), save, question },
  }
}
