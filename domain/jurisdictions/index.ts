export * from './config.ts'
export * from './labels.ts'
export * from './profiles.ts'
export * from './settings.ts'
