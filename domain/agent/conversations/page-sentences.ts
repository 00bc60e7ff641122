import { inOwnWords } from './goal-continuation.ts'

/* What screens send in a person's place. Whoever answers knows these sentences by their words. */

export const reviewRequest = '请审查这份合同'
export const analyseFiles = '请分析这些附件'
export const analyseWorkbook = '请读取并分析这份工作簿'
export const switchWorkflow = '切换到新流程'
export const continueWorkflow = '继续当前流程'

/** The assistant's own page sends this with files alone, whatever they are; the panel asks for an analysis. */
export const isForFilesAlone = (question: string): boolean =>
  question === reviewRequest || question.startsWith(`${reviewRequest}，特别关注：`)

interface Sent {
  content: string
  attachments?: readonly { name: string }[] | undefined
}

/** Nothing was written to the files: the words are the screen's, and say no more than the files do. */
export const isWordless = ({ content, attachments = [] }: Sent): boolean =>
  attachments.length > 0 && [reviewRequest, analyseFiles, analyseWorkbook].includes(content)

/** What a question is about, by which lists know its conversation. */
export const titleOf = ({ content, attachments = [] }: Sent): string =>
  isWordless({ content, attachments }) ? attachments.map(({ name }) => name).join('、') : inOwnWords(content)
