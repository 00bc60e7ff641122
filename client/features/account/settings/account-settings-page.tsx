/*
 * Picks the account settings panel named by the `tab` route parameter and shows it inside the
 * shared settings layout. No parameter means the profile panel, while an unknown one redirects to
 * the profile address.
 */
import type { ComponentType } from 'react'
import { useParams } from 'react-router'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { DataPrivacyPanel } from './data-privacy-panel.tsx'
import { NotificationSettingsPanel } from './notification-settings-panel.tsx'
import { ProfilePanel } from './profile-panel.tsx'
import { SecuritySettingsPanel } from './security-settings-panel.tsx'
import { SettingsLayout } from './settings-layout.tsx'

const AccountSettingsSections = [
  {
    title: '账户',
    tabs: [
      { id: 'profile', label: '个人资料' },
      { id: 'security', label: '安全设置' },
      { id: 'notifications', label: '通知设置' },
      { id: 'data-privacy', label: '数据与隐私' },
    ],
  },
]

/**
 * Keys must match the tab ids above, or a listed tab would redirect to the profile. A Map also
 * finds nothing for a tab such as "constructor", where a plain object would return an inherited
 * member.
 */
const panels = new Map<string, ComponentType>([
  ['profile', ProfilePanel],
  ['security', SecuritySettingsPanel],
  ['notifications', NotificationSettingsPanel],
  ['data-privacy', DataPrivacyPanel],
])

const basePath = '/settings/account'

export default function AccountSettings() {
  const { tab = 'profile' } = useParams()
  const Panel = panels.get(tab)
  if (!Panel) return <TabRedirect to={`${basePath}/profile`} />
  return (
    <SettingsLayout title="账户设置" sections={AccountSettingsSections} defaultTab="profile" basePath={basePath}>
      <Panel />
    </SettingsLayout>
  )
}
