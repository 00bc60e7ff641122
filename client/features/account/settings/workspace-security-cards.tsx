import { PlusIcon } from '@phosphor-icons/react/Plus'
import { XIcon } from '@phosphor-icons/react/X'
import { type FormEvent, useState } from 'react'
import { useFieldProblem } from '#client/core/errors/use-field-problem.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceSettings } from '#client/core/workspace-changes/update-workspace.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { errorIdOf, Field, FieldError } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { Separator } from '#client/ui/separator.tsx'
import { isAllowListEntry } from '#domain/account/allow-list.ts'
import { WorkspaceSettingsDefaults } from '#domain/workspaces/settings.ts'
import { SettingsCard, SettingsRow } from './settings-card.tsx'

const timeouts: [minutes: number, label: string][] = [
  [30, '30 分钟'],
  [60, '1 小时'],
  [120, '2 小时'],
  [240, '4 小时'],
  [480, '8 小时'],
]

function useSecuritySettings(successMessage?: string) {
  const { settings, updateSettings, isUpdating } = useWorkspaceSettings(successMessage)
  const { canManageSettings } = usePermissions()
  const security = { ...WorkspaceSettingsDefaults.security, ...settings.security }
  return {
    security,
    isLocked: isUpdating || !canManageSettings,
    // The rest stays unsent: a default, once stored, would begin to end idle sessions.
    change: (changed: Partial<typeof security>, onSuccess = () => {}) =>
      updateSettings({ security: changed }, { onSuccess }),
  }
}

export function SessionTimeoutCard() {
  const { security, isLocked, change } = useSecuritySettings()
  return (
    <SettingsCard title="会话超时" description="配置无活动时自动退出的时间">
      <Field label="会话超时时间" htmlFor="session-timeout" className="max-w-sm">
        <Select
          disabled={isLocked}
          value={String(security.session_timeout_minutes ?? '')}
          onValueChange={(minutes) => change({ session_timeout_minutes: Number(minutes) })}
        >
          <SelectTrigger id="session-timeout">
            <SelectValue placeholder="未设置" />
          </SelectTrigger>
          <SelectContent>
            {timeouts.map(([minutes, label]) => (
              <SelectItem key={minutes} value={minutes}>
                {label}
              </SelectItem>
            ))}
          </SelectContent>
        </Select>
        <p className="text-muted-foreground text-sm">用户在无活动状态下自动退出的时间</p>
      </Field>
    </SettingsCard>
  )
}

export function AllowListCard() {
  const adding = useSecuritySettings('IP 地址已添加')
  const removing = useSecuritySettings('IP 地址已移除')
  const { ip_whitelist: entries } = adding.security
  const isLocked = adding.isLocked || removing.isLocked
  const [typed, setTyped] = useState('')
  const { refuse, forget, errorAt, toldAt } = useFieldProblem<'allowed-address'>()
  useUnsavedChanges(typed !== '')

  const add = (event: FormEvent) => {
    event.preventDefault()
    if (typed === '' || isLocked) return
    if (!isAllowListEntry(typed)) return refuse('allowed-address', '请输入有效的 IP 地址或 CIDR 范围')
    if (entries.includes(typed)) return refuse('allowed-address', '该 IP 地址已存在')
    forget()
    adding.change({ ip_whitelist: [...entries, typed] }, () => setTyped(''))
  }
  const remove = (entry: string) => removing.change({ ip_whitelist: entries.filter((other) => other !== entry) })
  return (
    <SettingsCard title="IP 白名单" description="限制只有特定 IP 地址才能访问此工作区">
      <form onSubmit={add} className="flex max-w-md gap-2">
        <Input
          {...toldAt('allowed-address')}
          id="allowed-address"
          aria-label="IP 地址"
          placeholder="例如: 192.168.1.100 或 10.0.0.0/24"
          disabled={isLocked}
          value={typed}
          onChange={(event) => setTyped(event.target.value)}
        />
        <Button type="submit" variant="outline" size="icon" aria-label="添加" disabled={isLocked || typed === ''}>
          <PlusIcon aria-hidden />
        </Button>
      </form>
      <FieldError id={errorIdOf('allowed-address')}>{errorAt('allowed-address')}</FieldError>
      {entries.length > 0 ? (
        <div className="grid gap-2">
          <p className="font-medium text-body">已添加的 IP 地址</p>
          <ul className="flex flex-wrap gap-2">
            {entries.map((entry) => (
              <li
                key={entry}
                className="flex items-center gap-1 rounded-pill border py-0.5 pr-1 pl-3 text-sm tabular-nums"
              >
                {entry}
                <button
                  type="button"
                  aria-label={`移除 ${entry}`}
                  disabled={isLocked}
                  onClick={() => remove(entry)}
                  className="focus-ring flex size-6 items-center justify-center rounded-pill text-muted-foreground hover:bg-accent hover:text-foreground disabled:opacity-50"
                >
                  <XIcon aria-hidden className="size-3.5" />
                </button>
              </li>
            ))}
          </ul>
          <p className="text-muted-foreground text-sm">已设置 {entries.length} 个 IP 地址</p>
        </div>
      ) : (
        <div className="text-sm">
          <p>未设置 IP 白名单</p>
          <p className="text-muted-foreground">添加 IP 地址以限制访问</p>
        </div>
      )}
      <Separator />
      <SettingsRow
        title="白名单模式"
        hint={entries.length > 0 ? '只有白名单中的 IP 可以访问' : '所有 IP 地址都可以访问'}
      >
        <ToneBadge tone={entries.length > 0 ? 'primary' : 'neutral'}>
          {entries.length > 0 ? '已启用' : '未启用'}
        </ToneBadge>
      </SettingsRow>
    </SettingsCard>
  )
}
