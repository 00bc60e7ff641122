export { SettingsLayout } from './settings/settings-layout.tsx'
export type { SettingsSection } from './settings/settings-navigation.tsx'
