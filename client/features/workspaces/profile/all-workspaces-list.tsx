import { CaretRightIcon } from '@phosphor-icons/react/CaretRight'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { cn } from '#client/ui/cn.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { JurisdictionConfig, missingWorkspaceProfileFields } from '#domain/jurisdictions/index.ts'
import { companyTypeLabel, entityTypeLabel } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { useDeleteWorkspace, useWorkspaces } from '../workspaces.ts'

interface AllWorkspacesListProps {
  currentWorkspaceId: string
  onSwitchWorkspace: (id: string) => void
  /** Absent where the client can't found companies. */
  onCreateWorkspace?: (() => void) | undefined
}

export function AllWorkspacesList({
  currentWorkspaceId,
  onSwitchWorkspace,
  onCreateWorkspace,
}: AllWorkspacesListProps) {
  const { data: workspaces = [], isPending, isError, refetch } = useWorkspaces()
  const [selected, setSelected] = useState<string[] | null>(null)
  const [isAsking, setAsking] = useState(false)
  const { mutateAsync: remove } = useDeleteWorkspace()
  /** One after the other; what the service refuses has been reported, and the rest goes on. */
  const removeAll = async (ids: string[]) => {
    for (const id of ids) await remove(id).catch(() => undefined)
    setSelected(null)
  }
  const isManaging = selected !== null

  const press = (id: string) => {
    if (!selected) onSwitchWorkspace(id)
    else setSelected(selected.includes(id) ? selected.filter((one) => one !== id) : [...selected, id])
  }
  return (
    <Card>
      <CardHeader className="flex-row flex-wrap items-start justify-between gap-3">
        <div>
          <CardTitle>所有工作区</CardTitle>
          <CardDescription>切换工作区</CardDescription>
        </div>
        <div className="flex flex-wrap gap-2">
          {isManaging ? (
            <>
              {selected.length > 0 && (
                <Button type="button" variant="destructive" size="sm" onClick={() => setAsking(true)}>
                  删除选中 ({selected.length})
                </Button>
              )}
              <Button type="button" variant="outline" size="sm" onClick={() => setSelected(null)}>
                完成
              </Button>
            </>
          ) : (
            <>
              {workspaces.some(({ id }) => id !== currentWorkspaceId) && (
                <Button type="button" variant="outline" size="sm" onClick={() => setSelected([])}>
                  管理
                </Button>
              )}
              {onCreateWorkspace && (
                <Button type="button" variant="outline" size="sm" onClick={onCreateWorkspace}>
                  <PlusIcon aria-hidden />
                  新建工作区
                </Button>
              )}
            </>
          )}
        </div>
      </CardHeader>
      <CardContent>
        {isPending && <LoadingIndicator className="py-6" tone="muted" label="加载工作区" />}
        {isError && <ErrorState variant="inline" title="无法加载工作区" onRetry={() => void refetch()} />}
        <ul className="grid gap-2">
          {workspaces.map((workspace) => (
            <WorkspaceRow
              key={workspace.id}
              workspace={workspace}
              isCurrent={workspace.id === currentWorkspaceId}
              isSelected={selected?.includes(workspace.id)}
              onPress={() => press(workspace.id)}
            />
          ))}
        </ul>
      </CardContent>
      {isAsking && selected && (
        <ConfirmDialog
          title="确认删除"
          action="确认删除"
          onConfirm={() => removeAll(selected)}
          onClose={() => setAsking(false)}
        >
          即将删除 {selected.length} 个工作区，此操作不可撤销，工作区内所有数据将被永久删除。
        </ConfirmDialog>
      )}
    </Card>
  )
}

function summaryOf(workspace: Workspace): string {
  const missing = missingWorkspaceProfileFields(workspace)
  if (missing.length > 0) return `未设置: ${missing.join('、')}`
  return workspace.company_type ? companyTypeLabel(workspace.company_type) : entityTypeLabel(workspace.entity_type)
}

interface WorkspaceRowProps {
  workspace: Workspace
  isCurrent: boolean
  /** Undefined outside the manage mode. */
  isSelected: boolean | undefined
  onPress: () => void
}

function WorkspaceRow({ workspace, isCurrent, isSelected, onPress }: WorkspaceRowProps) {
  const isManaging = isSelected !== undefined
  const profile = workspace.jurisdiction_profile
  return (
    <li className={cn('flex items-center gap-1 rounded-card border', !isCurrent && 'hover:bg-muted/50')}>
      {isManaging && (
        <Checkbox
          aria-label={`选择 ${workspace.name}`}
          className="ml-3"
          disabled={isCurrent}
          checked={isSelected}
          onCheckedChange={onPress}
        />
      )}
      <button
        type="button"
        disabled={isCurrent}
        tabIndex={isManaging ? -1 : undefined}
        onClick={onPress}
        className="focus-ring flex min-w-0 flex-1 items-center gap-3 rounded-card p-3 text-left"
      >
        <span className="grid min-w-0 flex-1 gap-0.5">
          <span className="flex min-w-0 items-center gap-2">
            <span className="truncate font-medium text-body">{workspace.name}</span>
            {isCurrent && <ToneBadge>当前</ToneBadge>}
          </span>
          <span className="truncate text-muted-foreground text-sm">{summaryOf(workspace)}</span>
        </span>
        <span className="hidden gap-1.5 sm:flex">
          <ToneBadge>{JurisdictionConfig[profile?.jurisdiction ?? 'CN'].label}</ToneBadge>
          <ToneBadge>{profile?.functional_currency ?? 'CNY'}</ToneBadge>
        </span>
        {!isManaging && (
          <CaretRightIcon
            aria-hidden
            className={cn('size-icon shrink-0 text-muted-foreground', isCurrent && 'invisible')}
          />
        )}
      </button>
    </li>
  )
}
