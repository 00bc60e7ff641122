import { and, eq, max, type SQL, type SQLWrapper, sql } from 'drizzle-orm'
import type { ContractVersionType } from '#domain/legal/contracts/catalogues.ts'
import type { NewContractFile } from '#domain/legal/contracts/inputs.ts'
import { type FileRow, linkFiles, usableFile } from '../../core/files/files.ts'
import { newId } from '../../core/ids.ts'
import { existingId, notFound } from '../../core/refusal.ts'
import type { Author } from './create-contract.ts'
import { contractFiles } from './find.ts'
import type { StoredContract } from './happenings.ts'
import { contractAttachments, contracts, contractVersions } from './tables.ts'

/** Whoever tries again after a lost answer uploads the same content under a new address. */
export const holdsSameAs = ({ sha256 }: FileRow, address: SQLWrapper): SQL =>
  sql`exists (select from files same where same.sha256 = ${sha256}
    and '/uploads/' || same.bucket || '/' || same.name = ${address})`

/** The files of a record are told as a whole, and the history keeps those that were replaced. */
export async function holdPapers({ db, user, member }: Author, contractId: string): Promise<void> {
  const [contract] = await db.select({ url: contracts.fileUrl }).from(contracts).where(eq(contracts.id, contractId))
  const versions = await db
    .select({ url: contractVersions.fileUrl })
    .from(contractVersions)
    .where(eq(contractVersions.contractId, contractId))
  const attached = await db
    .select({ url: contractAttachments.fileUrl })
    .from(contractAttachments)
    .where(eq(contractAttachments.contractId, contractId))
  const urls = [contract, ...versions, ...attached].flatMap((paper) => paper?.url ?? [])
  await linkFiles(db, { user, member }, contractFiles, contractId, [...new Set(urls)])
}

/** For whoever holds the contract's row, so that no two get the same number. */
export async function addVersion(
  { db, user, now }: Author,
  { workspaceId, id: contractId }: StoredContract,
  versionType: ContractVersionType,
  { fileUrl, fileName }: Pick<StoredContract, 'fileUrl' | 'fileName'>,
): Promise<string> {
  const ofContract = eq(contractVersions.contractId, contractId)
  const [last] = await db
    .select({ number: max(contractVersions.versionNo) })
    .from(contractVersions)
    .where(ofContract)
  const id = newId(now.getTime())
  const versionNo = (last?.number ?? 0) + 1
  const row = {
    workspaceId,
    id,
    contractId,
    versionNo,
    versionType,
    fileUrl,
    fileName,
    createdBy: user.id,
    createdAt: now,
  }
  await db.insert(contractVersions).values(row)
  return id
}

/** Somebody who goes back to an earlier text makes a version of its own. */
const isLatestVersion = sql`${contractVersions.versionNo} = (
  select max(other.version_no) from contract_versions other where other.contract_id = ${contractVersions.contractId})`

/** Sent twice, a file is the same one. */
export async function addFile(
  author: Author,
  contract: StoredContract,
  { file_url: fileUrl, mime_type: mimeType, kind, ...file }: NewContractFile,
): Promise<string> {
  const { db, user, now } = author
  const { workspaceId, id: contractId } = contract
  const stored = await usableFile(db, author, fileUrl)
  const fileName = file.file_name || stored.title
  const table = kind === 'version' ? contractVersions : contractAttachments
  const isSame = and(
    eq(table.contractId, contractId),
    holdsSameAs(stored, sql`${table}.file_url`),
    kind === 'version' ? isLatestVersion : undefined,
  )
  const [known] = await db.select({ id: table.id }).from(table).where(isSame)
  if (known) return known.id
  if (kind === 'version') {
    const id = await addVersion(author, contract, 'amendment', { fileUrl, fileName })
    await holdPapers(author, contractId)
    return id
  }
  const id = newId(now.getTime())
  const row = { workspaceId, id, contractId, fileUrl, fileName, mimeType, createdBy: user.id, createdAt: now }
  await db.insert(contractAttachments).values(row)
  await holdPapers(author, contractId)
  return id
}

export async function removeAttachment(author: Author, contract: StoredContract, id: string): Promise<void> {
  const isWanted = and(
    eq(contractAttachments.id, existingId(id, '合同附件')),
    eq(contractAttachments.contractId, contract.id),
  )
  const gone = await author.db.delete(contractAttachments).where(isWanted)
  if (gone.rowCount === 0) throw notFound('合同附件')
  await holdPapers(author, contract.id)
}
