import { z } from 'zod'
import { endpoint, reply } from '../endpoint.ts'
import { optionalText } from '../inputs.ts'
import { keysOf, valuesOf } from '../options.ts'
import { type LimitedPage, limited } from '../pagination.ts'
import { NewInquiry } from './new-inquiry.ts'
import { type InquiryStatus, InquiryStatusLabels, type InquiryType, InquiryTypeOptions } from './options.ts'

/** What a visitor has asked for, and how far its follow-up has come. */
export interface Inquiry {
  id: string
  inquiry_type: InquiryType
  contact_name: string
  company_name: string
  contact_phone: string
  contact_email: string | null
  /** Another way by which the visitor wants to be reached. */
  contact_channel: string | null
  start_timing: string | null
  project_stage: string | null
  budget_range: string | null
  description: string
  source: string | null
  campaign_slug: string | null
  invite_code: string | null
  status: InquiryStatus
  admin_note: string | null
  assigned_to: string | null
  /** By which people know the assignee. */
  assignee_email: string | null
  created_at: string
  updated_at: string
}

const Status = z.enum(keysOf(InquiryStatusLabels), '请选择状态')

export const longestFollowUp = { note: 5000, assignee: 254 } as const

export const publicInquiriesApi = {
  send: endpoint('POST /api/public/inquiries', 'anyone', {
    body: NewInquiry,
    largestBody: 64 * 1024,
    isLogged: false,
    reply: reply<undefined>(),
  }),
}

export const inquiriesApi = {
  /** Those that still need somebody first, then the newest. */
  list: endpoint('GET /api/admin/inquiries', 'inquiries:manage', {
    query: z.object({
      status: Status.optional(),
      inquiry_type: z.enum(valuesOf(InquiryTypeOptions)).optional(),
      ...limited(50),
    }),
    reply: reply<{ inquiries: Inquiry[] } & LimitedPage>(),
  }),
  followUp: endpoint('PATCH /api/admin/inquiries/:id', 'inquiries:manage', {
    act: ['update', 'inquiry'],
    body: z.object({
      status: Status,
      admin_note: optionalText('内部跟进备注', longestFollowUp.note),
      /** The id or the e-mail address of an account. */
      assigned_to: optionalText('负责人', longestFollowUp.assignee),
      /** Of the state that was on the screen, so that nobody writes over what they haven't seen. */
      updated_at: z.iso.datetime('请刷新页面后重试'),
    }),
    reply: reply<Inquiry>(),
  }),
}
