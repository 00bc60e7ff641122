/*
 * Serves the US tax profile: reading it, saving it and asking what is still missing. Each handler
 * checks the jurisdiction before anything else. Saving and asking also require a company type that
 * may be a US LLC, while reading does not.
 */
import { mayBeUsLlc } from '#domain/registration/us-filing.ts'
import { usTaxApi } from '#domain/tax/us/api.ts'
import type { Db } from '../../core/database/database.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { workspaces } from '../../core/tables.ts'
import { checkJurisdiction } from '../company.ts'
import { lastSavedProfile, profileForYear, saveProfile } from './profile.ts'
import { nextQuestions } from './questions.ts'

async function checkLlc(db: Db): Promise<void> {
  const [company] = await db.select({ type: workspaces.companyType }).from(workspaces)
  if (!mayBeUsLlc(company?.type))
    throw refuse(409, 'US_COMPANY_TYPE_NOT_SUPPORTED', '仅支持怀俄明州的外资单一成员 LLC，当前公司为其他类型')
}

export const usTaxRoutes = serve(usTaxApi, {
  profile: async ({ db, query: { tax_year: year } }) => {
    await checkJurisdiction(db, 'US')
    return { profile: await (year === undefined ? lastSavedProfile(db) : profileForYear(db, year)) }
  },

  // `seen` is split off because it serves the check for conflicting changes and is no part of the
  // profile.
  save: async ({ db, member, user, body: { seen, ...intake }, now, record }) => {
    await checkJurisdiction(db, 'US')
    await checkLlc(db)
    const { workspaceId } = member
    const profile = await saveProfile(db, { workspaceId, userId: user.id, intake, seen, now })
    // Records the profile as saved, so a formation day carried over from another year is included.
    record({
      action: 'update',
      entityType: 'us_tax_profile',
      entityId: String(profile.tax_year),
      entityDescription: `${profile.legal_name} ${profile.tax_year}`,
      newValues: { ...profile },
    })
    return { profile }
  },

  ask: apart(async ({ member, body, service, transact }) => {
    // The checks and the read share one transaction, which is over before a model may be asked, so
    // none stays open during that wait.
    const profile = await transact(async (db) => {
      await checkJurisdiction(db, 'US')
      await checkLlc(db)
      return lastSavedProfile(db)
    })
    if (!profile) throw refuse(409, 'US_TAX_PROFILE_REQUIRED', '美国税务申报档案尚未建立，请先填写并保存档案')
    return nextQuestions({ profile, locale: body.locale, member, settings: service.settings, transact })
  }),
})
