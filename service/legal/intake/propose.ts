/*
 * Takes an uploaded file to a draft, its likely duplicates and an action plan that stores the
 * contract once confirmed. A first transaction checks the member, the company and the file; then
 * the file is read and its facts are gathered; a second transaction looks for duplicates and makes
 * the plan. The reading, which may wait long for a model, stands between the two so that neither
 * is held open for it. What the rules find goes before what a model finds.
 */
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import type { ContractIngestionProposal, IntakeFile } from '#domain/legal/contracts/intake-api.ts'
import { sumOf, toCents } from '#domain/money.ts'
import { planFor } from '../../agent/index.ts'
import { type ChatModel, hasModel, modelFor } from '../../ai/index.ts'
import { can, memberNow } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { pathOf, usableFile } from '../../core/files/files.ts'
import type { Transact } from '../../core/http/serve.ts'
import { logError } from '../../core/log.ts'
import { refuse } from '../../core/refusal.ts'
import type { Service } from '../../core/service.ts'
import { workspaces } from '../../core/tables.ts'
import { duplicatesOf } from '../contracts/duplicates.ts'
import { saveContract } from '../contracts/tools.ts'
import { readFile } from '../reading/read-file.ts'
import { askForFacts } from './by-model.ts'
import { type Company, draftOf, missingIn } from './draft-of.ts'
import type { Facts } from './facts.ts'
import { readTerms } from './read-terms.ts'

/** For whom files are read, with the rights that they have at the time. */
export interface Reader {
  workspaceId: string
  userId: string
}

/**
 * The query names no workspace and takes the first row it gets, so `db` has to be one that shows
 * the reader's own workspace.
 */
async function companyOf(db: Db): Promise<Company> {
  const [company] = await db.select().from(workspaces)
  if (!company) throw new Error('the company is not visible')
  // Checked in the first transaction, so with AI switched off the file isn't even opened.
  if (!company.aiFeaturesEnabled) {
    throw refuse(403, 'AI_DISABLED', '当前工作区已关闭 AI 功能，请联系管理员在“AI 配置”中开启，或手工填写合同')
  }
  const { name, legalName, unifiedSocialCreditCode, jurisdictionProfile } = company
  return { name, legalName, unifiedSocialCreditCode, currency: jurisdictionProfile.functional_currency ?? 'CNY' }
}

/** A model may understand a plan that the rules don't, if it makes up the price. */
function planOf(facts: Facts, found: Partial<Facts>, amount: string | undefined): Pick<Facts, 'payments' | 'open'> {
  // A plan found by the rules stands, and without a price a model's plan can't be checked. The
  // sums are compared in cents: two payments of 3,000 make 600000, which fits a price of 6,000 and
  // no other.
  const { payments = [] } = found
  const sum = sumOf(payments.map((payment) => toCents(payment.amount)))
  if (facts.payments.length > 0 || amount === undefined || sum !== toCents(amount)) return facts
  // The plan that was taken settles these two reasons. Left in `open`, they would still turn into
  // warnings.
  const { payment: _, plan: __, ...open } = facts.open
  return { payments, open }
}

/** Rules read every contract; a model adds what they miss, as far as the contract says it. */
async function factsOf(model: ChatModel | undefined, pages: readonly string[], reader: Reader) {
  const { text, warnings, facts } = await readTerms(pages, reader)
  // A model that fails only costs its additions: the error is logged and the facts of the rules go
  // on alone.
  const found = model
    ? await askForFacts(model, text, reader).catch((error: unknown): Partial<Facts> => {
        logError(error, { reading: 'contract' })
        return {}
      })
    : {}
  // What the contract leaves open or contradicts itself in, a model can't know either.
  const { sums, currencies, price } = facts.open
  const amount = facts.amount ?? (sums || currencies || price ? undefined : found.amount)
  // Later entries win. `amount` is set even when undefined, or else the model's amount, refused
  // above, would come in through `found`. A party is merged field by field, so a model may add a
  // phone number to a name that the rules found.
  const all: Facts = {
    ...found,
    ...facts,
    amount,
    ...(facts.a && { a: { ...found.a, ...facts.a } }),
    ...(facts.b && { b: { ...found.b, ...facts.b } }),
    ...planOf(facts, found, amount),
  }
  return { facts: all, warnings }
}

interface Wanted {
  file: IntakeFile
  /** Of the form or the line that it is read for. */
  draftId: string
  key: string
}

/** Reads a contract's file and lays out how it would be stored. Nothing is written before a person confirms that. */
export async function proposeContract(
  { settings, now }: Service,
  transact: Transact,
  reader: Reader,
  { file, draftId, key }: Wanted,
): Promise<ContractIngestionProposal> {
  const { company, stored, model } = await transact(async (db) => {
    const member = await memberNow(db, { ...reader, scopes: null, now: now() })
    const company = await companyOf(db)
    const stored = await usableFile(db, { user: { id: reader.userId }, member }, file.fileUrl)
    // Without the right or the model, `model` is undefined: the rules read alone, and files made
    // of pictures are refused.
    const isByModel = can(member, 'ai:use') && (await hasModel(db, settings, 'ocr'))
    const model = isByModel ? modelFor(settings, transact, { task: 'ocr', userId: reader.userId }) : undefined
    return { company, stored, model }
  })
  const contents = await readFile(pathOf(settings, stored), stored, reader, model)
  if ('problem' in contents) throw refuse(422, 'CONTRACT_UNREADABLE', contents.problem)
  const { pages, unread } = contents
  const { facts, warnings } = await factsOf(model, pages, reader)
  if (unread) warnings.push(`${unread}未能读取，请核对`)
  // An upload without a file name goes by the title it was stored under.
  const named = { ...file, fileName: file.fileName || stored.title }
  const draft = draftOf(facts, company, { file: named, draftId, warnings, now: now() })
  return transact((db) => lay(db, reader, draft, key, now()))
}

async function lay(
  db: Db,
  reader: Reader,
  draft: ContractDraft,
  key: string,
  now: Date,
): Promise<ContractIngestionProposal> {
  const missingFields = missingIn(draft)
  // The rights are looked up again, since they may have changed while the file was being read.
  const member = await memberNow(db, { ...reader, scopes: null, now })
  const candidates = await duplicatesOf(db, member, draft)
  const data = {
    draft,
    missingFields,
    warnings: draft.extraction.warnings,
    candidates: candidates.map(({ id, title, contract_number }) => ({ id, title, contract_number })),
  }
  // Without a title or a counterparty there is nothing to confirm, but the draft goes back all the
  // same so that it can be completed by hand.
  if (missingFields.length > 0) return { action_plan: null, data }
  const { action_plan, error } = await planFor(db, reader, saveContract, { mode: 'auto', draft }, { key, now })
  if (!action_plan) throw refuse(422, 'CONTRACT_NOT_PROPOSED', error ?? '未能生成合同录入方案，请手工填写')
  return { action_plan, data }
}
