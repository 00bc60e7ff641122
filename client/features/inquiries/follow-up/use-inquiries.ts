/*
 * Reads the inquiry list and saves follow-ups. Both name the same family, which ties a save to the
 * list readings it has to refresh.
 */
import { forgetPrevious } from '#client/core/cache/client.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { inquiriesApi } from '#domain/inquiries/api.ts'
import type { InquiryStatus, InquiryType } from '#domain/inquiries/options.ts'

/**
 * A different name in either hook would break that tie.
 */
const family = 'admin-inquiries'

interface InquiryFilter {
  status?: InquiryStatus
  inquiry_type?: InquiryType
  page?: number
}

export const useAdminInquiries = (query: InquiryFilter) => useRead(family, inquiriesApi.list, { query }, forgetPrevious)

export const useUpdateInquiry = () =>
  useWrite(inquiriesApi.followUp, { action: '保存跟进信息', done: '跟进信息已保存', refreshes: [family] })
