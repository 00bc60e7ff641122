export * from './display.ts'
export * from './script-variant.tsx'
export { useSyncedPreference } from './use-synced-preference.ts'
