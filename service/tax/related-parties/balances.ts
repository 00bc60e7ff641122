/*
 * Lets two linked companies compare a balance without showing either the other's figures. A
 * submission finds the accepted link, takes a lock shared by both companies, settles which party
 * the link means, stores the statement and then looks for its counterpart in the other workspace.
 * Both sides find each other's statement by link id, period and currency, so these must match
 * exactly. The caller learns one word: missing, equal or different.
 */
import { and, eq, isNotNull } from 'drizzle-orm'
import { toCents, toDecimal } from '#domain/money.ts'
import type { BalanceComparison, relatedPartiesApi } from '#domain/tax/related-parties/api.ts'
import { countAttempt } from '../../core/access/attempts.ts'
import { type Db, within } from '../../core/database/database.ts'
import { hold } from '../../core/hold.ts'
import type { CallOf } from '../../core/http/serve.ts'
import { refuse } from '../../core/refusal.ts'
import { companyAbroad } from './company.ts'
import { makeParty } from './links.ts'
import { activeParty } from './parties.ts'
import { balanceStatements, partyLinks } from './tables.ts'

type Statement = typeof balanceStatements.$inferSelect

/** Whoever could change a statement without end would find the other's balance by trying. */
const corrections = { most: 10, minutes: 24 * 60 }

/** Keeps what this company says of a balance, and tells whether the other one says the same. */
export async function submitBalance(
  call: CallOf<typeof relatedPartiesApi.submitBalance>,
): Promise<{ comparison: BalanceComparison }> {
  const { db, member, user, params, body, now, record } = call
  const { workspaceId } = member
  await companyAbroad(db)
  const party = await activeParty(db, params.id)
  const { counterpartId } = await linkOf(db, body.invitation_id)
  // Must come before statementAt reads anything. Without the lock, two companies submitting at
  // once could both miss the other's row and both be told that it is missing.
  await holdForBoth(db, [workspaceId, counterpartId], body.invitation_id)
  await nameParty(db, body.invitation_id, party.id)

  // The key that both companies share. Its values also make up the name under which corrections
  // are counted, so their order matters there.
  const place = { linkId: body.invitation_id, statementPeriod: body.statement_period, currency: body.currency }
  const content = { closingAmount: toCents(body.closing_amount), fingerprint: body.statement_fingerprint }
  const earlier = await statementAt(db, place)
  // A first statement and an unchanged repeat cost no attempt. So a company that was told
  // "missing" can send the same again later to learn the result.
  if (earlier && !isSame(earlier, content)) {
    await countAttempt(db, `balance ${workspaceId} ${Object.values(place).join(' ')}`, corrections, now)
  }
  const author = { createdBy: user.id, createdAt: now }
  // One row per workspace and place: a correction overwrites the amount, fingerprint, author and
  // time. The earlier values live on in the record below.
  await db
    .insert(balanceStatements)
    .values({ workspaceId, ...place, ...content, ...author })
    .onConflictDoUpdate({
      target: [
        balanceStatements.workspaceId,
        balanceStatements.linkId,
        balanceStatements.statementPeriod,
        balanceStatements.currency,
      ],
      set: { ...content, ...author },
    })
  // Reads as the other company, since statementAt itself doesn't filter by workspace.
  const other = await within(db, counterpartId, () => statementAt(db, place))
  // With 100.00 on both sides but different fingerprints the answer is still "different"; it
  // doesn't tell which of the two is off.
  const comparison = !other ? 'missing' : isSame(other, content) ? 'equal' : 'different'
  record({
    action: earlier ? 'update' : 'create',
    entityType: 'balance_statement',
    entityId: place.linkId,
    entityDescription: `${party.legalName} ${body.statement_period} ${body.currency}`,
    ...(earlier && { oldValues: valuesOf(earlier) }),
    newValues: { ...valuesOf(content), comparison },
  })
  return { comparison }
}

const isSame = (one: Pick<Statement, 'closingAmount' | 'fingerprint'>, other: typeof one): boolean =>
  one.closingAmount === other.closingAmount && one.fingerprint === other.fingerprint

const valuesOf = ({ closingAmount, fingerprint }: Pick<Statement, 'closingAmount' | 'fingerprint'>) => ({
  closing_amount: toDecimal(closingAmount),
  statement_fingerprint: fingerprint,
})

async function statementAt(
  db: Db,
  { linkId, statementPeriod, currency }: Pick<Statement, 'linkId' | 'statementPeriod' | 'currency'>,
): Promise<Statement | undefined> {
  const [statement] = await db
    .select()
    .from(balanceStatements)
    .where(
      and(
        eq(balanceStatements.linkId, linkId),
        eq(balanceStatements.statementPeriod, statementPeriod),
        eq(balanceStatements.currency, currency),
      ),
    )
  return statement
}

async function linkOf(db: Db, linkId: string): Promise<{ counterpartId: string; partyId: string | null }> {
  // An invitation that still waits has no linkedAt and is refused like an unknown id.
  const [link] = await db
    .select()
    .from(partyLinks)
    .where(and(eq(partyLinks.id, linkId), isNotNull(partyLinks.linkedAt)))
  if (link?.counterpartId) return { counterpartId: link.counterpartId, partyId: link.partyId }
  throw refuse(422, 'PARTY_LINK_NOT_FOUND', '关联邀请编号无效，或对方尚未接受邀请，请核对后重新提交')
}

/** Of two statements sent at once, the later one must see the earlier one: the lock has one name for both companies. */
const holdForBoth = (db: Db, companies: [string, string], linkId: string) =>
  within(db, companies.sort()[0] as string, () => hold(db, `party link ${linkId}`))

/** Whoever didn't say it on accepting an invitation says by the first statement which party that was. */
async function nameParty(db: Db, linkId: string, partyId: string): Promise<void> {
  // A link that already means this party passes, one without a party gets it now, and one that
  // means another party is refused rather than moved.
  const link = await linkOf(db, linkId)
  if (link.partyId === partyId) return
  if (!link.partyId) return makeParty(db, partyId, link.counterpartId)
  throw refuse(
    409,
    'PARTY_LINK_OF_ANOTHER',
    '该关联邀请编号属于另一个关联方，请重新选择关联方；如果当初对应有误，请对方重新邀请',
  )
}
