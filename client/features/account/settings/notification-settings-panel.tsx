import { useState } from 'react'
import { Button } from '#client/ui/button.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Field } from '#client/ui/field.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { Select, SelectContent, SelectItem, SelectTrigger, SelectValue } from '#client/ui/select.tsx'
import { Switch } from '#client/ui/switch.tsx'
import type { MailedEvent, MailFrequency, NotificationSettings } from '#domain/account/notifications.ts'
import { SettingsCard, SettingsRow, SettingsStack } from './settings-card.tsx'
import { useNotificationSettings } from './use-notification-settings.ts'

type SwitchRow<Field> = [id: string, field: Field, label: string, hint: string]

const mailSwitches: SwitchRow<MailedEvent>[] = [
  ['email-journal-created', 'journal_entry_created', '凭证创建通知', '当有新的记账凭证创建时通知您'],
  ['email-journal-approved', 'journal_entry_approved', '凭证审批通知', '当您的凭证被审批时通知您'],
  ['email-period-closed', 'period_closed', '期间结账通知', '当会计期间结账完成后通知您'],
]

const browserSwitches: SwitchRow<keyof NotificationSettings['browser']>[] = [
  ['browser-enabled', 'enabled', '启用浏览器通知', '在浏览器中显示通知消息'],
  ['browser-sound', 'sound', '通知提示音', '播放声音提示新通知'],
  ['browser-desktop', 'desktop_notifications', '系统桌面通知', '使用系统桌面通知（需要授权）'],
]

const frequencies: Record<MailFrequency, [label: string, explanation: string]> = {
  immediate: ['立即', '通知会立即发送'],
  hourly: ['每小时汇总', '通知会在每小时末汇总发送'],
  daily: ['每日汇总', '通知会在每天早上汇总发送'],
  weekly: ['每周汇总', '通知会在每周一汇总发送'],
}

export function NotificationSettingsPanel() {
  const { settings, isLoading, isFailed, retry, updateSettings, isUpdating } = useNotificationSettings()
  if (isLoading) {
    return <LoadingLine label="加载通知设置..." className="justify-center py-16" />
  }
  if (isFailed) return <ErrorState title="无法读取通知设置" message="请检查网络后重试。" onRetry={retry} />

  return (
    <SettingsStack>
      <SettingsCard title="邮件通知" description="选择您希望通过邮件接收的通知类型">
        <div className="grid divide-y *:py-3">
          {mailSwitches.map(([id, field, label, hint]) => (
            <SettingsRow key={id} htmlFor={id} title={label} hint={hint}>
              <Switch
                id={id}
                disabled={isUpdating}
                checked={settings.email[field]}
                onCheckedChange={(checked) => updateSettings({ email: { [field]: checked } })}
              />
            </SettingsRow>
          ))}
        </div>
      </SettingsCard>
      <SettingsCard title="浏览器通知" description="配置浏览器内的通知方式">
        <div className="grid divide-y *:py-3">
          {browserSwitches.map(([id, field, label, hint]) => (
            <SettingsRow key={id} htmlFor={id} title={label} hint={hint}>
              <Switch
                id={id}
                disabled={isUpdating || (field !== 'enabled' && !settings.browser.enabled)}
                checked={settings.browser[field]}
                onCheckedChange={(checked) => updateSettings({ browser: { [field]: checked } })}
              />
            </SettingsRow>
          ))}
        </div>
        {settings.browser.desktop_notifications && <SystemPermission />}
      </SettingsCard>
      <SettingsCard title="通知频率" description="选择您希望接收通知的频率">
        <Field label="通知频率" htmlFor="notification-frequency" className="max-w-sm">
          <Select
            disabled={isUpdating}
            value={settings.frequency}
            onValueChange={(frequency) => updateSettings({ frequency: frequency as MailFrequency })}
          >
            <SelectTrigger id="notification-frequency">
              <SelectValue />
            </SelectTrigger>
            <SelectContent>
              {Object.entries(frequencies).map(([value, [label]]) => (
                <SelectItem key={value} value={value}>
                  {label}
                </SelectItem>
              ))}
            </SelectContent>
          </Select>
          <p className="text-muted-foreground text-sm">{frequencies[settings.frequency][1]}</p>
        </Field>
      </SettingsCard>
    </SettingsStack>
  )
}

const permissionLabels = { granted: '已授权', denied: '已拒绝', default: '未设置' }

function SystemPermission() {
  const isSupported = typeof Notification !== 'undefined'
  const [permission, setPermission] = useState(isSupported ? Notification.permission : 'denied')
  const ask = async () => {
    if (Notification.permission === 'default') await Notification.requestPermission().catch(() => undefined)
    setPermission(Notification.permission)
  }
  return (
    <div className="flex flex-wrap items-center gap-3">
      <Button variant="outline" size="sm" disabled={!isSupported} onClick={ask}>
        测试通知权限
      </Button>
      <p className="text-muted-foreground text-sm">
        当前权限状态: {isSupported ? permissionLabels[permission] : '当前环境不支持系统通知'}
      </p>
    </div>
  )
}
