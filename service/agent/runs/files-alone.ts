import type { AgentQuestion } from '#domain/agent/api.ts'
import { isForFilesAlone } from '#domain/agent/conversations/page-sentences.ts'
import { type Contents, kindOfPaper } from '../../file-formats/index.ts'

interface Wanted {
  /** In place of the words that the page has sent. */
  words?: string
  /** The module whose subject the files are. */
  module?: string
  /** For a model, which can look at what has no text. */
  advice?: string
}

const lookFirst =
  '用户只发来了文件，没有写要求，问题是界面代写的。先看文件是什么：发票、收据或回单就准备记账凭证；合同就审查，用 contract_review.report 交出结果；其他文件说明是什么，并问用户要做什么。'

/** In a person's own words what the page sends with a contract alone. Behind 审查 more may follow, such as whose side they are. */
const asksForReview =
  /^(?:请|麻烦)?您?(?:帮忙|帮我|给我)?(?:审[查核阅]?|看一?看?)?一?下?(?:这份|这个|这|附件的?)?合同(?:有(?:没有|什么|哪些)?(?:问题|风险))?(?:[吗。!！?？]*$|(?<=审.*))/

/** Files that come without a word say themselves what is wanted: an invoice is booked, a contract reviewed. */
export function wantedBy({ question, module }: AgentQuestion, sent: readonly Contents[]): Wanted {
  if (module) return {}
  const kinds = sent.map((contents) => ('text' in contents ? kindOfPaper(contents.text) : undefined))
  if (!isForFilesAlone(question)) {
    return kinds.includes('contract') && asksForReview.test(question.trim()) ? { module: 'contract_review' } : {}
  }
  if (sent.length === 0) return { module: 'contract_review' }
  if (kinds.includes('invoice')) return { words: '请按发来的文件记账。' }
  return kinds.includes('contract') ? { module: 'contract_review' } : { advice: lookFirst }
}
