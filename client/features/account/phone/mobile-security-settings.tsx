/*
 * Lists the password and two-step rows, with the legal documents below, and opens the matching
 * control in place. A single state value says which control is open, so a press on a row, the card
 * and the dialog all follow from it.
 */
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { KeyIcon } from '@phosphor-icons/react/Key'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { useState } from 'react'
import { useAuth } from '#client/core/auth/auth-provider.tsx'
import { type MenuGroup, MenuGroups, type MenuRow } from '#client/shell/phone/menu-groups.tsx'
import { docsPageUrl } from '#client/shell/site-links.ts'
import { Card } from '#client/ui/card.tsx'
import { isMessagingAppAccount } from '#domain/account/rules.ts'
import { ChangePasswordDialog } from '../settings/change-password-dialog.tsx'
import { MfaSettingsCard } from '../settings/mfa-settings-card.tsx'
import { useMfaStatus } from '../settings/use-mfa.ts'

const documents: MenuGroup = {
  title: '法律文件',
  rows: [
    { label: '用户服务协议', to: docsPageUrl('terms'), icon: FileTextIcon },
    { label: '隐私政策', to: docsPageUrl('privacy'), icon: FileTextIcon },
  ],
}

export function MobileSecuritySettings() {
  const { user } = useAuth()
  const { data: mfa } = useMfaStatus()
  // Holds at most one name, so the dialog and the card cannot be open together; undefined means
  // both are closed.
  const [opened, setOpened] = useState<'password' | 'mfa'>()
  // An account that isMessagingAppAccount recognises gets a disabled row without onPress, so the
  // dialog cannot be opened from here; the line says to bind an email address first.
  const password: MenuRow = isMessagingAppAccount(user?.email)
    ? { label: '修改密码', line: '微信账号请先绑定邮箱后设置密码', icon: KeyIcon, isDisabled: true }
    : { label: '修改密码', icon: KeyIcon, onPress: () => setOpened('password') }
  const secondStep: MenuRow = {
    label: '两步验证',
    line: mfa?.mfa_enabled ? '已启用' : '未启用',
    icon: ShieldCheckIcon,
    isOpen: opened === 'mfa',
    // A second press closes the card: 'mfa' goes back to undefined, while undefined or 'password'
    // becomes 'mfa'.
    onPress: () => setOpened(opened === 'mfa' ? undefined : 'mfa'),
  }
  // The card is mounted just while open and loses its local state on closing. The dialog stays
  // mounted and is steered by its open prop.
  return (
    <>
      <MenuGroups groups={[{ title: '安全设置', rows: [password, secondStep] }]} />
      {opened === 'mfa' && (
        <Card className="p-3">
          <MfaSettingsCard />
        </Card>
      )}
      <MenuGroups groups={[documents]} />
      <ChangePasswordDialog open={opened === 'password'} onClose={() => setOpened(undefined)} />
    </>
  )
}
