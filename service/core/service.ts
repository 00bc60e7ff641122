import type { Database } from './database/database.ts'
import type { Settings } from './settings.ts'

/** What every part of the service works with. */
export interface Service {
  settings: Settings
  database: Database
  now: () => Date
}

/** Where a request came from. */
export interface Origin {
  address: string
  device: string
  requestId: string
}
