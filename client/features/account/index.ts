export { PasswordInput } from './password-input.tsx'
export { SettingsLayout } from './settings/settings-layout.tsx'
export type { SettingsSection } from './settings/settings-navigation.tsx'
