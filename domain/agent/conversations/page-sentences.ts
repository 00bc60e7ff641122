/* What screens send in a person's place. Whoever answers knows these sentences by their words. */

export const reviewRequest = '请审查这份合同'
export const switchWorkflow = '切换到新流程'
export const continueWorkflow = '继续当前流程'

/** People who send files without a word get this one, whatever the files are. */
export const isForFilesAlone = (question: string): boolean =>
  question === reviewRequest || question.startsWith(`${reviewRequest}，特别关注：`)

/** Begins what a goal sends by itself. */
export const goalContinuation = '继续推进当前会话的长期目标。'

/** The goal that such a question goes on with, in its person's own words. */
export const objectiveIn = (question: string): string | undefined =>
  question.startsWith(goalContinuation) ? /<objective>\s*([\s\S]*?)\s*<\/objective>/.exec(question)?.[1] : undefined
