/*
 * Saves changes to the present company's record, merges the answer into the workspace store and
 * tells the user how it went. The settings hook is built on the general one and differs in its
 * messages and in sending the settings as a whole.
 */
import { useMutation } from '@tanstack/react-query'
import { toast } from '#client/ui/toaster.tsx'
import { workspaces } from '#domain/workspaces/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { type WorkspaceSettings, withSettingsDefaults } from '#domain/workspaces/settings.ts'
import { reportError } from '../errors/report.ts'
import { queryClient } from '../query/client.ts'
import { type CallInput, call } from '../request/call.ts'
import { setWorkspaces } from './store.ts'
import { useWorkspace } from './workspace-provider.tsx'

export type WorkspaceChanges = CallInput<typeof workspaces.update>['body']

/** Everything that shows the record shows the saved one at once, before anything is read again. */
async function save(id: string | undefined, body: WorkspaceChanges): Promise<Workspace> {
  // Thrown within the mutation, so a missing company is reported through `onError` like a failed
  // request.
  if (!id) throw new Error('请先选择工作区')
  // `auto_bank_account` comes with the answer but is kept out of the stored record and the result.
  const { auto_bank_account: _, ...saved } = await call(workspaces.update, { params: { workspace_id: id }, body })
  // The function form gets the list as it is after the request, so changes made meanwhile survive,
  // as do fields the answer lacks.
  setWorkspaces((list) => list.map((workspace) => (workspace.id === id ? { ...workspace, ...saved } : workspace)))
  void queryClient.invalidateQueries({ queryKey: ['workspaces'] })
  return saved
}

/** Changes the present company's record. */
export function useUpdateWorkspace({ done = '工作区信息已更新', action = '更新工作区' } = {}) {
  const { currentWorkspace } = useWorkspace()
  return useMutation({
    mutationFn: (changes: WorkspaceChanges) => save(currentWorkspace?.id, changes),
    onSuccess: () => {
      toast(done, { variant: 'success' })
    },
    onError: (error) => reportError(error, { action }),
  })
}

/** The free-form settings in the record. A writer sends whole groups; those of the others travel along as stored. */
export function useWorkspaceSettings() {
  const { currentWorkspace } = useWorkspace()
  const stored = currentWorkspace?.settings
  const { mutate, isPending } = useUpdateWorkspace({ done: '工作区设置已更新', action: '更新工作区设置' })
  const settings: WorkspaceSettings = withSettingsDefaults(stored)
  return {
    settings,
    isLoading: false,
    isUpdating: isPending,
    // Merges into `stored`, not `settings`, so filled-in defaults aren't saved. The merge is
    // shallow: with `{ a, b }` stored, sending `{ b: x }` keeps `a` and replaces all of `b`.
    updateSettings: (groups: Partial<WorkspaceSettings>, options?: { onSuccess: () => void }) =>
      mutate({ settings: { ...stored, ...groups } }, options),
  }
}
