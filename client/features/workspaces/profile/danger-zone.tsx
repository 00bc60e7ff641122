import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import type { Workspace } from '#domain/workspaces/record.ts'
import { useDeleteWorkspace } from '../workspaces.ts'
import { ConfirmByNameDialog } from './confirm-by-name-dialog.tsx'

export function DangerZone({ workspace: { id, name } }: { workspace: Workspace }) {
  const [isAsking, setAsking] = useState(false)
  const deletion = useDeleteWorkspace()
  const navigate = useNavigate()
  /** By then this card is gone with its company, so the answer is awaited here. */
  const remove = async () => {
    await deletion.mutateAsync(id)
    void navigate('/workspace/select')
  }
  return (
    <Card className="border-destructive/40">
      <CardHeader>
        <CardTitle className="flex items-center gap-2 text-destructive">
          <WarningIcon aria-hidden className="size-5" />
          危险区域
        </CardTitle>
        <CardDescription>以下操作不可撤销，请谨慎操作。</CardDescription>
      </CardHeader>
      <CardContent className="flex flex-wrap items-center justify-between gap-3">
        <div className="min-w-0 flex-1 basis-64">
          <p className="font-medium text-body">删除此工作区</p>
          <p className="text-muted-foreground text-sm">
            永久删除工作区「{name}」及其所有数据，包括账目、凭证、合同等。此操作无法撤销。
          </p>
        </div>
        <Button type="button" variant="destructive" disabled={deletion.isPending} onClick={() => setAsking(true)}>
          {deletion.isPending && <LoadingIndicator label="正在删除" />}
          删除工作区
        </Button>
      </CardContent>
      {isAsking && (
        <ConfirmByNameDialog
          title="删除工作区"
          prompt={`请输入工作区名称「${name}」以确认删除：`}
          name={name}
          action="永久删除"
          onConfirm={remove}
          onClose={() => setAsking(false)}
        >
          此操作将永久删除工作区「{name}」及其所有数据，包括账目、凭证、合同等。<strong>无法撤销。</strong>
        </ConfirmByNameDialog>
      )}
    </Card>
  )
}
