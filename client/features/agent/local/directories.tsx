import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useEffect, useState } from 'react'
import {
  confirmLocalAction,
  confirmLocalDirectory,
  getLocalPolicyStatus,
  notifyLocalPolicyChanged,
  pickLocalDirectory,
  previewLocalDirectory,
  requestLocalConfirmation,
  revokeLocalDirectory,
  setLocalCapability,
} from '#client/core/native/local-executor.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import {
  Dialog,
  DialogClose,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { Input } from '#client/ui/input.tsx'
import { Switch } from '#client/ui/switch.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { LocalDirectoryGrant, LocalDirectoryPreview, LocalPolicyStatus } from '#domain/agent/local/desktop.ts'
import {
  HighRiskLocalCapabilities,
  LocalCapabilities,
  type LocalCapability,
  LocalCapabilityLabels,
} from '#domain/agent/local/local-policy.ts'
import { reasonOf } from './reason-of.ts'

const tellFailure = (title: string, fallback: string) => (error: unknown) =>
  toast(title, { description: reasonOf(error, fallback), variant: 'error' })

interface Raising {
  root: string
  capability: LocalCapability
  requestId: string
}

/** The folders that are open to the agent of this machine, and what it may do in each. */
export function Directories() {
  const [grants, setGrants] = useState<LocalDirectoryGrant[]>([])
  const [path, setPath] = useState('')
  const [preview, setPreview] = useState<LocalDirectoryPreview | null>(null)
  const [raising, setRaising] = useState<Raising | null>(null)
  const [busy, setBusy] = useState<'pick' | 'preview' | 'confirm' | null>(null)
  useEffect(() => {
    getLocalPolicyStatus().then(
      (status) => setGrants(status.grants),
      () => undefined,
    )
  }, [])

  const take = (status: LocalPolicyStatus) => {
    setGrants(status.grants)
    notifyLocalPolicyChanged()
  }
  async function act(kind: NonNullable<typeof busy>, work: () => Promise<void>, failed: (error: unknown) => void) {
    setBusy(kind)
    await work().catch(failed)
    setBusy(null)
  }
  const pick = () =>
    act('pick', async () => setPreview((await pickLocalDirectory()) ?? null), tellFailure('无法选择目录', '请重试'))
  const show = () => {
    const typed = path.trim()
    if (!typed) return toast('请输入目录路径', { variant: 'error' })
    const failed = tellFailure('无法预览目录', '请确认路径存在且可访问')
    void act('preview', async () => setPreview(await previewLocalDirectory(typed)), failed)
  }
  const open = ({ requestId }: LocalDirectoryPreview) =>
    act(
      'confirm',
      async () => {
        take(await confirmLocalDirectory(requestId))
        setPath('')
        setPreview(null)
        toast('工作目录已授权', { description: '默认只允许读取；写入和命令能力仍需单独开启。' })
      },
      tellFailure('目录授权失败', '目录可能已被移动或权限已变化'),
    )
  const revoke = (root: string) =>
    revokeLocalDirectory(root).then(
      (status) => {
        take(status)
        toast('目录权限已撤销')
      },
      tellFailure('撤销失败', '请重试'),
    )

  function change(root: string, capability: LocalCapability, enabled: boolean) {
    if (enabled && HighRiskLocalCapabilities.some((risky) => risky === capability)) {
      requestLocalConfirmation(root, capability, `开启${LocalCapabilityLabels[capability]}`).then(
        ({ id: requestId }) => setRaising({ root, capability, requestId }),
        tellFailure('无法发起权限确认', '请重试'),
      )
    } else setLocalCapability(root, capability, enabled).then(take, tellFailure('权限更新失败', '请重试'))
  }
  async function raise({ root, capability, requestId }: Raising) {
    try {
      if (!(await confirmLocalAction(requestId, true))) throw new Error('本地操作确认已失效')
      take(await setLocalCapability(root, capability, true))
      toast('高风险能力已开启', { description: '实际调用仍需要逐次确认。' })
    } catch (error) {
      tellFailure('权限更新失败', '请重试')(error)
    }
  }

  return (
    <div className="grid gap-3">
      <Button type="button" variant="outline" disabled={busy !== null} onClick={() => void pick()}>
        {busy === 'pick' ? '正在打开目录选择器…' : '选择工作目录'}
      </Button>
      <form
        className="flex gap-2"
        onSubmit={(event) => {
          event.preventDefault()
          show()
        }}
      >
        <Input
          aria-label="本机工作目录路径"
          placeholder="粘贴本机绝对目录路径"
          value={path}
          onChange={({ target }) => setPath(target.value)}
        />
        <Button type="submit" variant="outline" disabled={busy !== null}>
          预览目录
        </Button>
      </form>
      {grants.length === 0 && <p className="text-muted-foreground">尚未授权任何本地目录。</p>}
      {grants.map((grant) => (
        <Grant key={grant.root} grant={grant} onRevoke={() => void revoke(grant.root)} onChange={change} />
      ))}
      {preview && <Preview preview={preview} isBusy={busy !== null} onOpen={open} onClose={() => setPreview(null)} />}
      {raising && (
        <ConfirmDialog
          title="确认开启高风险本地能力"
          action="确认开启"
          variant="default"
          onConfirm={() => raise(raising)}
          onClose={() => setRaising(null)}
        >
          你即将允许 OpenCode 在目录「{raising.root}」中使用「{LocalCapabilityLabels[raising.capability]}」。
          这不会跳过实际操作确认，也不会授予数据库或生产服务器权限。
        </ConfirmDialog>
      )}
    </div>
  )
}

