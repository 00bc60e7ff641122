import { providerName } from '#domain/ai/providers.ts'
import type { ReviewPerspective } from '#domain/legal/review/catalogues.ts'
import { type Answerer, hasModel, modelFor } from '../../../ai/index.ts'
import { type FileRow, pathOf } from '../../../core/files/files.ts'
import type { Transact } from '../../../core/http/serve.ts'
import { logError } from '../../../core/log.ts'
import type { Service } from '../../../core/service.ts'
import { isNamed, type OwnNames, type Party } from '../../reading/parties.ts'
import { readFile } from '../../reading/read-file.ts'
import type { Clause } from '../reading/clauses.ts'
import { type ReadContract, readContract } from '../reading/contract.ts'
import { reviewByModel } from './by-model.ts'
import { type Findings, reviewByRules, type Wish } from './by-rules.ts'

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

function sideOf(company: OwnNames, { parties }: ReadContract): ReviewPerspective {
  const isOurs = (party: Party | undefined) => party !== undefined && isNamed(company, party.name)
  if (isOurs(parties.party_a)) return 'party_a'
  return isOurs(parties.party_b) ? 'party_b' : 'neutral'
}

const isContract = ({ clauses }: ReadContract): boolean =>
  clauses.filter(({ type }) => type !== 'other').length > 1 &&
  clauses.some(({ text }) => /合同|协议|甲方|乙方/.test(text))

/** Reads a file as a contract and tells what is wrong with it, by the company's model or else by rules. */
export async function reviewFile(
  { settings }: Service,
  transact: Transact,
  { file, userId, wish, readsFor }: Wanted,
): Promise<Reviewed | { problem: string }> {
  const [hasReviewer, hasEyes] = await transact(async (db) => [
    await hasModel(db, settings, 'contract_review'),
    await hasModel(db, settings, 'ocr'),
  ])
  const asker = { workspaceId: file.workspaceId, userId: userId ?? file.createdBy }
  const document = await readFile(
    pathOf(settings, file),
    file,
    asker,
    hasEyes ? modelFor(settings, transact, { task: 'ocr', userId: asker.userId }) : undefined,
  )
  if ('problem' in document) return document
  const contract = readContract(document.pages, !document.unread)
  const seen = { ...wish, perspective: readsFor ? sideOf(readsFor, contract) : wish.perspective }

  let findings: Findings | undefined
  const reviewers = new Set<string>()
  const onAnswer = ({ provider, model }: Answerer) => reviewers.add(`${providerName(provider)} ${model}`)
  if (hasReviewer) {
    try {
      const reviewer = modelFor(settings, transact, { task: 'contract_review', userId: asker.userId, onAnswer })
      findings = await reviewByModel(reviewer, contract, seen)
    } catch (error) {
      logError(error, { file: file.id })
    }
  }
  const isByModel = findings !== undefined
  if (!findings) {
    if (!isContract(contract)) {
      return { problem: '没有读到中文合同条款。请确认上传的是合同正文；其他语言的合同要由 AI 模型审查' }
    }
    findings = reviewByRules(contract, seen)
  }
  const notes = [
    !isByModel && madeByRules,
    document.unread && `${document.unread}没有读到，因此没有判断缺少哪些条款。`,
  ].filter(Boolean)
  return {
    ...findings,
    summary: [findings.summary, ...notes].join('\n'),
    perspective: seen.perspective,
    provider: isByModel ? [...reviewers].join('、') : byRules,
    clauses: contract.clauses,
  }
}
