import { z } from 'zod'
import { endpoint, longBody, reply } from '../../endpoint.ts'
import { requiredText } from '../../inputs.ts'
import { Seen } from '../../seen.ts'

const shortText = (what: string, longest = 100) => z.string().max(longest, `${what}最多${longest}个字符`)

/** A line break in the two headlines is written as the two characters "\n". Texts stay as they were typed. */
const Hero = z.object({
  headline: kept('大标题', 200),
  subheadline: shortText('副标题', 500),
  cta_primary: kept('主按钮文字', 50),
  cta_secondary: shortText('次按钮文字', 50),
  trust_note: shortText('信任文字', 200),
})
const TrustBar = z.object({
  enabled: z.boolean(),
  label: shortText('标语文字'),
  companies: z.array(requiredText('客户名称', 100)).max(100, '客户名称最多100个'),
})
const Stats = z.object({
  items: z.array(z.object({ value: kept('数值', 50), label: kept('描述', 100) })).max(12, '指标最多12个'),
})
export const mostTestimonials = 10
const Testimonials = z.object({
  items: z
    .array(
      z.object({
        name: kept('姓名', 50),
        company: shortText('公司').optional(),
        content: kept('评价内容', 1000),
        rating: z.number().int().min(1).max(5),
      }),
    )
    .max(mostTestimonials, `评价最多${mostTestimonials}条`),
})

/** Checked like a required text, but stored as it was typed. */
function kept(what: string, longest: number) {
  return shortText(what, longest).refine((text) => text.trim() !== '', `请填写${what}`)
}

export const LandingSections = { hero: Hero, trustBar: TrustBar, stats: Stats, testimonials: Testimonials }
export type LandingSection = keyof typeof LandingSections

/** What operators have written for the front page. A section that nobody has saved is absent. */
export type LandingPageContent = { [Name in LandingSection]?: z.output<(typeof LandingSections)[Name]> }
export type LandingHero = NonNullable<LandingPageContent['hero']>
export type LandingTrustBar = NonNullable<LandingPageContent['trustBar']>
export type LandingStats = NonNullable<LandingPageContent['stats']>
export type LandingTestimonials = NonNullable<LandingPageContent['testimonials']>

export const landingPageApi = {
  read: endpoint('GET /api/admin/landing-page', 'content:read', { reply: reply<LandingPageContent>() }),
  save: endpoint('PUT /api/admin/landing-page', 'content:manage', {
    act: ['update', 'landing_page'],
    largestBody: longBody,
    body: z
      .strictObject(LandingSections)
      .partial()
      .extend({ seen: Seen })
      .refine(({ seen, ...sections }) => Object.keys(sections).length === 1, '请每次只保存一个部分'),
    reply: reply<LandingPageContent>(),
  }),
  /** For the public site, without a sign-in. */
  published: endpoint('GET /api/public/landing-page', 'anyone', { reply: reply<LandingPageContent>() }),
}
