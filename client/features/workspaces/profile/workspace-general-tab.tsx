import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { clientCapabilities, siteUrl } from '#client/shell/site-links.ts'
import { confirmLeavingTabs } from '#client/shell/tabs/leave-work.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { openCreateFlow } from '../create/open-create-flow.ts'
import { AllWorkspacesList } from './all-workspaces-list.tsx'
import { CurrentWorkspaceEditor } from './current-workspace-editor.tsx'
import { DangerZone } from './danger-zone.tsx'

export function WorkspaceGeneralTab() {
  const { currentWorkspace, isLoading, switchWorkspace } = useWorkspace()
  const { canDeleteWorkspace } = usePermissions()
  const { canCreateOrganization } = clientCapabilities()
  if (!currentWorkspace) return isLoading ? <Loading /> : <NoWorkspace />
  const change = async (id: string) => {
    if (await confirmLeavingTabs()) switchWorkspace(id)
  }
  return (
    <div className="grid gap-4">
      <CurrentWorkspaceEditor key={currentWorkspace.id} workspace={currentWorkspace} />
      <AllWorkspacesList
        currentWorkspaceId={currentWorkspace.id}
        onSwitchWorkspace={(id) => void change(id)}
        onCreateWorkspace={canCreateOrganization ? () => void openCreateFlow() : undefined}
      />
      {canDeleteWorkspace && <DangerZone key={currentWorkspace.id} workspace={currentWorkspace} />}
    </div>
  )
}

const Loading = () => (
  <div className="flex items-center justify-center gap-2 py-16 text-muted-foreground">
    <LoadingIndicator />
    加载工作区信息...
  </div>
)

function NoWorkspace() {
  const navigate = useNavigate()
  const selector = siteUrl('app', '/workspace/select')
  return (
    <Card>
      <CardContent className="grid justify-items-center gap-3 py-10 pt-10 text-center">
        <BuildingsIcon aria-hidden weight="duotone" className="size-10 text-muted-foreground" />
        <div>
          <h2 className="font-semibold text-lg">还没有工作区</h2>
          <p className="text-muted-foreground text-sm">
            工作区是账目、成员和税务信息的归属单位。创建后才能填写企业基本信息。
          </p>
        </div>
        {clientCapabilities().canCreateOrganization ? (
          <Button type="button" onClick={() => void openCreateFlow()}>
            创建工作区
          </Button>
        ) : (
          <p className="text-sm">
            当前客户端不支持创建组织。请在网页版{' '}
            <a href={selector} target="_blank" rel="noopener noreferrer" className="text-primary underline">
              {new URL(selector).host}
            </a>{' '}
            创建工作区后重新登录，或联系贵司管理员把你加入已有工作区。
          </p>
        )}
        <Button type="button" variant="outline" onClick={() => void navigate('/workspace/select')}>
          前往工作区选择页
        </Button>
      </CardContent>
    </Card>
  )
}
