export * from './display.ts'
export { savePreference } from './save.ts'
export * from './script-variant.tsx'
