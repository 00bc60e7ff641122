import { usTaxApi } from '#domain/tax/us/api.ts'
import { apart, serve } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { checkJurisdiction } from '../company.ts'
import { latestProfile, saveProfile } from './profile.ts'
import { nextQuestions } from './questions.ts'

export const usTaxRoutes = serve(usTaxApi, {
  profile: async ({ db, now }) => {
    await checkJurisdiction(db, 'US')
    return { profile: await latestProfile(db, now) }
  },

  save: async ({ db, member, user, body, now, record }) => {
    await checkJurisdiction(db, 'US')
    const { workspaceId } = member
    const profile = await saveProfile(db, { workspaceId, userId: user.id, intake: body, now })
    record({
      action: 'update',
      entityType: 'us_tax_profile',
      entityId: String(profile.tax_year),
      entityDescription: `${profile.legal_name} ${profile.tax_year}`,
      newValues: { ...profile },
    })
    return { profile }
  },

  ask: apart(async ({ member, body, now, service, transact }) => {
    const profile = await transact(async (db) => {
      await checkJurisdiction(db, 'US')
      return latestProfile(db, now)
    })
    if (!profile) throw refuse(409, 'US_TAX_PROFILE_REQUIRED', '美国税务申报档案尚未建立，请先填写并保存档案')
    return nextQuestions({ profile, locale: body.locale, member, settings: service.settings, transact })
  }),
})
