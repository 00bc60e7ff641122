/*
 * Takes an uploaded file through reading, rules and, where there is one, a model, and returns
 * findings with the clauses or a problem to show. The rules run before the model, because
 * reviewByModel is given their result and because their findings stand in when the model is
 * missing or fails. The summary then says what limited the review.
 */
import { providerName } from '#domain/ai/providers.ts'
import type { ReviewPerspective } from '#domain/legal/review/catalogues.ts'
import { type Answerer, hasModel, modelFor } from '../../../ai/index.ts'
import { type FileRow, pathOf } from '../../../core/files/files.ts'
import type { Transact } from '../../../core/http/serve.ts'
import { logError } from '../../../core/log.ts'
import type { Service } from '../../../core/service.ts'
import type { OwnNames } from '../../reading/parties.ts'
import { readFile } from '../../reading/read-file.ts'
import type { Clause } from '../reading/clauses.ts'
import { reviewByModel } from './by-model.ts'
import type { Findings } from './by-rules.ts'
import { readByRules } from './read-by-rules.ts'
import type { Wish } from './wish.ts'

export interface Reviewed extends Findings {
  perspective: ReviewPerspective
  provider: string
  clauses: Clause[]
}

interface Wanted {
  file: FileRow
  userId: string | null
  wish: Wish
  /** Reads for the side of this company, where the contract names it. */
  readsFor?: OwnNames
}

const byRules = '内置审查规则'
const madeByRules = '本次审查由系统内置规则按中国内地法律完成，没有使用 AI 模型。'

/** Reads a file as a contract and tells what is wrong with it, by the company's model or else by rules. */
export async function reviewFile(
  { settings }: Service,
  transact: Transact,
  { file, userId, wish, readsFor }: Wanted,
): Promise<Reviewed | { problem: string }> {
  // This transaction ends before the file is read and any model answers; modelFor gets transact
  // itself for what it needs later.
  const [hasReviewer, hasEyes] = await transact(async (db) => [
    await hasModel(db, settings, 'contract_review'),
    await hasModel(db, settings, 'ocr'),
  ])
  // With no user given, whoever created the file stands in, for reading as well as for the models.
  const asker = { workspaceId: file.workspaceId, userId: userId ?? file.createdBy }
  const document = await readFile(
    pathOf(settings, file),
    file,
    asker,
    hasEyes ? modelFor(settings, transact, { task: 'ocr', userId: asker.userId }) : undefined,
  )
  if ('problem' in document) return document
  const contract = await readByRules({ pages: document.pages, isWhole: !document.unread, wish, readsFor }, asker)
  if (!contract) return { problem: '合同条款过多，无法审查，请拆分后重新上传' }

  let findings: Findings | undefined
  const reviewers = new Set<string>()
  // Being a set, it names a model once, however often it answers.
  const onAnswer = ({ provider, model }: Answerer) => reviewers.add(`${providerName(provider)} ${model}`)
  if (hasReviewer) {
    try {
      const reviewer = modelFor(settings, transact, { task: 'contract_review', userId: asker.userId, onAnswer })
      findings = await reviewByModel(reviewer, contract)
    } catch (error) {
      // The error goes no further: findings stays undefined, and the rules' result takes over
      // below.
      logError(error, { file: file.id })
    }
  }
  // Must be settled before the fallback fills findings. The reviewers can't tell it, since a model
  // may have answered and the review still failed.
  const isByModel = findings !== undefined
  if (!findings) {
    // Asked only when no model's findings are there, so a contract in another language can still
    // be reviewed by a model.
    if (!contract.isContract) {
      return { problem: '没有读到中文合同条款。请确认上传的是合同正文；其他语言的合同要由 AI 模型审查' }
    }
    findings = contract.findings
  }
  // An unread part also made isWhole false above, for which lacksIn returns no gaps; the second
  // note tells the reader why.
  const notes = [
    !isByModel && madeByRules,
    document.unread && `${document.unread}没有读到，因此没有判断缺少哪些条款。`,
  ].filter(Boolean)
  return {
    ...findings,
    summary: [findings.summary, ...notes].join('\n'),
    perspective: contract.wish.perspective,
    provider: isByModel ? [...reviewers].join('、') : byRules,
    clauses: contract.clauses,
  }
}
