import { useState } from 'react'
import {
  confirmLocalAction,
  isLocalHarnessAvailable,
  notifyLocalPolicyChanged,
  requestLocalConfirmation,
  setLocalCapability,
} from '#client/core/native/local-executor.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger } from '#client/ui/select.tsx'
import {
  HighRiskLocalCapabilities,
  LocalCapabilities,
  LocalCapabilityShortLabels,
  LocalPermissionLevels,
  permissionLevelOfGrant,
} from '#domain/agent/local/local-policy.ts'
import { reasonOf } from './reason-of.ts'
import { useFirstGrant } from './use-first-grant.ts'

interface LocalPermissionSelectProps {
  disabled?: boolean
  compact?: boolean
}

export const LocalPermissionSelect = (props: LocalPermissionSelectProps) =>
  isLocalHarnessAvailable() ? <LevelSelect {...props} /> : null

type Level = (typeof LocalPermissionLevels)[number]

/** How far the agent of this machine may go in its folder. What reaches further than reading is confirmed first. */
function LevelSelect({ disabled = false, compact = false }: LocalPermissionSelectProps) {
  const [grant, readAgain] = useFirstGrant()
  const [pending, setPending] = useState<{ level: Level; confirmations: string[] } | null>(null)
  const [isBusy, setBusy] = useState(false)
  const [error, setError] = useState<string | null>(null)
  if (!grant) return null
  const { root, capabilities } = grant
  const present = permissionLevelOfGrant(grant)

  async function act(fallback: string, work: () => Promise<void>) {
    setBusy(true)
    setError(null)
    await work().catch((failure: unknown) => setError(reasonOf(failure, fallback)))
    setBusy(false)
  }

  const apply = ({ capabilities: wanted }: Level, confirmations: readonly string[] = []) =>
    act('权限更新失败', async () => {
      try {
        for (const id of confirmations) {
          if (!(await confirmLocalAction(id, true))) throw new Error('本地操作确认已失效')
        }
        for (const capability of LocalCapabilities) {
          const isWanted = wanted.some((one) => one === capability)
          if (isWanted !== capabilities.includes(capability)) await setLocalCapability(root, capability, isWanted)
        }
      } finally {
        // Some may have been switched before one failed.
        await readAgain()
        notifyLocalPolicyChanged()
      }
    })

  function choose(value: string) {
    const level = LocalPermissionLevels.find((one) => one.value === value)
    if (!level || value === present) return
    const risky = HighRiskLocalCapabilities.filter(
      (one) => level.capabilities.some((wanted) => wanted === one) && !capabilities.includes(one),
    )
    if (risky.length === 0) return void apply(level)
    void act('无法发起权限确认', async () => {
      const confirmations: string[] = []
      for (const capability of risky) {
        const reason = `开启本地「${LocalCapabilityShortLabels[capability]}」`
        confirmations.push((await requestLocalConfirmation(root, capability, reason)).id)
      }
      setPending({ level, confirmations })
    })
  }

  return (
    <span className="grid gap-1">
      <Select value={present} disabled={disabled || isBusy} onValueChange={choose}>
        <SelectTrigger
          aria-label="选择本地权限级别"
          className={compact ? 'h-7 w-auto gap-1 whitespace-nowrap border-transparent px-2' : 'w-44'}
        >
          {LocalPermissionLevels.find(({ value }) => value === present)?.label}
        </SelectTrigger>
        <SelectContent>
          {LocalPermissionLevels.map(({ value, label, description }) => (
            <SelectItem key={value} value={value} textValue={label}>
              {label}
              <span className="block text-muted-foreground text-xs">{description}</span>
            </SelectItem>
          ))}
        </SelectContent>
      </Select>
      {error && (
        <span role="alert" className="text-destructive text-xs">
          {error}
        </span>
      )}
      {pending && (
        <ConfirmDialog
          title="确认开启高风险本地能力"
          action="确认开启"
          variant="default"
          onConfirm={() => apply(pending.level, pending.confirmations)}
          onClose={() => setPending(null)}
        >
          你即将把目录「{root}」的本地权限切到「{pending.level.label}」。
          这不会跳过实际操作确认，也不会授予数据库或生产服务器权限。
        </ConfirmDialog>
      )}
    </span>
  )
}
