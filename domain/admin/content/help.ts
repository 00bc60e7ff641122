/*
 * Declares the console's endpoints for the questions and guides of the help centre, with the
 * schemas behind them. Each kind has one body schema: creating takes it whole, updating takes any
 * part of it plus what the editor has seen, and the stored record extends its output type. Both
 * kinds belong to one regional site, picked from the keys of HelpSiteLabels.
 */
import { z } from 'zod'
import { endpoint, reply } from '../../endpoint.ts'
import { requiredText } from '../../inputs.ts'
import { keysOf } from '../../options.ts'
import { Seen } from '../../seen.ts'
import { SortOrder, WebAddress } from './typed.ts'

/** The regional sites of the help centre, each with questions and guides of its own. */
export const HelpSiteLabels = { main: '中国大陆', hk: '香港', mo: '澳门', us: '美国' } as const
export type HelpSite = keyof typeof HelpSiteLabels
/**
 * Taken from the labels, so a site added there is accepted by SiteKey and by the HelpSite type
 * without another change.
 */
export const HelpSites = keysOf(HelpSiteLabels)

/**
 * Stored guides hold these names, so renaming one leaves older guides with an icon that the schema
 * refuses.
 */
export const GuideIconNames = ['Book', 'FileText', 'HelpCircle', 'CheckCircle2', 'BookOpen', 'Lightbulb'] as const
export type GuideIconName = (typeof GuideIconNames)[number]

const SiteKey = z.enum(HelpSites, '请选择地区站点')

/**
 * Give no field a default: updateFaq uses this schema through partial(), and a default could fill
 * in keys that the sender left out. Publishing sends { is_published: true } with seen, and the
 * other fields must stay absent.
 */
export const FaqBody = z.object({
  question: requiredText('问题'),
  answer: requiredText('回答', 10_000),
  category: requiredText('分类', 50),
  site_key: SiteKey,
  is_popular: z.boolean(),
  is_published: z.boolean(),
  sort_order: SortOrder,
})
export type FaqBody = z.output<typeof FaqBody>

/**
 * The counters stand outside FaqBody, so they are no part of what an operator may write; z.object
 * drops them if they are sent back with an edited question.
 */
export interface HelpFaq extends FaqBody {
  id: string
  view_count: number
  helpful_count: number
  not_helpful_count: number
}

/**
 * Duration is free text and may be empty, as may the address; the icon must be one of
 * GuideIconNames.
 */
export const GuideBody = z.object({
  title: requiredText('标题'),
  description: requiredText('描述', 1000),
  category: requiredText('分类', 50),
  site_key: SiteKey,
  duration: z.string().trim().max(50, '时长最多50个字符'),
  icon: z.enum(GuideIconNames, '请选择图标'),
  url: WebAddress,
  sort_order: SortOrder,
  is_published: z.boolean(),
})
export type GuideBody = z.output<typeof GuideBody>

export interface HelpGuide extends GuideBody {
  id: string
}

/** Writes merge: whoever publishes sends that alone. */
export const helpContentApi = {
  faqs: endpoint('GET /api/admin/help/faqs', 'content:read', { reply: reply<{ faqs: HelpFaq[] }>() }),
  createFaq: endpoint('POST /api/admin/help/faqs', 'content:manage', {
    act: ['create', 'help_faq'],
    body: FaqBody,
    reply: reply<{ faq: HelpFaq }>(),
  }),
  updateFaq: endpoint('PUT /api/admin/help/faqs/:id', 'content:manage', {
    act: ['update', 'help_faq'],
    body: FaqBody.partial().extend({ seen: Seen }),
    reply: reply<{ faq: HelpFaq }>(),
  }),
  removeFaq: endpoint('DELETE /api/admin/help/faqs/:id', 'content:manage', {
    act: ['delete', 'help_faq'],
    reply: reply<{ id: string }>(),
  }),
  guides: endpoint('GET /api/admin/help/guides', 'content:read', { reply: reply<{ guides: HelpGuide[] }>() }),
  createGuide: endpoint('POST /api/admin/help/guides', 'content:manage', {
    act: ['create', 'help_guide'],
    body: GuideBody,
    reply: reply<{ guide: HelpGuide }>(),
  }),
  updateGuide: endpoint('PUT /api/admin/help/guides/:id', 'content:manage', {
    act: ['update', 'help_guide'],
    body: GuideBody.partial().extend({ seen: Seen }),
    reply: reply<{ guide: HelpGuide }>(),
  }),
  removeGuide: endpoint('DELETE /api/admin/help/guides/:id', 'content:manage', {
    act: ['delete', 'help_guide'],
    reply: reply<{ id: string }>(),
  }),
}
