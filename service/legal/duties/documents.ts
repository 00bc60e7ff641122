import { sql } from 'drizzle-orm'
import type { Day } from '#domain/dates.ts'
import type { EvidenceType } from '#domain/legal/contracts/obligations.ts'
import { AmountEvidenceTypes, provesAmount } from '#domain/legal/duties/duty.ts'
import { type DocumentFacts, documentFacts } from '../../banking/index.ts'
import { companyZone } from '../../core/companies/company-day.ts'
import type { Db } from '../../core/database/database.ts'

/** What can prove a duty, as it stands now. */
export interface Evidence {
  type: EvidenceType
  id: string
  name: string
  day: Day
  counterparty: string | null
  description: string | null
  /** In the duty's currency; null for what carries no amount. */
  amount: bigint | null
  /** Null for what fits both. */
  isIncome: boolean | null
  url: string | null
}

export interface EvidenceKey {
  type: EvidenceType
  id: string
}
export const keyOf = ({ type, id }: EvidenceKey): string => `${type} ${id}`

const addresses: Partial<Record<EvidenceType, (id: string) => string>> = {
  journal_entry: (id) => `/journal-entries/detail?id=${id}`,
  vat_invoice: (id) => `/invoices/${id}`,
}

/** A duty in a foreign currency takes what a voucher's lines say in it. */
const amountIn = ({ amount, currency, foreign }: DocumentFacts, wanted: string): bigint | undefined =>
  currency === wanted ? amount : foreign[wanted]

/**
 * Those of the named documents that count now; missing is what doesn't exist, was taken back or has no amount in the
 * currency. Held, they stay as they are until the transaction ends.
 */
export async function standingEvidence(
  db: Db,
  wanted: readonly (EvidenceKey & { currency: string })[],
  { isHeld = false } = {},
): Promise<Map<string, Evidence>> {
  const idsOf = (type: EvidenceType) => [...new Set(wanted.filter((one) => one.type === type).map(({ id }) => id))]
  const known = new Map<string, DocumentFacts>()
  // In this order for everybody, so that nobody waits for whom he keeps waiting.
  for (const type of AmountEvidenceTypes) {
    const ids = idsOf(type)
    if (ids.length === 0) continue
    for (const [id, facts] of await documentFacts(db, type, ids, { isHeld })) known.set(keyOf({ type, id }), facts)
  }
  const files = await filesOf(db, idsOf('contract_attachment'))
  return new Map(
    wanted.flatMap((one): [string, Evidence][] => {
      if (!provesAmount(one.type)) {
        const file = files.get(one.id)
        return file ? [[keyOf(one), file]] : []
      }
      const facts = known.get(keyOf(one))
      const amount = facts && amountIn(facts, one.currency)
      if (facts?.state !== 'valid' || amount === undefined || amount <= 0n) return []
      const { number, day, description, isIncome } = facts
      const url = addresses[one.type]?.(one.id) ?? null
      // Some banks leave the name empty.
      const counterparty = facts.counterparty || null
      const { type, id } = one
      return [[keyOf(one), { type, id, name: number || day, day, counterparty, description, amount, isIncome, url }]]
    }),
  )
}

interface FileRow extends Record<string, unknown> {
  id: string
  contract_id: string
  file_name: string
  file_url: string
  day: Day
}

/** The files that contracts hold now: their attachments, and the originals with their versions. */
const contractFiles = sql`
  select id, contract_id, file_name, file_url, created_at,
    (created_at at time zone ${companyZone})::date::text as day
  from (
    select id, contract_id, file_name, file_url, created_at from contract_attachments
    union all
    select id, contract_id, coalesce(file_name, '合同原件'), file_url, created_at from contract_versions
    where file_url is not null and version_type <> 'superseded') file`

const toEvidence = ({ id, file_name, file_url, day }: FileRow): Evidence => ({
  type: 'contract_attachment',
  id,
  name: file_name,
  day,
  counterparty: null,
  description: null,
  amount: null,
  isIncome: null,
  url: file_url,
})

async function filesOf(db: Db, ids: readonly string[]): Promise<Map<string, Evidence>> {
  if (ids.length === 0) return new Map()
  const { rows } = await db.execute<FileRow>(sql`${contractFiles} where id = any(${sql.param(ids)}::uuid[])`)
  return new Map(rows.map((row) => [row.id, toEvidence(row)]))
}

export async function filesOfContract(db: Db, contractId: string): Promise<Evidence[]> {
  const { rows } = await db.execute<FileRow>(sql`
    ${contractFiles} where contract_id = ${contractId} order by created_at desc, id desc`)
  return rows.map(toEvidence)
}
