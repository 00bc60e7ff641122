import { useCallback, useEffect, useRef, useState } from 'react'
import {
  currentOpenCodeConnection,
  getLocalPolicyStatus,
  getOpenCodeDiagnostics,
  getOpenCodeStatus,
  isLocalHarnessAvailable,
  startOpenCode,
  stopOpenCode,
} from '#client/core/native/local-executor.ts'
import { isLocalExecutorRolloutEnabled } from '#client/core/platform/rollout.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { OpenCodeDiagnostics, OpenCodeStatus } from '#domain/agent/local/desktop.ts'
import { Directories } from './directories.tsx'
import { PermissionRequests } from './permission-requests.tsx'
import { reasonOf } from './reason-of.ts'

/** Where people start the agent of their own machine, and say which folders it may use. */
export function LocalHarnessPanel() {
  const workspaceId = useWorkspace().currentWorkspace?.id
  const isOffered = isLocalExecutorRolloutEnabled(workspaceId)
  return (
    <section aria-label="本地工作区" className="grid gap-4 text-sm">
      <header>
        <h3 className="font-medium">本地工作区</h3>
        <p className="text-muted-foreground">
          仅 Desktop 可用。用户选择目录后，本地执行引擎才能访问本地文件；业务数据仍必须经过 Zelmora云端权限和审计。
        </p>
      </header>
      {!isLocalHarnessAvailable() ? (
        <p>当前平台不运行本地执行引擎。Web、iOS、Android 和微信小程序继续使用云端 Agent。</p>
      ) : !isOffered ? (
        <p>本地 Harness 正在内部灰度中。当前工作区未被纳入灰度范围，Agent 将继续使用云端服务。</p>
      ) : (
        <Harness key={workspaceId} workspaceId={workspaceId} />
      )}
    </section>
  )
}

const phaseLabels: Readonly<Record<string, string>> = {
  ready: '已连接',
  degraded: '启动失败',
  starting: '启动中',
  stopping: '停止中',
}
export const harnessPhaseLabel = (phase: string | undefined): string => phaseLabels[phase ?? ''] ?? '未启动'

const notStarted: OpenCodeStatus = { phase: 'stopped', port: null, pid: null, restartCount: 0 }

function Harness({ workspaceId }: { workspaceId: string | undefined }) {
  const [status, setStatus] = useState<OpenCodeStatus>()
  const [diagnostics, setDiagnostics] = useState<OpenCodeDiagnostics>()
  const [isBusy, setBusy] = useState(false)
  const isUnderWay = useRef(false)
  useEffect(() => {
    getOpenCodeStatus().then(setStatus, () => undefined)
    getOpenCodeDiagnostics().then(setDiagnostics, () => undefined)
  }, [])
  const isReady = status?.phase === 'ready'

  async function startOrStop() {
    if (isReady) {
      setStatus(await stopOpenCode())
      return toast('本地 Harness 已停止', { description: '核心业务仍可继续使用云端 Agent。' })
    }
    if (!workspaceId) throw new Error('请先选择工作区')
    const [first] = (await getLocalPolicyStatus()).grants
    if (!first) throw new Error('请先选择本地工作目录')
    setStatus((await startOpenCode(undefined, workspaceId, first.root)).status)
    toast('本地 Harness 已连接', { description: '本地执行引擎仅监听本机回环地址。' })
  }
  async function act() {
    if (isUnderWay.current) return
    isUnderWay.current = true
    setBusy(true)
    await startOrStop().catch((error: unknown) => {
      const lastError = reasonOf(error, '启动失败')
      setStatus((before = notStarted) => ({ ...before, phase: 'degraded', lastError }))
      toast('本地 Harness 启动失败', { description: lastError, variant: 'error' })
    })
    isUnderWay.current = false
    setBusy(false)
  }
  const copy = useCallback(async () => {
    try {
      const summary = await getOpenCodeDiagnostics()
      await navigator.clipboard.writeText(JSON.stringify(summary, null, 2))
      setDiagnostics(summary)
      toast('诊断摘要已复制', { description: '摘要不包含 token、密码或文件内容。' })
    } catch (error) {
      toast('无法生成诊断摘要', { description: reasonOf(error, '请重试'), variant: 'error' })
    }
  }, [])

  return (
    <>
      <div className="flex items-center gap-3">
        <p className="min-w-0 flex-1">
          本地 Harness
          <span className="block text-muted-foreground text-xs">本地执行引擎仅监听本机回环地址</span>
        </p>
        <ToneBadge tone={isReady ? 'primary' : 'neutral'}>{harnessPhaseLabel(status?.phase)}</ToneBadge>
      </div>
      {status?.lastError && (
        <Alert variant="destructive">
          <AlertTitle>本地 Harness 未能启动</AlertTitle>
          <AlertDescription>
            <p>{status.lastError}</p>
            <p>业务数据不受影响：云端 Agent 仍然可用。</p>
          </AlertDescription>
        </Alert>
      )}
      <div className="flex flex-wrap gap-2">
        <Button type="button" variant={isReady ? 'outline' : 'default'} disabled={isBusy} onClick={() => void act()}>
          {isBusy ? '处理中…' : isReady ? '停止本地 Harness' : '启动本地 Harness'}
        </Button>
        <Button type="button" variant="outline" onClick={() => void copy()}>
          复制安全诊断摘要
        </Button>
      </div>
      {isReady && <PermissionRequests directory={currentOpenCodeConnection()?.workspaceDirectory} />}
      <Directories />
      {diagnostics && <Diagnostics summary={diagnostics} />}
    </>
  )
}

const signatures: Readonly<Record<string, string>> = { verified: '已验证', not_checked: '由对应平台发布门禁验证' }

function Diagnostics({ summary }: { summary: OpenCodeDiagnostics }) {
  const { sidecarSignatureStatus: signature, updaterStatus: updater } = summary
  return (
    <section aria-label="本地 Harness 诊断状态" className="grid gap-0.5 rounded-card border p-2.5 text-xs">
      <p>执行引擎版本：{summary.manifestVersion ?? '未找到 manifest'}</p>
      <p>版本校验：{summary.versionVerified ? '已通过' : '未通过'}</p>
      <p>侧车签名：{signatures[signature] ?? signature}</p>
      <p>更新通道：{updater === 'configured' ? '已配置' : updater}</p>
      <p>MCP 桥接：{summary.mcpBridgePresent ? '可用' : '不可用'}</p>
      <p>已验证回滚：{summary.rollbackAvailable ? '可用' : '暂无快照'}</p>
    </section>
  )
}