interface GrantProps {
  grant: LocalDirectoryGrant
  onRevoke: () => void
  onChange: (root: string, capability: LocalCapability, enabled: boolean) => void
}

const Grant = ({ grant: { root, displayName, capabilities }, onRevoke, onChange }: GrantProps) => (
  <section aria-label={displayName} className="grid gap-2 rounded-card border p-2.5">
    <div className="flex items-center gap-2">
      <p className="min-w-0 flex-1 truncate font-medium" title={root}>
        {displayName}
      </p>
      <ToneBadge>默认只读</ToneBadge>
      <Button
        type="button"
        variant="ghost"
        size="icon-sm"
        aria-label="撤销目录权限"
        title="撤销目录权限"
        onClick={onRevoke}
      >
        <TrashIcon aria-hidden />
      </Button>
    </div>
    <div className="grid grid-cols-2 gap-x-6 gap-y-2">
      {LocalCapabilities.map((capability) => (
        <div key={capability} className="flex items-center justify-between gap-2">
          {LocalCapabilityLabels[capability]}
          <Switch
            aria-label={`${LocalCapabilityLabels[capability]}权限`}
            checked={capabilities.includes(capability)}
            onCheckedChange={(enabled) => onChange(root, capability, enabled)}
          />
        </div>
      ))}
    </div>
  </section>
)

interface PreviewProps {
  preview: LocalDirectoryPreview
  isBusy: boolean
  onOpen: (preview: LocalDirectoryPreview) => void
  onClose: () => void
}

function Preview({ preview, isBusy, onOpen, onClose }: PreviewProps) {
  const isSafe = preview.risk === 'safe'
  return (
    <Dialog open onOpenChange={(open) => !open && onClose()}>
      <DialogContent>
        <DialogHeader>
          <DialogTitle>{isSafe ? '确认授权本地工作目录' : '该目录不能授权'}</DialogTitle>
          <DialogDescription>
            {isSafe
              ? '请确认 canonical 路径。确认后仅授予读取能力；写入、执行命令和网络访问仍需单独开启并逐次确认。'
              : preview.reason || '此目录不符合本地安全策略。'}
          </DialogDescription>
        </DialogHeader>
        <pre className="overflow-x-auto rounded-card bg-muted p-2.5 text-xs">{preview.canonicalPath}</pre>
        <DialogFooter>
          <DialogClose asChild>
            <Button type="button" variant="outline">
              取消
            </Button>
          </DialogClose>
          {isSafe && (
            <Button type="button" disabled={isBusy} onClick={() => onOpen(preview)}>
              确认仅允许读取
            </Button>
          )}
        </DialogFooter>
      </DialogContent>
    </Dialog>
  )
}
