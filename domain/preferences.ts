// temporary, replaced in a moment
import { z } from 'zod'
export const UserPreferences = z.record(z.string(), z.unknown())
export type UserPreferences = z.infer<typeof UserPreferences>
