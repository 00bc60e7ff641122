/*
 * Validates what the public inquiry form sends. Three helpers make most of the field rules: one
 * for texts that must be there, one for texts that may be missing and one for picks from a list.
 * Optional fields that are left out come back as empty strings, so a parsed inquiry has every
 * field.
 */
import { z } from 'zod'
import { type Option, valuesOf } from '../options.ts'
import { hasVisibleSigns } from '../text.ts'
import { BudgetRangeOptions, InquiryTypeOptions, ProjectStageOptions, StartTimingOptions } from './options.ts'

const shortestPhone = 5

/** Texts that come along with the address; whatever is longer is cut by the form. */
export const longestCampaign = { source: 100, campaign_slug: 80, invite_code: 64 } as const

/**
 * Trimming comes first, so spaces alone count as missing and the limit applies to what is left.
 */
const filled = (what: string, longest: number, missing = `请填写${what}`) =>
  z.string(missing).trim().refine(hasVisibleSigns, missing).max(longest, `${what}最多${longest}个字符`)

/**
 * The default replaces only undefined; null is refused.
 */
const optional = (what: string, longest: number) =>
  z.string().trim().max(longest, `${what}最多${longest}个字符`).default('')

/**
 * The empty string means that nothing was chosen and passes beside the listed values.
 */
const chosen = <Value extends string>(what: string, options: readonly Option<Value>[]) =>
  z.union([z.literal(''), z.enum(valuesOf(options))], `请选择${what}`).default('')

/**
 * Used twice, for a value that isn't a boolean and for false, so only true passes.
 */
const noConsent = '请先同意我们联系你沟通需求'

/** What a visitor leaves who wants work done. */
export const NewInquiry = z.object({
  inquiry_type: z.enum(valuesOf(InquiryTypeOptions), '请选择希望我们重点支持的方向'),
  contact_name: filled('联系人姓名', 100),
  company_name: filled('公司名称', 200),
  contact_phone: z
    .string('请填写有效联系电话')
    .trim()
    .min(shortestPhone, '请填写有效联系电话')
    .max(50, '联系电话最多50个字符'),
  contact_email: optional('邮箱', 254),
  contact_channel: optional('其他联系渠道', 200),
  start_timing: chosen('预计启动时间', StartTimingOptions),
  project_stage: chosen('项目阶段', ProjectStageOptions),
  budget_range: chosen('预算范围', BudgetRangeOptions),
  description: filled('需求描述', 5000, '请描述你希望解决的业务问题'),
  contact_consent: z.boolean(noConsent).refine((isGiven) => isGiven, noConsent),
  source: optional('来源', longestCampaign.source),
  campaign_slug: optional('活动', longestCampaign.campaign_slug),
  invite_code: optional('邀请码', longestCampaign.invite_code),
})
