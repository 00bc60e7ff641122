export * from './display.ts'
export { savePreference } from './save.ts'
export * from './script-variant.tsx'
export { useSyncedPreference } from './use-synced-preference.ts'
