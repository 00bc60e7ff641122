/*
 * Checks a proposed policy link together with its optional title and note.
 */
import { z } from 'zod'

const onlyGovernment = '仅支持 https 开头的政府网站（*.gov.cn）政策链接'

/** The page of a government's site that somebody proposes. */
const PolicyLink = z
  .string('请填写政策链接')
  .trim()
  .min(1, '请填写政策链接')
  .max(2000, '政策链接最多2000个字符')
  .regex(/^https:\/\/[a-z0-9.-]+\.gov\.cn\/\S*$/i, onlyGovernment)

/**
 * Spaces around the link are trimmed before the pattern is tried; one inside it is refused.
 */
export const PolicyLead = z.object({
  url: PolicyLink,
  submitted_title: z.string().trim().max(300, '政策标题最多300个字符').optional(),
  note: z.string().trim().max(2000, '推荐理由最多2000个字符').optional(),
})
export type PolicyLead = z.output<typeof PolicyLead>
