/*
 * Offers two ways on from a suspended workspace: look at its state again, or choose another one.
 * Looking runs refreshMember and afterwards reads the result from the workspace store, not from an
 * answer of the call.
 */
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { useNavigate } from 'react-router'
import { queryClient } from '#client/core/cache/client.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { siteText } from '#client/core/site-text.ts'
import { leaveSuspended, refreshMember, workspaceStore } from '#client/core/workspace/store.ts'
import { Button } from '#client/ui/button.tsx'
import type { Workspace } from '#domain/workspaces/record.ts'
import { ClosedPage } from './closed-page.tsx'
import { confirmLeavingTabs } from './tabs/leave-work.tsx'

/** Stands before the pages of a company that the platform has closed while somebody was at work in it. */
export default function SuspendedPage({ company: { id, name } }: { company: Workspace }) {
  const navigate = useNavigate()
  const look = useWork(refreshMember, {
    action: '检查工作区状态',
    onDone: () => {
      // While the workspace is still suspended the cached queries are left alone. Otherwise, also
      // when no workspace is current, all of them are invalidated, so that the pages do not go on
      // with data from before.
      if (!workspaceStore.getState().currentWorkspace?.is_suspended) void queryClient.invalidateQueries()
    },
  })
  const leave = async () => {
    // The question comes first: a refusal returns here, before the suspended workspace is left and
    // the address changes.
    if (!(await confirmLeavingTabs())) return
    leaveSuspended(id)
    void navigate('/workspace/select')
  }
  return (
    <ClosedPage
      icon={BuildingsIcon}
      title={siteText('工作区已停用', 'Workspace suspended')}
      look={look}
      ways={
        <Button type="button" variant="ghost" onClick={() => void leave()}>
          {siteText('选择其他工作区', 'Choose another workspace')}
        </Button>
      }
    >
      {siteText(
        `「${name}」已被平台停用，账簿完整保留。您填写的内容仍在本页，请不要关闭窗口，恢复启用后会自动继续。如需了解原因，请联系客服。`,
        `The platform has suspended “${name}”. What you have typed is still here: keep this window open, and it will go on once the workspace is open again. Contact support to learn why.`,
      )}
    </ClosedPage>
  )
}
