import { sql } from 'drizzle-orm'
import { publicInquiriesApi } from '#domain/inquiries/api.ts'
import { inquiryTypeLabel } from '#domain/inquiries/options.ts'
import type { addressForgotten } from '../account/index.ts'
import { countAttempt, networkOf } from '../core/access/attempts.ts'
import type { AnswerTo } from '../core/events.ts'
import { serve } from '../core/http/serve.ts'
import { newId } from '../core/ids.ts'
import { type Queue, tellOperators } from '../core/news/tell-operators.ts'
import { hashOf } from '../core/secrets.ts'
import { inquiries } from './tables.ts'

/** Visitors are promised to be called. */
const queue: Queue = {
  access: 'inquiries:manage',
  type: 'inquiry_received',
  what: '新的合作需求',
  act: '请尽快联系',
}

/** A whole trade fair may share one network. */
const limit = { most: 20, minutes: 10 }

export const receivingRoutes = serve(publicInquiriesApi, {
  send: async ({ db, body, http, origin, now }) => {
    const id = newId(now.getTime())
    const key = http.req.header('idempotency-key')
    const stored = await db
      .insert(inquiries)
      .values({
        id,
        submissionKey: key ? hashOf(key) : id,
        inquiryType: body.inquiry_type,
        contactName: body.contact_name,
        companyName: body.company_name,
        contactPhone: body.contact_phone,
        contactEmail: body.contact_email || null,
        contactChannel: body.contact_channel || null,
        startTiming: body.start_timing || null,
        projectStage: body.project_stage || null,
        budgetRange: body.budget_range || null,
        description: body.description,
        source: body.source || null,
        campaignSlug: body.campaign_slug || null,
        inviteCode: body.invite_code || null,
        consentedAt: now,
        createdAt: now,
        updatedAt: now,
      })
      .onConflictDoNothing({ target: inquiries.submissionKey })
    // Its answer was lost, and the visitor or the browser has sent it again.
    if (stored.rowCount === 0) return undefined
    // Here and not before, so that repeats count for nothing.
    await countAttempt(db, `inquiry:${networkOf(origin.address)}`, limit, now)
    await tellOperators(db, queue, now, inquiryTypeLabel(body.inquiry_type))
    return undefined
  },
})

/** Whoever closes their account has no address here any more; what they asked for stays. */
export const forgetAddressOfInquiries: AnswerTo<typeof addressForgotten> = (db, { email }) =>
  db.update(inquiries).set({ contactEmail: null }).where(sql`lower(${inquiries.contactEmail}) = ${email}`)
