/*
 * Binds the quality API to three query families, one each for summary, feedback and coverage, and
 * has each write name those it touches. Feedback of every status and page shares one family, so a
 * judgement refreshes them together.
 */
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { complianceQualityApi, type FeedbackStatus } from '#domain/legal/knowledge/quality.ts'

const families = {
  summary: 'admin-compliance-quality',
  feedback: 'admin-compliance-quality-feedback',
  coverage: 'admin-compliance-coverage',
} as const

export const useComplianceKbQuality = () => useRead(families.summary, complianceQualityApi.summary)
export const useComplianceQualityFeedback = (status: FeedbackStatus | 'all', page: number) =>
  useRead(families.feedback, complianceQualityApi.feedback, { query: { status, page, page_size: 20 } })
export const useComplianceKbCoverage = () => useRead(families.coverage, complianceQualityApi.coverage)

/**
 * The summary is refreshed too because it carries the count of open feedback, which a judgement
 * can change.
 */
export const useUpdateQualityFeedback = () =>
  useWrite(complianceQualityApi.judge, {
    action: '更新反馈治理状态',
    done: '反馈治理状态已更新',
    refreshes: [families.summary, families.feedback],
  })
export const useRunQualityReview = () =>
  useWrite(complianceQualityApi.review, {
    action: '运行合规质量复核',
    done: '本周质量复核已更新',
    refreshes: [families.summary, families.coverage],
  })
