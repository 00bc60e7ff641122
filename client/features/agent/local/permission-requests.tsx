import { useEffect, useState } from 'react'
import {
  approveLocalAction,
  listOpenCodePermissions,
  replyOpenCodePermission,
  requestLocalConfirmation,
} from '#client/core/native/local-executor.ts'
import { Alert, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { OpenCodePermissionRequest } from '#domain/agent/local/desktop.ts'
import type { LocalCapability } from '#domain/agent/local/local-policy.ts'
import { reasonOf } from './reason-of.ts'

const capabilities: Readonly<Record<LocalCapability, readonly string[]>> = {
  read: ['read', 'grep', 'glob', 'list', 'lsp'],
  write: ['edit', 'write', 'apply_patch'],
  execute: ['bash', 'execute'],
  network: ['webfetch', 'websearch', 'network'],
}

/** What somebody allows who allows the agent this act. */
export const openCodePermissionCapability = (permission: string): LocalCapability | undefined =>
  (Object.keys(capabilities) as LocalCapability[]).find((one) => capabilities[one].includes(permission))

/** The act is confirmed by the application itself first, which then lets it through once. */
async function allowOnce({ id, permission }: OpenCodePermissionRequest, directory: string | undefined): Promise<void> {
  const capability = openCodePermissionCapability(permission)
  if (!directory || !capability) throw new Error('无法为该本地执行请求建立受控本地确认')
  const reason = `允许 OpenCode 一次性执行 ${permission}`
  const { id: confirmation } = await requestLocalConfirmation(directory, capability, reason, id)
  if (!(await approveLocalAction(confirmation, true))) throw new Error('本地操作确认已失效')
  await replyOpenCodePermission(id, 'once', '用户在 Zelmora桌面端 中确认一次性操作', confirmation)
}

const askEvery = 1000

/** What the agent of this machine wants to do and waits for. */
export function PermissionRequests({ directory }: { directory: string | undefined }) {
  const [requests, setRequests] = useState<OpenCodePermissionRequest[]>([])
  const [deciding, setDeciding] = useState<string | null>(null)
  useEffect(() => {
    let isOver = false
    const look = () =>
      listOpenCodePermissions().then(
        (found) => isOver || setRequests(found),
        () => undefined,
      )
    void look()
    const timer = setInterval(look, askEvery)
    return () => {
      isOver = true
      clearInterval(timer)
    }
  }, [])
  if (requests.length === 0) return null

  async function decide(request: OpenCodePermissionRequest, isAllowed: boolean) {
    setDeciding(request.id)
    try {
      if (isAllowed) await allowOnce(request, directory)
      else await replyOpenCodePermission(request.id, 'reject', '用户拒绝本次操作')
      setRequests((present) => present.filter(({ id }) => id !== request.id))
    } catch (error) {
      toast('权限回复失败', { description: reasonOf(error, '请重试'), variant: 'error' })
    }
    setDeciding(null)
  }
  return (
    <Alert>
      <AlertTitle>本地执行引擎等待本地操作确认</AlertTitle>
      <p className="text-muted-foreground">仅允许一次性执行；拒绝后不会修改本地文件或运行命令。</p>
      {requests.map((request) => (
        <div key={request.id} className="mt-2 grid gap-1.5 border-t pt-2">
          <p className="font-medium">{request.permission}</p>
          {request.patterns.length > 0 && <p className="break-all">范围：{request.patterns.join('、')}</p>}
          <div className="flex gap-2">
            <Button
              type="button"
              size="sm"
              disabled={deciding === request.id}
              onClick={() => void decide(request, true)}
            >
              允许一次
            </Button>
            <Button
              type="button"
              size="sm"
              variant="outline"
              disabled={deciding === request.id}
              onClick={() => void decide(request, false)}
            >
              拒绝
            </Button>
          </div>
        </div>
      ))}
    </Alert>
  )
}
