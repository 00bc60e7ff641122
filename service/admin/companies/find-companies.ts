/*
 * Reads companies across workspaces for the operators, as a searched and paged list or as one full
 * record. Both queries take in the same columns and the same owner join, so both must call the
 * workspaces row w. The raw rows keep the database's column names and are then cut down to the
 * tenant row, the workspace row or the full record, with their timestamps rewritten on the way.
 */
import { type SQL, sql } from 'drizzle-orm'
import type {
  AdminTenant,
  AdminTenantRow,
  AdminWorkspaceRow,
  CompanyFilter,
} from '#domain/admin/companies/companies.ts'
import { acrossWorkspaces, type Db } from '../../core/database/database.ts'
import { contains } from '../../core/database/matching.ts'
import { fields } from '../../core/fields.ts'
import { notFound } from '../../core/refusal.ts'

/**
 * Typed by hand to agree with the columns in shown, because raw SQL gives the compiler nothing to
 * check. A column renamed there has to be renamed here and in the lists of fields below.
 */
interface Found extends Record<string, unknown> {
  id: string
  name: string
  legal_name: string | null
  unified_social_credit_code: string | null
  tax_number: string | null
  taxpayer_type: string | null
  accounting_standard: string | null
  is_suspended: boolean
  created_at: string
  owner_name: string | null
  owner_email: string | null
  member_count: number
  entry_count: number
}

/** What the lists and the record tell of a company `w`. Its vouchers are counted as they are saved. */
const shown = sql`
  w.id, w.name, w.legal_name, w.unified_social_credit_code, w.taxpayer_type, w.accounting_standard, w.created_at,
  coalesce(w.unified_social_credit_code, w.tax_registration_number, w.jurisdiction_profile ->> 'tax_identifier') as tax_number,
  w.suspended_at is not null as is_suspended, owner.name as owner_name, owner.email as owner_email,
  (select count(*)::int from workspace_members where workspace_id = w.id) as member_count,
  (select coalesce(sum(count), 0)::int from journal_entry_counts where workspace_id = w.id) as entry_count`

/**
 * The left join on true keeps a company that has no owner, with null for name and email. It counts
 * on one owner to a company, since a second would bring the company up twice.
 */
const owner = sql`left join lateral (
    select u.name, u.email from workspace_members m join users u on u.id = m.user_id
    where m.workspace_id = w.id and m.role = 'owner'
  ) owner on true`

/** The credit code of the mainland is one too. */
const taxNumbers = sql`translate(concat_ws(' ', w.unified_social_credit_code, w.tax_registration_number,
  w.jurisdiction_profile ->> 'tax_identifier'), '-', '')`

/**
 * Conditions on the alias w. Either part falls back to true when it is not asked for, so the
 * result can always stand after a where.
 */
function matching({ search = '', status }: CompanyFilter): SQL {
  const text = search.trim()
  // On paper they stand in groups.
  const number = text.replace(/[\s-]/g, '')
  // A search for "91330203-MA2J" is compared with the tax numbers as "91330203MA2J", and they too
  // have lost their hyphens. Without a digit in the search they are left out. They are joined by
  // spaces, which the number never has, so no match runs from one into the next.
  const byText = sql`(${contains(sql`w.name`, text)} or ${contains(sql`w.legal_name`, text)}
    or ${/\d/.test(number) ? contains(taxNumbers, number) : sql`false`} or w.id in (
    select m.workspace_id from workspace_members m join users u on u.id = m.user_id
    where m.role = 'owner' and ${contains(sql`u.email`, text)}))`
  const byStatus = status && (status === 'suspended' ? sql`w.suspended_at is not null` : sql`w.suspended_at is null`)
  return sql.join([text ? byText : sql`true`, byStatus ?? sql`true`], sql` and `)
}

/**
 * Gives UTC with milliseconds, and throws on text that is no date.
 */
const instantOf = (text: string): string => new Date(text).toISOString()

/**
 * The newest companies first: an id begins with the time at which it was made. Only for the page at hand it is looked
 * up whose they are and counted what they hold. Beyond the last page stands the last one: its rows may just have gone.
 */
export async function findCompanies(db: Db, filter: CompanyFilter) {
  // With 45 found, a limit of 20 and page 9 asked for, ceil(45 / 20) is 3, so page 3 is shown from
  // offset 40 with the last 5 rows. The cast to numeric matters: whole-number division would give
  // 2. With none found, greatest keeps the page at 1 and the offset at 0.
  const { page, limit } = filter
  const { rows } = await acrossWorkspaces(db, () =>
    db.execute<Found & { total: number; page: number }>(sql`
      with found as materialized (select w.id from workspaces w where ${matching(filter)}),
      place as (
        select total, least(${page}, greatest(1, ceil(total / ${limit}::numeric)))::int as page
        from (select count(*)::int as total from found)
      ),
      chosen as (
        select id from found order by id desc limit ${limit} offset (select (page - 1) * ${limit}::int from place)
      )
      select place.total, place.page, company.* from place left join lateral (
        select ${shown} from chosen join workspaces w on w.id = chosen.id ${owner}
      ) company on true order by company.id desc`),
  )
  // Every row carries the same total and page, so the first will do.
  const { total = 0, page: shownPage = 1 } = rows[0] ?? {}
  // When nothing is found, the left join still yields one row, with the total and page but null
  // for the company; it is dropped here.
  return { companies: rows.filter(({ id }) => id !== null), total, page: shownPage, limit }
}

const tenantFields = fields(
  'id name legal_name unified_social_credit_code tax_number taxpayer_type owner_email member_count entry_count',
  'is_suspended',
)

export const toTenant = (row: Found): AdminTenantRow => ({
  ...tenantFields.pick(row),
  created_at: instantOf(row.created_at),
})

const workspaceFields = fields(
  'id name owner_name owner_email taxpayer_type accounting_standard member_count entry_count',
)

export const toWorkspaceRow = (row: Found): AdminWorkspaceRow => ({
  ...workspaceFields.pick(row),
  created_at: instantOf(row.created_at),
})

type Details = Omit<AdminTenant, keyof AdminTenantRow>

const detailFields = fields(
  'company_type enterprise_scale industry registered_address policy_jurisdiction_code owner_name account_count',
)

export async function readTenant(db: Db, id: string): Promise<AdminTenant> {
  const { rows } = await acrossWorkspaces(db, () =>
    db.execute<Found & Details>(sql`
      select ${shown}, w.company_type, w.enterprise_scale, w.industry, w.registered_address, w.updated_at,
        coalesce(w.tax_location ->> 'policy_jurisdiction_code', w.jurisdiction_profile ->> 'jurisdiction') as policy_jurisdiction_code,
        (select count(*)::int from accounts where workspace_id = w.id) as account_count
      from workspaces w ${owner} where w.id = ${id}`),
  )
  const [row] = rows
  if (!row) throw notFound('租户')
  // The owner's name comes with the details because the tenant row leaves it out.
  return {
    ...toTenant(row),
    ...detailFields.pick(row),
    updated_at: instantOf(row.updated_at),
  }
}
