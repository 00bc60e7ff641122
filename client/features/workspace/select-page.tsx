/*
 * Lets a user enter a workspace, create one, choose the default or sign out. The list, the current
 * workspace and the default come from useWorkspace, and the page itself only remembers whether the
 * creation dialog is open. Entering another workspace and signing out both wait for
 * confirmLeavingTabs first, and a refusal leaves everything as it was. A newly created workspace
 * is entered by the same path as one from the list.
 */
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { StarIcon } from '@phosphor-icons/react/Star'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { reportError } from '#client/core/errors/report.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { BrandMark } from '#client/shell/brand-mark.tsx'
import { confirmLeavingTabs } from '#client/shell/tabs/leave-work.tsx'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardHeader } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { toast } from '#client/ui/toaster.tsx'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import type { Workspace } from '#domain/workspaces/api.ts'
import { CreateWorkspaceDialog } from './create-workspace-dialog.tsx'

interface WorkspaceRowProps {
  workspace: Workspace
  isDefault: boolean
  onEnter: () => void
  onToggleDefault: () => void
}

function WorkspaceRow({ workspace, isDefault, onEnter, onToggleDefault }: WorkspaceRowProps) {
  const { jurisdiction, functional_currency } = workspace.jurisdiction_profile
  // Names what a click will do, not the present state; the filled or outlined star shows the
  // latter.
  const starTitle = isDefault ? '取消默认工作区' : '设为默认工作区'
  // Entering and starring are two buttons side by side, since HTML allows no button inside
  // another. The row shows the legal name unless it is missing or blank: one made of spaces trims
  // to '' and falls through to the name.
  return (
    <li className="flex items-center rounded-card border hover:bg-muted/50">
      <button
        type="button"
        aria-label={`进入工作区：${workspace.name}`}
        onClick={onEnter}
        className="focus-ring flex min-w-0 flex-1 flex-col items-start gap-1.5 rounded-card p-3 text-left"
      >
        <span className="max-w-full truncate font-medium">{workspace.legal_name?.trim() || workspace.name}</span>
        <span className="flex gap-1.5">
          <Badge variant="outline">{JurisdictionConfig[jurisdiction].label}</Badge>
          <Badge variant="outline">{functional_currency}</Badge>
        </span>
      </button>
      <Button
        type="button"
        variant="ghost"
        size="icon"
        title={starTitle}
        aria-label={starTitle}
        onClick={onToggleDefault}
      >
        <StarIcon aria-hidden weight={isDefault ? 'fill' : 'regular'} className={isDefault ? 'text-warning' : ''} />
      </Button>
    </li>
  )
}

export default function WorkspaceSelectPage() {
  const { signOut } = useAuth()
  const { workspaces, currentWorkspace, isLoading, switchWorkspace, defaultWorkspaceId, setDefaultWorkspace } =
    useWorkspace()
  const navigate = useNavigate()
  const [isCreating, setCreating] = useState(false)

  // The record is passed only for a workspace that was just created, as the list held here may not
  // contain it yet.
  const enter = async (id: string, record?: Workspace) => {
    // Going back into the current workspace asks nothing, because the first condition already
    // fails. For another one the answer must be awaited before the switch, or a refusal would come
    // too late.
    if (id !== currentWorkspace?.id && !(await confirmLeavingTabs())) return
    // Switched before navigating, so that the dashboard is opened for the workspace that was
    // chosen.
    switchWorkspace(id, record)
    void navigate('/dashboard')
  }
  const toggleDefault = async (id: string) => {
    // Decided once, so the request and the toast agree. Clicking the star of the present default
    // sends null, which clears it; clicking another star sends that id.
    const isDefault = id === defaultWorkspaceId
    try {
      await setDefaultWorkspace(isDefault ? null : id)
      toast(isDefault ? '已取消默认工作区' : '已设为默认工作区', { variant: 'success' })
    } catch (error) {
      // Handled here because the row's click handler discards the promise, and nobody further up
      // would see the failure.
      reportError(error, { action: '设置默认工作区' })
    }
  }
  const leave = async () => {
    if (!(await confirmLeavingTabs())) return
    await signOut()
    // Reached only once signOut has resolved. Replacing the entry in the history keeps the Back
    // button from returning to this page.
    void navigate('/auth', { replace: true })
  }

  // Stands after all the hooks, since React needs them in the same order on each render. Without
  // this wait, a list that is still loading could pass for having no workspaces.
  if (isLoading) return <LoadingIndicator size="large" tone="primary" className="min-h-dvh" />
  // The button for creating is the prominent one only while there is nothing to choose from. The
  // creation dialog stays mounted and is merely opened and closed through isCreating.
  return (
    <main className="flex min-h-dvh flex-col items-center justify-center gap-6 bg-background px-4 py-10">
      <BrandMark showName nameClassName="text-lg" />
      <Card className="w-full max-w-md">
        <CardHeader>
          <h1 className="font-semibold text-xl tracking-tight">选择工作区</h1>
          <p className="text-muted-foreground text-sm">请选择一个工作区以继续，或创建新的工作区</p>
        </CardHeader>
        <CardContent className="grid gap-3">
          {workspaces.length > 0 ? (
            <ul className="grid gap-2">
              {workspaces.map((workspace) => (
                <WorkspaceRow
                  key={workspace.id}
                  workspace={workspace}
                  isDefault={workspace.id === defaultWorkspaceId}
                  onEnter={() => enter(workspace.id)}
                  onToggleDefault={() => void toggleDefault(workspace.id)}
                />
              ))}
            </ul>
          ) : (
            <div className="grid justify-items-center gap-1 py-4 text-center">
              <BuildingsIcon aria-hidden weight="duotone" className="mb-2 size-10 text-muted-foreground" />
              <p className="font-medium">您还没有任何工作区</p>
              <p className="text-muted-foreground text-sm">创建一个工作区来开始管理您的企业财务</p>
            </div>
          )}
          <Button
            type="button"
            size="lg"
            variant={workspaces.length > 0 ? 'outline' : 'default'}
            onClick={() => setCreating(true)}
          >
            创建新工作区
          </Button>
          <Button type="button" variant="ghost" onClick={() => void leave()}>
            退出登录
          </Button>
        </CardContent>
      </Card>
      <CreateWorkspaceDialog
        open={isCreating}
        onOpenChange={setCreating}
        onCreated={(workspace) => enter(workspace.id, workspace)}
      />
    </main>
  )
}
