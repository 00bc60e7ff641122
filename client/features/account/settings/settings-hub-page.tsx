/*
 * Shows the settings section named by the address's tab parameter inside the common navigation.
 * Tabs that are pages of their own are redirected there; the others get their panel from a map.
 * Choosing a section only navigates, and the changed address then brings the new panel.
 */
import type { ComponentType } from 'react'
import { Navigate, useLocation, useNavigate, useSearchParams } from 'react-router'
import { AgentConversationSettings } from '#client/features/agent/index.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { useSection } from '#client/shell/tabs/use-section.ts'
import { DataPrivacyPanel } from './data-privacy-panel.tsx'
import { LanguageSettings } from './language-settings.tsx'
import { NavigationSettingsTab } from './navigation-settings-tab.tsx'
import { NotificationSettingsPanel } from './notification-settings-panel.tsx'
import { ProfilePanel } from './profile-panel.tsx'
import { SecuritySettingsPanel } from './security-settings-panel.tsx'
import { SettingsNavigation } from './settings-navigation.tsx'
import { addressOfSetting, HubRedirects, offeredSections } from './settings-sections.ts'

/**
 * Keys are the tab ids of the settings list. One that HubRedirects also holds would never show its
 * panel, as the redirect comes first.
 */
const panels = new Map<string, ComponentType>([
  ['agent-conversation', AgentConversationSettings],
  ['profile', ProfilePanel],
  ['security', SecuritySettingsPanel],
  ['notifications', NotificationSettingsPanel],
  ['data-privacy', DataPrivacyPanel],
  ['appearance', LanguageSettings],
  ['navigation', NavigationSettingsTab],
])

export default function Settings() {
  const visitor = useNavContext()
  const asked = useSearchParams()[0].get('tab')
  const { pathname } = useLocation()
  const navigate = useNavigate()
  // For example, ?tab=members gives /settings/workspace/members. A missing parameter is looked up
  // as an empty string and gives no redirect.
  const elsewhere = HubRedirects.get(asked ?? '')
  // "language" is no key of panels, so it is led to appearance through the usual section. isMended
  // is off during a redirect and away from /settings.
  const { section } = useSection([...panels.keys()], {
    usual: asked === 'language' ? 'appearance' : 'profile',
    isMended: pathname === '/settings' && !elsewhere,
  })
  const Panel = panels.get(section)

  // Must stay below the hooks, since React needs the same hooks to run in every render.
  if (elsewhere) return <Navigate replace to={elsewhere} />
  const choose = (id: string) => void navigate(addressOfSetting(id))
  return (
    <SettingsNavigation label="设置" sections={offeredSections(visitor)} current={section} onChoose={choose}>
      {Panel && <Panel />}
    </SettingsNavigation>
  )
}
