import { inArray } from 'drizzle-orm'
import {
  type LandingPageContent,
  type LandingSection,
  LandingSections,
  landingPageApi,
} from '#domain/admin/content/landing.ts'
import { keysOf } from '#domain/options.ts'
import { systemSettings } from '../../core/access/tables.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { serve } from '../../core/http/serve.ts'

const sections = keysOf(LandingSections)
const keyOf = (section: LandingSection) => `landing_page.${section}`

async function readContent(db: Db): Promise<LandingPageContent> {
  const rows = await db
    .select()
    .from(systemSettings)
    .where(inArray(systemSettings.key, sections.map(keyOf)))
  return Object.fromEntries(
    sections.flatMap((section) =>
      rows.filter(({ key }) => key === keyOf(section)).map(({ value }) => [section, value]),
    ),
  )
}

export const landingPageRoutes = serve(landingPageApi, {
  read: ({ db }) => readContent(db),

  save: async ({ db, body, now }) => {
    for (const section of sections) {
      const value = body[section]
      if (!value) continue
      const set = { value, updatedAt: now }
      await db
        .insert(systemSettings)
        .values({ key: keyOf(section), ...set })
        .onConflictDoUpdate({ target: systemSettings.key, set })
      await logAct(db, { action: 'update', entityType: 'landing_page', metadata: { section } })
    }
    return readContent(db)
  },

  published: async ({ db, http }) => {
    http.header('cache-control', 'public, max-age=60')
    return readContent(db)
  },
})
