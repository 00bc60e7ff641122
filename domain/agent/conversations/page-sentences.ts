import { inOwnWords } from './goal-continuation.ts'

/* What screens send in a person's place. Whoever answers knows these sentences by their words. */

export const reviewRequest = '请审查这份合同'
export const switchWorkflow = '切换到新流程'
export const continueWorkflow = '继续当前流程'

/** People who send files without a word get this one, whatever the files are. */
export const isForFilesAlone = (question: string): boolean =>
  question === reviewRequest || question.startsWith(`${reviewRequest}，特别关注：`)

/** What a question is about, by which lists know its conversation. */
export const titleOf = (question: string, files: readonly { name: string }[] = []): string =>
  isForFilesAlone(question) && files.length > 0 ? files.map(({ name }) => name).join('、') : inOwnWords(question)
