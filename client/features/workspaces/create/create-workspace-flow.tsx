import { useState } from 'react'
import { useNavigate } from 'react-router'
import { isUsSite } from '#client/core/sites.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { EntityTypeOptions } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { useCreateFlowState } from '../create-flow-state.ts'
import { WorkspaceSetupWizard } from '../setup/setup-wizard.tsx'
import { CreateWorkspaceDialog } from './create-workspace-dialog.tsx'

/**
 * From nothing to a company that keeps books: the dialog founds it, the wizard completes its profile. Mounted once,
 * above the tabs, because the new company becomes the present one in between and takes the old one's tabs away.
 */
export default function CreateWorkspaceFlow() {
  const { isOpen, landing } = useCreateFlowState()
  const { switchWorkspace } = useWorkspace()
  const [created, setCreated] = useState<Workspace | null>(null)
  const navigate = useNavigate()

  const close = () => useCreateFlowState.setState({ isOpen: false, landing: null })
  const finish = () => {
    setCreated(null)
    close()
    if (landing) void navigate(landing)
  }
  return (
    <>
      <CreateWorkspaceDialog
        open={isOpen && !created}
        onOpenChange={(open) => !open && close()}
        onSuccess={(workspace) => {
          switchWorkspace(workspace.id, workspace)
          // There the first page asks for what matters, in English; the wizard's words and fields are for others.
          if (isUsSite()) finish()
          else setCreated(workspace)
        }}
      />
      {isOpen && created && (
        <WorkspaceSetupWizard
          workspace={created}
          initialEntityType={EntityTypeOptions.find(({ value }) => value === created.entity_type)?.value}
          suppressSkipNavigation
          onComplete={finish}
          onSkip={finish}
        />
      )}
    </>
  )
}
