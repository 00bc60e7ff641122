/*
 * Gives the desktop application its row of controls for the local agent: source, permissions,
 * working directory and waiting requests. The source is kept in the context profile of the agent
 * state, and choosing one also sets the page slot there. The row as a whole depends on the rollout
 * for the current workspace, whereas WaitingRequests looks only at the runs and can stand alone.
 */
import { FolderOpenIcon } from '@phosphor-icons/react/FolderOpen'
import { useState } from 'react'
import { currentOpenCodeConnection } from '#client/core/native/local-executor.ts'
import { isLocalExecutorRolloutEnabled } from '#client/core/platform/rollout.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Dialog, DialogContent, DialogDescription, DialogHeader, DialogTitle } from '#client/ui/dialog.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger } from '#client/ui/select.tsx'
import { type AgentSource, AgentSourceLabels } from '#domain/agent/page/context-profile.ts'
import { LocalHarnessPanel } from '../local/harness-panel.tsx'
import { LocalPermissionSelect } from '../local/local-permission-select.tsx'
import { PermissionRequests } from '../local/permission-requests.tsx'
import { isUnderWay } from '../local/run-registry.ts'
import { useLocalRuns } from '../local/runs.ts'
import { setAgentSource, setContextSlot } from '../page/surroundings.ts'
import { useAgentState } from '../state/state.ts'

/** The agent of this machine takes no page along, so that slot closes and opens with it. */
function chooseSource(source: AgentSource): void {
  setAgentSource(source)
  // Overwrites whatever the slot held before. Choosing local gives off, and the composer then says
  // that no page is attached; every other source gives on_demand.
  setContextSlot('page', source === 'local' ? 'off' : 'on_demand')
}

/** In the desktop application: where questions are answered, and what the agent there may do. */
export function LocalControls({ disabled }: { disabled: boolean }) {
  // The dialog is mounted only while this is true, so its panel starts afresh at each opening.
  const [isOpen, setOpen] = useState(false)
  const source = useAgentState((state) => state.contextProfile.source)
  const { currentWorkspace } = useWorkspace()
  // Has to stay below the hooks: returning above them would change their number between renders
  // once the workspace, and with it the rollout, changes.
  if (!isLocalExecutorRolloutEnabled(currentWorkspace?.id)) return null
  return (
    <div className="flex flex-wrap items-start gap-1 text-muted-foreground text-xs">
      <WaitingRequests />
      <Select value={source} disabled={disabled} onValueChange={(next) => chooseSource(next as AgentSource)}>
        <SelectTrigger aria-label="Agent 执行来源" className="h-7 w-auto gap-1 border-transparent px-2">
          {AgentSourceLabels[source]}
        </SelectTrigger>
        <SelectContent>
          {Object.entries(AgentSourceLabels).map(([value, label]) => (
            <SelectItem key={value} value={value}>
              {label}
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      <LocalPermissionSelect compact disabled={disabled} />
      <Button type="button" variant="ghost" size="sm" className="h-7" onClick={() => setOpen(true)}>
        <FolderOpenIcon aria-hidden />
        工作目录
      </Button>
      {isOpen && <WorkingDirectoryDialog onClose={() => setOpen(false)} />}
    </div>
  )
}

/** What the agent of this machine asks for while it is at work. */
export function WaitingRequests() {
  // One run under way is enough; with no runs the result is false and nothing is rendered.
  const isAtWork = useLocalRuns((runs) => runs.some(isUnderWay))
  // The connection is looked up during rendering, and only while a run is under way. Without a
  // connection the directory is undefined.
  return isAtWork && <PermissionRequests directory={currentOpenCodeConnection()?.workspaceDirectory} />
}

/**
 * open is fixed to true, so the dialog cannot close by itself. Escape or a click outside only
 * calls onClose, and the parent has to unmount it.
 */
export const WorkingDirectoryDialog = ({ onClose }: { onClose: () => void }) => (
  <Dialog open onOpenChange={onClose}>
    <DialogContent>
      <DialogHeader>
        <DialogTitle>工作目录</DialogTitle>
        <DialogDescription>选择并授权一个本地目录，本地 Agent 只在这个目录范围内读写文件。</DialogDescription>
      </DialogHeader>
      <LocalHarnessPanel />
    </DialogContent>
  </Dialog>
)
