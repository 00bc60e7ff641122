import type { LoadablePage } from '#client/shell/pages.ts'
import type { ConsolePath } from '#domain/admin/pages.ts'

export const adminScreens: Partial<Record<ConsolePath, LoadablePage>> = {}
