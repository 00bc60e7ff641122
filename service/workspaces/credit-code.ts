import { and, eq, ne, type SQL, sql } from 'drizzle-orm'
import { usccPattern } from '#domain/registration/index.ts'
import type { UsccConflictDetails } from '#domain/workspaces/api.ts'
import { countAttempt, countUse, hasTried, networkOf } from '../core/access/attempts.ts'
import { workspaceMembers } from '../core/access/tables.ts'
import { acrossWorkspaces, type Db, standingOf, within } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { logError } from '../core/log.ts'
import { refuse } from '../core/refusal.ts'
import { noWorkspace, workspaces } from '../core/tables.ts'
import { isInForce, workspaceVerifications } from './tables.ts'

export function checkCreditCode(code: string): void {
  if (!usccPattern.test(code)) {
    throw refuse(422, 'VALIDATION_ERROR', '统一社会信用代码格式不正确，应为 18 位含大写字母和数字的代码')
  }
}

/** Each tells of a code that its company is a customer, so neither a person nor a network may collect them. */
const refusals = { most: 20, minutes: 1440 }

/** What others in the same place have tried holds back only whoever has been refused as well. */
async function checkTries(db: Db, own: string, network: string, now: Date): Promise<void> {
  await countAttempt(db, own, refusals, now, 0)
  if (await hasTried(db, own, now)) await countAttempt(db, network, refusals, now, 0)
}

/**
 * Before a company takes a code that is new to it. Anybody can type any company's code, so only a company whose licence
 * was examined holds it against others. Nobody keeps two companies of their own under one code.
 */
export async function claimCreditCode(db: Db, code: string, companyId: string): Promise<void> {
  const { userId, address = '', now = new Date() } = standingOf(db)
  const triers = [`credit code ${userId}`, `credit code ${networkOf(address)}`] as const
  await checkTries(db, ...triers, now)
  const isOther = and(eq(workspaces.unifiedSocialCreditCode, code), ne(workspaces.id, companyId))
  const known = await within(db, noWorkspace, async () => {
    await hold(db, `credit code ${code}`)
    return db
      .select({
        workspaceId: workspaces.id,
        workspaceName: workspaces.name,
        ownedByMe: sql<boolean>`${workspaceMembers.role} = 'owner'`,
      })
      .from(workspaces)
      .innerJoin(workspaceMembers, eq(workspaceMembers.workspaceId, workspaces.id))
      .where(isOther)
  })
  const own = known.find(({ ownedByMe }) => ownedByMe)
  if (own) throw creditCodeTaken(own)
  const verified = await verifiedCompanies(db, isOther)
  if (verified.length === 0) return
  const refusal = creditCodeTaken(known.find(({ workspaceId }) => verified.includes(workspaceId)))
  refusal.lasting = async (later) => {
    for (const trier of triers) await countUse(later, trier, refusals, now)
  }
  throw refusal
}

/** The other company is named only to its own people. */
const creditCodeTaken = (conflict: UsccConflictDetails = {}) =>
  refuse(409, 'USCC_CONFLICT', '该统一社会信用代码已被其他工作区使用，请核对代码或联系客服', { conflict })

async function verifiedCompanies(db: Db, wanted: SQL | undefined): Promise<string[]> {
  const find = () =>
    db
      .select({ id: workspaces.id })
      .from(workspaces)
      .innerJoin(workspaceVerifications, eq(workspaceVerifications.workspaceId, workspaces.id))
      .where(and(wanted, isInForce))
  const found = await acrossWorkspaces(db, find).catch((error: unknown) => {
    // A database without that view must not keep anybody from their books.
    logError(error, { job: 'credit code' })
    return []
  })
  return found.map(({ id }) => id)
}
