/*
 * Gives the agent its tools for creating and changing contracts. For a new contract, the preview
 * turns the input into a checked draft with warnings, the card puts the planned draft into words,
 * and applying checks it again before writing. The two creating tools share all but their input
 * and how the preview gathers it. A change is planned as the contract's id and the wished values
 * only, and is compared with the contract when the card is made.
 */
import { z } from 'zod'
import { ContractDraft } from '#domain/legal/contracts/draft.ts'
import { type CheckedDraft, contractFormFromDraft, validateContractForm } from '#domain/legal/contracts/form.ts'
import { ContractChange } from '#domain/legal/contracts/inputs.ts'
import { type AgentTool, changesOf, papersOf, tool, type Working } from '../../agent/index.ts'
import { denied, type Member } from '../../core/access/access.ts'
import { bookCurrencyOf } from '../../core/companies/book-currency.ts'
import type { Db } from '../../core/database/database.ts'
import { usableFile } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'
import { seesTerms } from '../../payroll/index.ts'
import { changeContract, prepareChange } from './change-contract.ts'
import { type Author, alreadySaved, createContract, savedFrom } from './create-contract.ts'
import { duplicatesOf } from './duplicates.ts'
import { findCandidates } from './finding-tool.ts'
import { draftInWords, wordsIn } from './in-words.ts'
import type { Companions } from './read-contracts.ts'

const authorOf = ({ db, member, userId, now }: Working): Author => ({ db, member, user: { id: userId }, now })

/** Whoever may not see wages can't write them into the ledger either: the contract would vanish before their eyes. */
function checkType(member: Member, type: string | undefined): void {
  // Only labor contracts are barred; a type that wasn't given passes here.
  if (type === 'labor' && !seesTerms(member)) throw denied('PERMISSION_NOT_GRANTED')
}

/** The rules of the form hold for whatever else writes contracts. */
async function checkedDraft(db: Db, given: ContractDraft): Promise<CheckedDraft> {
  // An empty currency falls back to the book currency just as a missing one does, which ?? would
  // not do.
  const currency = given.currency || (await bookCurrencyOf(db))
  const { draft, problems } = validateContractForm(contractFormFromDraft({ ...given, currency }))
  if (draft) return draft
  // Several fields can fail with the same message, so each message is named once before the text
  // is cut to 200 characters.
  throw refuse(422, 'VALIDATION_ERROR', [...new Set(problems.map(({ message }) => message))].join('；').slice(0, 200))
}

/** A batch that is left over the weekend can still be confirmed. */
export const planHours = 30 * 24

const Planned = z.object({ draft: ContractDraft })

/**
 * Spread into both creating tools, so that their plans have one name, payload and lifetime. The
 * const assertion keeps the risk and the plan's name as literal types.
 */
const upsert = {
  permission: ['contracts:create', 'contracts:import'],
  risk: 'write',
  plan: 'apply_contract_upsert',
  hours: planHours,
  payload: Planned,
  card: async ({ db, input }: Working & { input: z.output<typeof Planned> }) => {
    const draft = await checkedDraft(db, input.draft)
    return { title: '新增合同', fields: await draftInWords(db, draft) }
  },
} as const

const previewNew = async (working: Working, given: ContractDraft) => {
  const { db, member } = working
  checkType(member, given.contractType)
  // The draft's id is fixed here and travels in the plan. A workspace holds one contract for each
  // draft id, so a draft handed in again is recognised by savedFrom and refused instead of
  // becoming a second contract.
  const { draftId = newId(working.now.getTime()) } = given
  const saved = await savedFrom(db, draftId)
  if (saved) throw alreadySaved(saved)
  // The name given with the file is replaced by the title of the stored file; without an
  // attachment this stays undefined.
  const attachment = given.attachment && {
    ...given.attachment,
    fileName: (await usableFile(db, authorOf(working), given.attachment.fileUrl)).title,
  }
  const draft = await checkedDraft(db, { ...given, draftId, attachment })
  // Possible duplicates only warn; the plan is made all the same.
  return { input: { draft }, warnings: (await duplicatesOf(db, member, draft)).map(({ hint }) => hint) }
}

/**
 * A plan can wait for up to 30 * 24 = 720 hours, so the draft has to meet the form's rules again
 * at the moment it is written.
 */
const applyNew = async ({ input: { draft }, ...working }: Working & { input: z.output<typeof Planned> }) => {
  const contract = await createContract(authorOf(working), await checkedDraft(working.db, draft))
  return { contract_id: contract.id, contract_number: contract.contractNumber }
}

export const saveContract = tool({
  ...upsert,
  name: 'apply_contract_upsert',
  title: '新增合同',
  description: '把一份填写完整的合同连同付款计划和到期提醒存入合同台账。只填写用户说出或文件写明的内容。',
  input: z.object({ mode: z.enum(['create', 'auto']).default('create'), draft: ContractDraft }),
  preview: ({ input, ...working }) => previewNew(working, input.draft),
  apply: applyNew,
})

const proposeContract = tool({
  ...upsert,
  name: 'contracts.propose_upsert',
  title: '登记合同',
  description:
    '把对话中谈到或随消息发送的合同登记到合同台账。只填写用户说出或文件写明的内容；随消息发送的文件自动作为合同原件。',
  input: ContractDraft.omit({ draftId: true, attachment: true, extraction: true }),
  preview: async ({ input, ...working }) => {
    // Only the first file of the run becomes the original. Outside a run there are no files, and
    // the contract counts as taken from text.
    const [paper] = working.run ? await papersOf(working.db, working.run) : []
    const attachment = paper && { fileUrl: paper.url, fileName: paper.name }
    const extraction = { sourceKind: paper ? ('file' as const) : ('text' as const), confidence: 1, warnings: [] }
    // The input can't carry a draft id, so previewNew makes a fresh one for each proposal.
    return previewNew(working, { ...input, extraction, ...(attachment && { attachment }) })
  },
  apply: applyNew,
})

const Change = ContractChange.omit({ file_url: true, updated_at: true })

export const contractTools = (companions: Companions): AgentTool[] => [
  saveContract,
  proposeContract,
  findCandidates,
  tool({
    name: 'contracts.upsert',
    title: '修改合同',
    description: '修改合同台账中的一份合同，只填写要改的内容；修改付款计划时请给出全部节点。',
    permission: 'contracts:edit',
    risk: 'write',
    plan: 'update_contract',
    input: Change.extend({ contract_id: z.uuid('请先查找合同并选择其中一份') }),
    payload: Change.extend({ contract_id: z.uuid() }),
    // Nothing is compared yet: the preview only names the contract concerned, and prepareChange
    // looks at it when the card is made.
    preview: async ({ input }) => ({ input, subjects: [`contract ${input.contract_id}`] }),
    card: async ({ input: { contract_id: id, ...change }, ...working }) => {
      const { before, known, wanted } = await prepareChange(authorOf(working), id, change, companions)
      return {
        title: `修改合同 ${[before.contractNumber, before.title].filter(Boolean).join(' ')}`,
        fields: changesOf(wordsIn(before.currency), wanted, known),
      }
    },
    apply: async ({ input: { contract_id: id, ...change }, ...working }) => {
      const contract = await changeContract(authorOf(working), id, change, companions)
      return { contract_id: contract.id, contract_number: contract.contractNumber }
    },
  }),
]
