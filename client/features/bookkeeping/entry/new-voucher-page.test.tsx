import { screen } from '@testing-library/react'
import { useState } from 'react'
import { expect, it } from 'vitest'
import { openScreen } from '#client/core/testing/open-screen.tsx'
import { json, serve } from '#client/core/testing/service.ts'
import { useWorkspace, WorkspaceContext } from '#client/core/workspace/workspace-provider.tsx'
import ManualJournalEntryPage from './new-voucher-page.tsx'

function Withdrawing() {
  const workspace = useWorkspace()
  const [isWithdrawn, setWithdrawn] = useState(false)
  const currentMember = isWithdrawn ? { ...workspace.currentMember, permissions: [] } : workspace.currentMember
  return (
    <WorkspaceContext value={{ ...workspace, currentMember } as typeof workspace}>
      <button type="button" onClick={() => setWithdrawn(true)}>
        收回权限
      </button>
      <ManualJournalEntryPage />
    </WorkspaceContext>
  )
}

it('keeps a typed voucher when the right to save it is withdrawn', async () => {
  serve({ 'GET /api/accounts': () => json([]) })
  const { user } = openScreen(<Withdrawing />, ['entries:edit'])
  await user.type(await screen.findByLabelText('摘要'), '差旅费')
  await user.click(screen.getByText('收回权限'))
  await screen.findByText('没有新建凭证的权限')
  expect(screen.getByLabelText<HTMLInputElement>('摘要').value).toBe('差旅费')
})
