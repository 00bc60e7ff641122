import { useState } from 'react'
import { queryClient } from '#client/core/cache/client.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { normalizeEntityType } from '#domain/workspaces/options.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { useCreateFlowState } from '../create-flow-state.ts'
import { isSetupDeferred } from './deferral.ts'

const WorkspaceSetupWizard = lazyPart(async () => (await import('./setup-wizard.tsx')).WorkspaceSetupWizard)

const lacksSetup = ({ id, settings, ...company }: Workspace): boolean =>
  jurisdictionOf(company) === 'CN' && settings?.setup_completed !== true && !isSetupDeferred(id)

/** Offers to complete the profile of an unfinished company. Decided once for each: its record may be read anew meanwhile. */
export function SetupQuestion() {
  const { currentWorkspace: company, currentMember } = useWorkspace()
  const { canManageSettings } = usePermissions()
  const [decided, setDecided] = useState<{ id: string; isOpen: boolean }>()
  // Whoever has just founded it is completing it already.
  const isBeingFounded = useCreateFlowState(({ isOpen }) => isOpen)
  if (company && currentMember && !isBeingFounded && decided?.id !== company.id)
    setDecided({ id: company.id, isOpen: canManageSettings && lacksSetup(company) })
  if (!company || !decided?.isOpen || decided.id !== company.id) return null
  const close = () => setDecided({ id: company.id, isOpen: false })
  return (
    <WorkspaceSetupWizard
      workspace={company}
      initialEntityType={normalizeEntityType(company.entity_type) ?? undefined}
      onComplete={() => {
        close()
        void queryClient.invalidateQueries()
      }}
      onSkip={close}
    />
  )
}
