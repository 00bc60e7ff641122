import { useState } from 'react'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { MfaDisableDialog } from './mfa-disable-dialog.tsx'
import { MfaSetupDialog } from './mfa-setup-dialog.tsx'
import { SettingsRow } from './settings-card.tsx'
import { useMfaBackupCodesRemaining, useMfaStatus } from './use-mfa.ts'

/** One row; its host puts it into a card. */
export function MfaSettingsCard() {
  const status = useMfaStatus()
  const { data: codes } = useMfaBackupCodesRemaining()
  const [opened, setOpened] = useState<'setup' | 'disable'>()
  const close = () => setOpened(undefined)

  if (status.isLoading) return <LoadingLine label="加载 MFA 状态..." />
  if (!status.data) {
    return (
      <SettingsRow title="两步验证 (MFA)" hint="无法读取两步验证状态">
        <Button variant="outline" size="sm" onClick={() => void status.refetch()}>
          重试
        </Button>
      </SettingsRow>
    )
  }
  const isEnabled = status.data.mfa_enabled
  return (
    <>
      <SettingsRow
        title="两步验证 (MFA)"
        hint={isEnabled ? '已启用，使用验证器 App 生成动态码' : '未启用，建议开启以提高账户安全'}
      >
        {isEnabled && <ToneBadge>剩余 {codes?.remaining ?? '?'} 个恢复码</ToneBadge>}
        <Button variant="outline" size="sm" onClick={() => setOpened(isEnabled ? 'disable' : 'setup')}>
          {isEnabled ? '关闭' : '启用'}
        </Button>
      </SettingsRow>
      <MfaSetupDialog open={opened === 'setup'} onClose={close} />
      {opened === 'disable' && <MfaDisableDialog onClose={close} />}
    </>
  )
}
