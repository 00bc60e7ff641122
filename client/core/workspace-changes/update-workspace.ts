/*
 * Saves changes to a company's record and brings every cached copy in line with the answer. A save
 * goes through useUpdateWorkspace, whose success handler adopts the record first, then tells of
 * side effects such as a new bank account, and calls the caller's onSaved last. Conflicts over the
 * credit code are told separately from other failures. useWorkspaceSettings is the same save,
 * narrowed to the settings.
 */
import { toast } from '#client/ui/toaster.tsx'
import { type AutoBankAccount, type UsccConflictDetails, workspacesApi } from '#domain/workspaces/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { type WorkspaceSettings, withSettingsDefaults } from '#domain/workspaces/settings.ts'
import { queryClient } from '../cache/client.ts'
import { showWarning } from '../errors/report.ts'
import { useWork } from '../query/use-write.ts'
import { ApiError } from '../request/api-error.ts'
import { type CallInput, call } from '../request/call.ts'
import { setWorkspaces } from '../workspace/store.ts'
import { useWorkspace } from '../workspace/workspace-provider.tsx'

export type WorkspaceChanges = CallInput<typeof workspacesApi.update>['body']

export interface UsccConflict extends UsccConflictDetails {
  uscc: string
}

interface UpdateOptions {
  /** The present company unless another is named. */
  workspaceId?: string | undefined
  successMessage?: string
  action?: string
  onSaved?: (saved: Workspace) => void
  /** Takes over when the credit code belongs to a company that isn't the user's. */
  onUsccConflict?: (conflict: UsccConflict) => void
}

/**
 * Fields in the saved record win and those it lacks are kept. A record that isn't in the list
 * isn't added.
 */
const mergeInto = (list: Workspace[], saved: Workspace): Workspace[] =>
  list.map((workspace) => (workspace.id === saved.id ? { ...workspace, ...saved } : workspace))

/** Everything that shows the record shows the saved one at once, before anything is read again. */
export function adoptWorkspace(saved: Workspace): void {
  setWorkspaces((list) => mergeInto(list, saved))
  // The key matches by its beginning, so every cached query under workspaces must hold a list of
  // records. A query without data yet stays without.
  queryClient.setQueriesData<Workspace[]>({ queryKey: ['workspaces'] }, (list) => list && mergeInto(list, saved))
  void queryClient.invalidateQueries({ queryKey: ['workspaces'] })
}

/**
 * Says nothing when no account is reported, or when it was skipped for another reason than its
 * number.
 */
function tellOfBankAccount(account: AutoBankAccount | undefined): void {
  if (account?.created) {
    void queryClient.invalidateQueries({ queryKey: ['bank-accounts'] })
    toast('已按基本户自动创建银行账户，可在对账中查看', { variant: 'success' })
  } else if (account?.skipped_reason === 'invalid_account_number') {
    showWarning('银行账号位数可疑，已跳过自动开户，请核对后重试')
  }
}

function conflictIn(error: unknown, sent: WorkspaceChanges): UsccConflict | null {
  if (!(error instanceof ApiError) || error.code !== 'USCC_CONFLICT') return null
  // The code comes from what was sent. If the error brings no details, ownedByMe is undefined and
  // the conflict is treated as one with somebody else's company.
  return { uscc: sent?.unified_social_credit_code ?? '', ...(error.data?.conflict as UsccConflictDetails | undefined) }
}

const tellOfOwnCode = (error: unknown, { workspaceName = '' }: UsccConflict) =>
  toast((error as Error).message, {
    variant: 'error',
    description: `该统一社会信用代码已用于您的工作区「${workspaceName}」。如需在此工作区使用，请先清除原工作区的代码。`,
    duration: 8000,
  })

/** Changes a company's record; whatever isn't sent stays as colleagues have left it. */
export function useUpdateWorkspace({
  workspaceId,
  successMessage = '工作区信息已更新',
  action = '更新工作区',
  onSaved,
  onUsccConflict,
}: UpdateOptions = {}) {
  const { currentWorkspace } = useWorkspace()
  const id = workspaceId ?? currentWorkspace?.id
  return useWork(
    (changes: WorkspaceChanges) => {
      // Checked when a change is sent, not on rendering, so the hook can be used while no company
      // is chosen.
      if (!id) throw new Error('未选择工作区')
      return call(workspacesApi.update, { params: { workspace_id: id }, body: changes })
    },
    {
      action,
      done: successMessage,
      // These two describe the save and aren't part of the record, so they are taken out before
      // the rest goes into the store and the cache.
      onDone: ({ auto_bank_account: account, verification_ended: hasEnded, ...saved }) => {
        adoptWorkspace(saved)
        tellOfBankAccount(account)
        if (hasEnded) showWarning('公司名称或统一社会信用代码已更改，原企业认证不再有效，请重新提交营业执照')
        onSaved?.(saved)
      },
      // True means that the user has been told here. Other failures return false, and so does a
      // foreign conflict when the caller gave no onUsccConflict.
      tellFailure: (error, sent) => {
        const conflict = conflictIn(error, sent)
        // Comes first: a conflict with the user's own company is explained here even when the
        // caller handles conflicts.
        if (conflict?.ownedByMe) tellOfOwnCode(error, conflict)
        else if (conflict && onUsccConflict) onUsccConflict(conflict)
        else return false
        return true
      },
      refreshes: ['workspaces', 'workspace-verification'],
    },
  )
}

/** The free-form settings in the record. A writer sends its own choices only, so nobody's are set back. */
export function useWorkspaceSettings(successMessage = '工作区设置已更新') {
  const { currentWorkspace } = useWorkspace()
  const { mutate, isPending } = useUpdateWorkspace({ successMessage, action: '更新工作区设置' })
  const settings: WorkspaceSettings = withSettingsDefaults(currentWorkspace?.settings)
  return {
    settings,
    isLoading: false,
    isUpdating: isPending,
    // Sends just the groups it is given. The settings above are filled up with defaults, and
    // passing them back whole would store those defaults as choices.
    updateSettings: (groups: NonNullable<WorkspaceChanges>['settings'], options?: { onSuccess: () => void }) =>
      mutate({ settings: groups }, options),
  }
}
