/*
 * Holds the choices of the inquiry form and the statuses of its follow-up. The types are derived
 * from these constants, and the request schemas take their accepted values from them too. A value
 * added here is therefore accepted there without another change, and one removed is refused from
 * then on.
 */
import { labelOf, type Option, optionsOf } from '../options.ts'

/** Visitors choose by title and description; operators read the shorter label. */
export const InquiryTypeOptions = [
  {
    value: 'software_outsourcing',
    title: '软件外包 / 定制开发',
    label: '软件外包',
    description: '从需求梳理到上线交付，构建真正贴合业务的软件系统。',
  },
  {
    value: 'enterprise_ai_transformation',
    title: '企业 AI 化转型',
    label: '企业 AI 转型',
    description: '识别高价值场景，把 AI 接入流程、数据和团队协作。',
  },
  {
    value: 'fde_delivery',
    title: 'FDE 前线交付',
    label: 'FDE 交付',
    description: '由工程师深入现场，快速验证并推进复杂业务落地。',
  },
] as const satisfies readonly (Option & { title: string })[]
export type InquiryType = (typeof InquiryTypeOptions)[number]['value']

/**
 * An unknown type is shown as it is rather than as nothing: 'fde_delivery' gives 'FDE 交付', 'other'
 * gives 'other'.
 */
export const inquiryTypeLabel = (type: string): string =>
  InquiryTypeOptions.find(({ value }) => value === type)?.label ?? type

export const StartTimingOptions = [
  { value: 'within_1_month', label: '1 个月内' },
  { value: 'within_3_months', label: '1-3 个月' },
  { value: 'exploring', label: '还在评估' },
] as const satisfies readonly Option[]

export const ProjectStageOptions = [
  { value: 'idea', label: '想法 / 需求阶段' },
  { value: 'prototype', label: '已有原型' },
  { value: 'existing_system', label: '已有系统改造' },
  { value: 'scaling', label: '规模化运营' },
] as const satisfies readonly Option[]

/**
 * 'unknown' is an answer that the visitor picked, unlike the empty string, which the form's schema
 * takes for no choice.
 */
export const BudgetRangeOptions = [
  { value: 'under_100k', label: '10 万以内' },
  { value: '100k_300k', label: '10-30 万' },
  { value: 'over_300k', label: '30 万以上' },
  { value: 'unknown', label: '暂不确定' },
] as const satisfies readonly Option[]

/**
 * The keys are what the follow-up endpoint accepts as a status; the texts are only for the screen.
 */
export const InquiryStatusLabels = {
  new: '新线索',
  contacted: '已联系',
  qualified: '已确认',
  proposal: '方案中',
  converted: '已转化',
  closed: '已关闭',
} as const
export type InquiryStatus = keyof typeof InquiryStatusLabels
export const InquiryStatusOptions = optionsOf(InquiryStatusLabels)
/**
 * Takes any string, so a status that comes as plain text needs no cast.
 */
export const inquiryStatusLabel = (status: string): string => labelOf(InquiryStatusLabels, status)

/** Nobody needs to follow these up any more. */
export const DoneInquiryStatuses = ['converted', 'closed'] as const satisfies readonly InquiryStatus[]
