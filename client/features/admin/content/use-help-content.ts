/*
 * Pairs each create, update and delete call of the help API with its action label, its message and
 * the query families to refresh. A FAQ write refreshes questions and votes, a guide write only the
 * guides.
 */
import { useWrite } from '#client/core/query/use-write.ts'
import { helpContentApi } from '#domain/admin/content/help.ts'
import { doneWith } from './done-with.ts'

/**
 * Reads that should follow the writes below must be made under these same names.
 */
export const faqsFamily = 'admin-help-faqs'
export const guidesFamily = 'admin-help-guides'
export const votesFamily = 'admin-help-votes'

/** Votes name their question, or say that it is gone. */
const ofFaqs = { refreshes: [faqsFamily, votesFamily] }
export const useCreateFaq = () => useWrite(helpContentApi.createFaq, { ...ofFaqs, action: '新建 FAQ', done: '已创建' })
export const useUpdateFaq = () =>
  useWrite(helpContentApi.updateFaq, { ...ofFaqs, action: '更新 FAQ', done: doneWith('已更新') })
export const useDeleteFaq = () => useWrite(helpContentApi.removeFaq, { ...ofFaqs, action: '删除 FAQ', done: '已删除' })

/**
 * Guides refresh alone, since the votes refer to questions.
 */
const ofGuides = { refreshes: [guidesFamily] }
export const useCreateGuide = () =>
  useWrite(helpContentApi.createGuide, { ...ofGuides, action: '新建指南', done: '已创建' })
export const useUpdateGuide = () =>
  useWrite(helpContentApi.updateGuide, { ...ofGuides, action: '更新指南', done: doneWith('已更新') })
export const useDeleteGuide = () =>
  useWrite(helpContentApi.removeGuide, { ...ofGuides, action: '删除指南', done: '已删除' })
