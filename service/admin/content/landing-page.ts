/*
 * Reads and saves the front page, kept as one system setting per section. The console and the
 * published route read through the same function, and a save goes section by section, each
 * compared with what was seen and logged by itself.
 */
import {
  type LandingPageContent,
  type LandingSection,
  LandingSections,
  landingPageApi,
} from '#domain/admin/content/landing.ts'
import { keysOf } from '#domain/options.ts'
import { readSystemSettings, saveSystemSetting } from '../../core/access/system-settings.ts'
import { logAct } from '../../core/audit/audit.ts'
import type { Db } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import { serve } from '../../core/http/serve.ts'
import { checkSeen } from '../../core/seen.ts'

const sections = keysOf(LandingSections)
const keyOf = (section: LandingSection) => `landing_page.${section}` as const

async function readContent(db: Db): Promise<LandingPageContent> {
  const saved = await readSystemSettings(db, ...sections.map(keyOf))
  return Object.fromEntries(
    sections.flatMap((section) => (keyOf(section) in saved ? [[section, saved[keyOf(section)]]] : [])),
  )
}

export const landingPageRoutes = serve(landingPageApi, {
  read: ({ db }) => readContent(db),

  save: async ({ db, body, now }) => {
    // Held before the read, so that what is compared below doesn't grow stale before it is written
    // over.
    await hold(db, 'landing page')
    const before = await readContent(db)
    for (const section of sections) {
      const value = body[section]
      // A section left out of the body keeps what is saved.
      if (!value) continue
      checkSeen('前台内容', body.seen, before[section] ?? {}, value)
      await saveSystemSetting(db, keyOf(section), value, now)
      await logAct(db, { action: 'update', entityType: 'landing_page', metadata: { section } })
    }
    return readContent(db)
  },

  published: async ({ db, http }) => {
    // Caches may keep the page for 60 seconds, so a save can reach readers that much later.
    http.header('cache-control', 'public, max-age=60')
    return readContent(db)
  },
})
