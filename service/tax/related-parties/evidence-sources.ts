/*
 * Finds the records that can serve as evidence and takes a fingerprint of what they say. Each kind
 * of record is described by fragments of SQL, which findSource and listSources put into one common
 * query; uploaded files take a path of their own, because the right to open them is asked file by
 * file. findSource gives one record with its hash, listSources gives labels to choose from. A
 * reader without the right to a kind gets the same answer as if nothing were there.
 */
import { desc, eq, type SQL, sql } from 'drizzle-orm'
import { contractReaders } from '#domain/legal/readers.ts'
import type { PermissionCode } from '#domain/permissions.ts'
import type { EvidenceRecord } from '#domain/tax/related-parties/api.ts'
import { type EvidenceType, EvidenceTypes, mostEvidenceRecords } from '#domain/tax/related-parties/labels.ts'
import { can } from '../../core/access/access.ts'
import type { Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { addressOf, type FileReader, findFile, mayOpen } from '../../core/files/files.ts'
import { files } from '../../core/files/tables.ts'
import { isId } from '../../core/ids.ts'
import { refuse } from '../../core/refusal.ts'

/**
 * For an upload, sha256 is the hash stored with the file; for the other kinds it is computed from
 * their facts at the time of asking.
 */
interface Source {
  id: string
  sha256: string
  /** Of a file. */
  address?: string
}

/**
 * The fragments rely on names that the queries give: the row is called record, and the text asked
 * for is wanted, which exists in findRecords alone. Any one of the viewers' permissions is enough.
 */
interface RecordKind {
  viewers: PermissionCode[]
  table: SQL
  /** By what people know such a record. */
  number: SQL
  /** What a list tells of it, joined by dots; each part can be searched for. */
  label: SQL
  newestFirst: SQL
  /** What its fingerprint covers: the facts, not the steps that it still takes. */
  facts: SQL
  /** Of the file that it consists of. */
  address?: SQL
}

/**
 * Dividing by 100.0 rather than 100 keeps the cents of an integer: 1234567 becomes 12,345.67, and
 * 5 becomes 0.05.
 */
const figure = (cents: SQL) => sql`to_char(${cents} / 100.0, 'FM999,999,999,999,990.00')`

/**
 * Sorted by hash, so the order in which files were attached doesn't change the fingerprint, while
 * adding or removing one does. The kind goes into the SQL as it stands, so pass literals from the
 * code, as below.
 */
const papersOf = (kind: string) => sql`'files', (select json_agg(file.sha256 order by file.sha256)
  from file_links link join files file on file.id = link.file_id
  where link.kind = ${sql.raw(`'${kind}'`)} and link.record_id = record.id::text)`

/**
 * Changing a key, a value or their order in facts changes the hash of that kind's records, which
 * then no longer equals the hashes that linkEvidence stored before. A type without an entry here
 * finds nothing, except stored_upload, which doesn't use this table.
 */
const records: Partial<Record<EvidenceType, RecordKind>> = {
  journal_entry: {
    viewers: ['entries:view'],
    table: sql`journal_entries`,
    number: sql`record.entry_number = wanted`,
    label: sql`record.entry_number, record.entry_date, record.description`,
    newestFirst: sql`record.entry_date desc, record.entry_number desc`,
    facts: sql`'number', record.entry_number, 'date', record.entry_date, 'description', record.description,
      'lines', (select json_agg(json_build_array(account.code, line.debit, line.credit, line.description)
          order by line.line_order)
        from journal_entry_lines line join accounts account on account.id = line.account_id
        where line.entry_id = record.id), ${papersOf('journal_entry')}`,
  },
  vat_invoice: {
    viewers: ['invoices:view', 'entries:view'],
    table: sql`business_vat_invoices`,
    number: sql`wanted in (record.invoice_number, record.invoice_code || '-' || record.invoice_number)`,
    label: sql`record.invoice_number, record.issue_date,
      case record.direction when 'output' then record.buyer_name else record.seller_name end, ${figure(sql`record.amount_incl_tax`)}`,
    newestFirst: sql`record.issue_date desc, record.id desc`,
    facts: sql`'code', record.invoice_code, 'number', record.invoice_number, 'date', record.issue_date,
      'seller', record.seller_name, 'buyer', record.buyer_name, 'amount', record.amount_excl_tax,
      'tax', record.tax_amount, ${papersOf('invoice')}`,
  },
  bank_transaction: {
    viewers: ['entries:view'],
    table: sql`bank_transactions`,
    number: sql`record.reference_number = wanted`,
    label: sql`record.transaction_date, case record.transaction_type when 'debit' then '支出' else '收入' end,
      record.currency || ' ' || ${figure(sql`record.amount`)}, record.counterparty, record.description, record.reference_number`,
    newestFirst: sql`record.transaction_date desc, record.id desc`,
    facts: sql`'account', (select account_number from bank_accounts where id = record.bank_account_id),
      'date', record.transaction_date, 'type', record.transaction_type, 'amount', record.amount,
      'currency', record.currency, 'counterparty', record.counterparty, 'description', record.description,
      'reference', record.reference_number`,
  },
  contract_version: {
    viewers: [...contractReaders],
    // Labour contracts name wages, and nobody's employee is a related company.
    table: sql`(select version.*, contract.contract_number, contract.title as contract_title, contract.party_b
      from contract_versions version join contracts contract on contract.id = version.contract_id
      where contract.contract_type <> 'labor')`,
    number: sql`record.contract_number || ' v' || record.version_no = wanted`,
    label: sql`record.contract_title, record.party_b, record.contract_number, 'v' || record.version_no`,
    newestFirst: sql`record.created_at desc, record.id desc`,
    facts: sql`'contract', record.contract_id, 'version', record.version_no, 'file', (select file.sha256 from files file
      where '/uploads/' || file.bucket || '/' || file.name = record.file_url)`,
    address: sql`record.file_url`,
  },
}

/** A record that the reader may see, by its id or by what people know it by. */
export async function findSource(db: Db, reader: FileReader, type: EvidenceType, text: string): Promise<Source> {
  const found =
    type === 'stored_upload' ? await findUpload(db, reader, text) : await findRecords(db, reader, type, text)
  const [source, another] = found
  // Two invoices may share a number under different codes. Asking for "123" then finds both and is
  // refused, while "011-123", code and number, finds the one.
  if (another) throw refuse(409, 'EVIDENCE_AMBIGUOUS', '有多条记录使用这个编号，请填写更完整的编号')
  if (source) return source
  const label = EvidenceTypes.find(({ value }) => value === type)?.label
  throw refuse(422, 'EVIDENCE_NOT_FOUND', `没有找到这条${label}，或您无权查看，请核对证据类型和编号`)
}

async function findRecords(db: Db, { member }: FileReader, type: EvidenceType, text: string): Promise<Source[]> {
  const kind = records[type]
  if (!kind?.viewers.some((code) => can(member, code))) return []
  // The cast to uuid would fail on other text, so it is used only once isId has agreed. An id
  // therefore skips the kind's number.
  const isWanted = isId(text) ? sql`record.id = wanted::uuid` : kind.number
  // The text is bound once, as wanted, for the fragments to use as often as they like.
  // json_build_object keeps its keys in the order given, so the same facts give the same hash. Two
  // rows are enough to see that a number is ambiguous.
  const { rows } = await db.execute<{ id: string; sha256: string; address: string | null }>(sql`
    select record.id, ${kind.address ?? sql`null`} as address, encode(sha256(convert_to(json_build_object(${kind.facts})::text, 'UTF8')), 'hex') as sha256
    from ${kind.table} record, (select ${text}::text as wanted) asked where ${isWanted} limit 2`)
  // Drops a null address, so that linkEvidence sees one just where there is a file.
  return rows.map(({ address, ...source }) => ({ ...source, ...(address && { address }) }))
}

async function findUpload(db: Db, reader: FileReader, text: string): Promise<Source[]> {
  const [file] = isId(text) ? await db.select().from(files).where(eq(files.id, text)) : [await findFile(db, text)]
  // An unknown file and one that the reader may not open both come back as nothing.
  if (!file || !(await mayOpen(db, reader, file))) return []
  return [{ id: file.id, sha256: file.sha256, address: addressOf(file) }]
}

/** Whoever may open few of the company's files still gets an answer soon. */
const mostFilesTried = 200

/** The newest records of a kind that the reader may see, by what is typed of them. */
export async function listSources(
  db: Db,
  reader: FileReader,
  type: EvidenceType,
  text: string,
): Promise<EvidenceRecord[]> {
  if (type === 'stored_upload') return listUploads(db, reader, text)
  const kind = records[type]
  if (!kind?.viewers.some((code) => can(reader.member, code))) return []
  // The inner query makes the label so that the outer one can search it. The outer row is called
  // record again because newestFirst expects that name. concat_ws skips nulls, so a transaction
  // without a counterparty leaves no empty place between the dots.
  const { rows } = await db.execute<{ id: string; label: string }>(sql`
    select id, label from (
      select record.*, concat_ws(' · ', ${kind.label}) as label from ${kind.table} record) record
    where ${contains(sql`label`, text)} order by ${kind.newestFirst} limit ${mostEvidenceRecords}`)
  return rows.map(({ id, label }) => ({ id, label }))
}

async function listUploads(db: Db, reader: FileReader, text: string): Promise<EvidenceRecord[]> {
  const newest = await db
    .select()
    .from(files)
    .where(contains(files.title, text))
    .orderBy(desc(files.createdAt), desc(files.id))
    .limit(mostFilesTried)
  // Asks for one file at a time, newest first, and stops asking once the list is full. Files
  // beyond the newest 200 matches aren't tried, so the list may be short although older ones could
  // be opened.
  const open: EvidenceRecord[] = []
  for (const file of newest) {
    if (open.length < mostEvidenceRecords && (await mayOpen(db, reader, file)))
      open.push({ id: file.id, label: file.title })
  }
  return open
}
