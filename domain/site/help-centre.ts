import { z } from 'zod'
import { TicketCategoryLabels } from '../admin/content/feedback.ts'
import { HelpSites } from '../admin/content/help.ts'
import { endpoint, file } from '../endpoint.ts'
import { requiredText } from '../inputs.ts'
import { keysOf } from '../options.ts'

/** Whatever else an address names leads to the main site. */
export const ReaderSite = z.enum(HelpSites).catch('main')

export const longestHelpSearch = 100

/** Where the service adds to the built pages what operators have published. */
export const publishedPlaces = {
  guides: '<!-- published guides -->',
  links: '<!-- published links -->',
  faqs: '<!-- published questions -->',
  found: '<!-- what was found -->',
} as const

const HelpMessage = z.object({
  site: ReaderSite,
  category: z.enum(keysOf(TicketCategoryLabels), '请选择反馈类型'),
  subject: requiredText('标题', 200),
  description: requiredText('内容', 5000),
  contact_email: z
    .string()
    .trim()
    .toLowerCase()
    .refine((text) => text === '' || z.email().max(254).safeParse(text).success, '请填写有效的邮箱地址')
    .default(''),
})

/** What the plain forms of the help centre are sent to. Each answers with a page, since there are no scripts. */
export const helpCentreApi = {
  search: endpoint('GET /api/public/help/search', 'anyone', {
    query: z.object({ q: z.string().default(''), site: ReaderSite }),
    reply: file(),
  }),
  /** Fetched as an invisible picture when an answer is opened. */
  seen: endpoint('GET /api/public/help/faqs/:id/seen', 'anyone', { reply: file() }),
  vote: endpoint('POST /api/public/help/faqs/:id/votes', 'anyone', {
    isLogged: false,
    largestBody: 16 * 1024,
    body: z.object({
      site: ReaderSite,
      is_helpful: z.enum(['true', 'false'], '请选择“有用”或“没用”').transform((text) => text === 'true'),
      comment: z.string().trim().max(500, '说明最多500个字符').default(''),
    }),
    reply: file(),
  }),
  write: endpoint('POST /api/public/help/tickets', 'anyone', {
    isLogged: false,
    largestBody: 64 * 1024,
    body: HelpMessage,
    reply: file(),
  }),
}
