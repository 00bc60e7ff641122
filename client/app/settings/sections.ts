/*
 * Holds the one list of settings that the wide page and the phone pages share. Each entry ties an
 * id to a path, an icon, a label and, where the section is drawn inside the settings, a panel that
 * is loaded on first use. The three groups give the order in which the navigation shows them, and
 * a lookup over all groups turns the tab of an address back into its entry. Entries are created
 * once, at module load, and other code compares them by identity.
 */
import type { Icon } from '@phosphor-icons/react'
import { BellIcon } from '@phosphor-icons/react/Bell'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChatCircleTextIcon } from '@phosphor-icons/react/ChatCircleText'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { DatabaseIcon } from '@phosphor-icons/react/Database'
import { EyeIcon } from '@phosphor-icons/react/Eye'
import { LayoutIcon } from '@phosphor-icons/react/Layout'
import { PaletteIcon } from '@phosphor-icons/react/Palette'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SlidersHorizontalIcon } from '@phosphor-icons/react/SlidersHorizontal'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { UserIcon } from '@phosphor-icons/react/User'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { type ComponentType, lazy } from 'react'
import { PreferenceNames } from '#domain/account/preferences.ts'
import { pageNameFor } from '#domain/pages.ts'

export interface Setting {
  /** As addresses name it, once in the whole list. */
  id: string
  /**
   * Full address, including the query for preferences, as in /settings?tab=appearance. The
   * settings page compares it with the current address, so it has to be exactly what a link would
   * use.
   */
  path: string
  icon: Icon
  label: string
  /** Without one it is a page of its own, to which the list leads. */
  Panel?: ComponentType
}

/**
 * React's lazy expects a module with a default export, while the panels are named ones, so the
 * component is wrapped. Call this at module level only: a lazy component created while drawing
 * would be a new type each time and lose its state.
 */
const part = (load: () => Promise<ComponentType>) => lazy(async () => ({ default: await load() }))

/**
 * The id is the last part of the path: /settings/workspace/tax-calendar gives tax-calendar, and
 * /opening-balances gives opening-balances. Two paths with the same ending would clash even in
 * different groups, since the lookup returns the first match. Without a loader the Panel key is
 * left out altogether, which marks the entry as a page elsewhere.
 */
const setting = (path: string, icon: Icon, load?: () => Promise<ComponentType>): Setting => ({
  id: path.slice(path.lastIndexOf('/') + 1),
  path,
  icon,
  label: pageNameFor(path),
  ...(load && { Panel: part(load) }),
})

/** A section that has no path of its own. */
const preference = (id: keyof typeof PreferenceNames, icon: Icon, load: () => Promise<ComponentType>): Setting => ({
  id,
  path: `/settings?tab=${id}`,
  icon,
  label: PreferenceNames[id],
  Panel: part(load),
})

export interface SettingsGroup {
  title: string
  settings: readonly Setting[]
}

export const accountSettings: SettingsGroup = {
  title: '账户',
  settings: [
    setting(
      '/settings/account/profile',
      UserIcon,
      async () => (await import('#client/features/account/settings/profile-panel.tsx')).ProfilePanel,
    ),
    setting(
      '/settings/account/security',
      ShieldCheckIcon,
      async () => (await import('#client/features/account/settings/security-settings-panel.tsx')).SecuritySettingsPanel,
    ),
    setting(
      '/settings/account/notifications',
      BellIcon,
      async () =>
        (await import('#client/features/account/settings/notification-settings-panel.tsx')).NotificationSettingsPanel,
    ),
    setting(
      '/settings/account/data-privacy',
      DatabaseIcon,
      async () => (await import('#client/features/account/settings/data-privacy-panel.tsx')).DataPrivacyPanel,
    ),
  ],
}

/**
 * Opening balances have no loader, so choosing them leaves the settings. The log does have a panel
 * here, though phones open /audit-logs instead.
 */
export const workspaceSettings: SettingsGroup = {
  title: '工作区',
  settings: [
    setting(
      '/settings/workspace/general',
      BuildingsIcon,
      async () => (await import('#client/features/workspaces/profile/workspace-general-tab.tsx')).WorkspaceGeneralTab,
    ),
    setting(
      '/settings/workspace/accounting',
      SlidersHorizontalIcon,
      async () =>
        (await import('#client/features/workspaces/accounting/workspace-accounting-tab.tsx')).WorkspaceAccountingTab,
    ),
    setting('/opening-balances', ScalesIcon),
    setting(
      '/settings/workspace/tax-calendar',
      CalendarDotsIcon,
      async () => (await import('#client/features/tax/index.ts')).TaxCalendarSettings,
    ),
    setting(
      '/settings/workspace/view',
      EyeIcon,
      async () =>
        (await import('#client/features/workspaces/settings/workspace-view-settings.tsx')).WorkspaceViewSettings,
    ),
    setting(
      '/settings/workspace/ai',
      SparkleIcon,
      async () => (await import('#client/features/workspaces/settings/workspace-ai-tab.tsx')).WorkspaceAiTab,
    ),
    setting(
      '/settings/workspace/audit-logs',
      ClockCounterClockwiseIcon,
      async () => (await import('#client/features/audit/index.ts')).BusinessLog,
    ),
    setting(
      '/settings/workspace/members',
      UsersThreeIcon,
      async () => (await import('#client/features/workspaces/team/members-tab.tsx')).MembersTab,
    ),
  ],
}

/**
 * The first two are addressed by query. The conversation settings are listed here too but keep a
 * workspace path, so the group an entry stands in says nothing about its address.
 */
export const preferences: SettingsGroup = {
  title: '偏好',
  settings: [
    preference(
      'appearance',
      PaletteIcon,
      async () => (await import('#client/features/account/settings/language-settings.tsx')).LanguageSettings,
    ),
    preference(
      'navigation',
      LayoutIcon,
      async () => (await import('#client/features/account/settings/navigation-settings-tab.tsx')).NavigationSettingsTab,
    ),
    setting(
      '/settings/workspace/agent-conversation',
      ChatCircleTextIcon,
      async () => (await import('#client/features/agent/index.ts')).AgentConversationSettings,
    ),
  ],
}

/**
 * Flattened in the order of the groups, so that a lookup needs no knowledge of which group holds
 * an id.
 */
const settings = [accountSettings, workspaceSettings, preferences].flatMap((group) => group.settings)

/** Earlier addresses called the appearance a language. */
export const settingCalled = (id: string | null | undefined): Setting | undefined =>
  settings.find((setting) => setting.id === (id === 'language' ? 'appearance' : id))
