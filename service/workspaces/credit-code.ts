import { eq, sql } from 'drizzle-orm'
import { usccPattern } from '#domain/registration/index.ts'
import type { UsccConflictDetails } from '#domain/workspaces/api.ts'
import { workspaceMembers } from '../core/access/tables.ts'
import { clashesWith, type Db, within } from '../core/database/database.ts'
import { refuse } from '../core/refusal.ts'
import { noWorkspace, workspaces } from '../core/tables.ts'

export function checkCreditCode(code: string): void {
  if (!usccPattern.test(code)) {
    throw refuse(422, 'VALIDATION_ERROR', '统一社会信用代码格式不正确，应为 18 位含大写字母和数字的代码')
  }
}

/** Stores a company with its credit code, which no other company may have. */
export async function claimCreditCode<Stored>(
  db: Db,
  code: string | null | undefined,
  store: (inner: Db) => Promise<Stored>,
): Promise<Stored> {
  try {
    // A savepoint of its own: after a clash the transaction can still say whose code it is.
    return await db.transaction(store)
  } catch (error) {
    if (clashesWith(error, 'workspaces_credit_code')) throw await creditCodeTaken(db, code)
    throw error
  }
}

/** The other company is named only when the caller belongs to it: outside of any workspace nobody sees another. */
async function creditCodeTaken(db: Db, code: string | null | undefined) {
  const [holder] = await within(db, noWorkspace, () =>
    db
      .select({
        workspaceId: workspaces.id,
        workspaceName: workspaces.name,
        ownedByMe: sql<boolean>`${workspaceMembers.role} = 'owner'`,
      })
      .from(workspaces)
      .innerJoin(workspaceMembers, eq(workspaceMembers.workspaceId, workspaces.id))
      .where(eq(workspaces.unifiedSocialCreditCode, code ?? '')),
  )
  const conflict: UsccConflictDetails = holder ?? {}
  return refuse(409, 'USCC_CONFLICT', '该统一社会信用代码已被其他工作区使用，请核对代码或联系客服', { conflict })
}
