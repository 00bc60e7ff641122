/*
 * Resolves the address to a setting, corrects the address if it isn't the setting's own, and then
 * draws the navigation with the lazily loaded panel inside. Choosing an entry only navigates; the
 * new address brings the new panel.
 */
import { Suspense } from 'react'
import { useLocation, useNavigate, useParams } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { canOpen } from '#client/shell/menus/menu.ts'
import { useNavContext } from '#client/shell/menus/use-nav-context.ts'
import { TabRedirect } from '#client/shell/tabs/tab-redirect.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { accountSettings, preferences, settingCalled, workspaceSettings } from './sections.ts'
import { SettingsNavigation } from './settings-navigation.tsx'

/**
 * Used when no known section is asked for: /settings/workspace leads to the general section,
 * /settings to the profile.
 */
const firstOf = (pathname: string): string =>
  pathname.startsWith('/settings/workspace') ? '/settings/workspace/general' : '/settings/account/profile'

/** All settings in one list, whichever address leads to them. */
export default function SettingsPage() {
  const location = useLocation()
  const navigate = useNavigate()
  const visitor = useNavContext()
  const { currentWorkspace } = useWorkspace()
  const { tab } = useParams()
  const asked = settingCalled(tab ?? new URLSearchParams(location.search).get('tab'))
  // The query belongs to it because preferences differ only there: /settings?tab=language finds
  // the appearance, doesn't start with its path, and is redirected to /settings?tab=appearance.
  const address = location.pathname + location.search
  if (!asked) return <TabRedirect to={firstOf(location.pathname)} />
  // Who may read a section is known by its own address.
  if (!asked.Panel || !address.startsWith(asked.path)) return <TabRedirect to={asked.path} />

  const groups = currentWorkspace ? [accountSettings, workspaceSettings, preferences] : [accountSettings]
  // Groups left without a section are dropped, so that no title stands alone. The settings
  // themselves stay the same objects, which the navigation's mark relies on.
  const offered = groups
    .map((group) => ({ ...group, settings: group.settings.filter(({ path }) => canOpen(path, visitor)) }))
    .filter((group) => group.settings.length > 0)
  // The key joins section and workspace, so switching either mounts the panel afresh and no
  // half-filled form carries over to another company.
  return (
    <SettingsNavigation groups={offered} current={asked} onChoose={({ path }) => void navigate(path)}>
      <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
        <asked.Panel key={`${asked.id} ${currentWorkspace?.id}`} />
      </Suspense>
    </SettingsNavigation>
  )
}
