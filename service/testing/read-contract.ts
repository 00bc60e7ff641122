/*
 * Puts a file, its clauses and an active contract into the database with one SQL statement, and
 * answers with the id that the file and the contract share.
 */
import type { Client } from 'pg'

/** A contract whose file has been read into as many short clauses, all unlike those of any other. */
export async function addReadContract(
  sql: Pick<Client, 'query'>,
  { workspaceId, id: userId }: { workspaceId: string; id: string },
  clauses: number,
): Promise<string> {
  // The checksum is the md5 of the random id, and a clause's content is its number followed by
  // that checksum, so no two clauses of different files are alike. The contract is selected from
  // `file`, not from `clause`, so with zero clauses it is still made.
  const { rows } = await sql.query(
    `with file as (
       insert into files (workspace_id, id, bucket, name, title, type, size, sha256, created_by)
       select $1, id, 'default', id || '.txt', '合同.txt', 'text/plain', 1, md5(id::text), $2 from gen_random_uuid() id
       returning *
     ), clause as (
       insert into contract_clauses (workspace_id, digest, position, clause_type, content)
       select workspace_id, sha256, n, 'other', n || sha256 from file, generate_series(1, $3::int) n
     )
     insert into contracts (workspace_id, id, draft_id, title, contract_type, party_a, party_b, currency, auto_renewal,
       renewal_notice_days, alert_days, status, file_url, extraction, created_by)
     select workspace_id, id, id, '采购合同', 'purchase', '本公司', '禾木', 'CNY', false, 30, '{30}', 'active',
       '/uploads/default/' || name, '{"sourceKind":"file","confidence":1,"warnings":[]}', $2 from file
     returning id`,
    [workspaceId, userId, clauses],
  )
  return rows[0].id
}
