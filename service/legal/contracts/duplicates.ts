/*
 * Looks for stored contracts that a draft may repeat. A single query joins three signs with or,
 * keeps to contracts the member may see, and gives at most five, the newest first.
 */
import { and, eq, or, sql } from 'drizzle-orm'
import type { CheckedDraft } from '#domain/legal/contracts/form.ts'
import type { Member } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { findFile } from '../../core/files/files.ts'
import { plainName } from '../../dimensions/tables.ts'
import { holdsSameAs } from './contract-papers.ts'
import { openContracts } from './find.ts'
import { newestFirst } from './read-contracts.ts'
import { contracts } from './tables.ts'

export interface Duplicate {
  id: string
  title: string
  contract_number: string | null
  /** For people to look. */
  hint: string
}

type Compared = Pick<CheckedDraft, 'title' | 'counterpartyName' | 'contractNumber' | 'attachment'>

/** Contracts of the same number, file, or title and partner. */
export async function duplicatesOf(db: Db, member: Member, draft: Compared): Promise<Duplicate[]> {
  const { title, counterpartyName, contractNumber, attachment } = draft
  // Without an attachment, or when no file is found, paper is empty and the file sign drops out of
  // the query.
  const paper = attachment && (await findFile(db, attachment.fileUrl))
  // A missing number becomes undefined, which or skips, so drafts without numbers don't match each
  // other on that. Title and partner must both agree, each compared through plainName on both
  // sides.
  const found = await db
    .select({ id: contracts.id, title: contracts.title, contract_number: contracts.contractNumber })
    .from(contracts)
    .where(
      and(
        openContracts(member),
        or(
          contractNumber ? eq(contracts.contractNumber, contractNumber) : undefined,
          and(
            eq(plainName(contracts.title), plainName(title)),
            eq(plainName(contracts.partyB), plainName(counterpartyName)),
          ),
          paper && holdsSameAs(paper, sql`${contracts}.file_url`),
        ),
      ),
    )
    .orderBy(...newestFirst)
    .limit(5)
  return found.map((contract) => ({ ...contract, hint: `与 ${contract.contract_number ?? contract.title} 可能重复` }))
}
