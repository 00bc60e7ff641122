/*
 * Puts contracts into the ledger by two routes. `agree` and `change` write the row themselves and
 * announce `contractSaved` within the same `transact` call, so that listeners hear of the contract
 * as they would after a real save. `apply` goes over HTTP instead, where a tool proposes a plan
 * and the same caller confirms it.
 */
import { eq } from 'drizzle-orm'
import type { PaymentNode } from '#domain/legal/contracts/obligations.ts'
import { announce } from '../core/events.ts'
import { newId } from '../core/ids.ts'
import { contractSaved, type StoredContract } from '../legal/contracts/happenings.ts'
import { contracts } from '../legal/contracts/tables.ts'
import type { Company } from './books.ts'
import type { Answer, Caller, House } from './house.ts'

type Terms = Partial<StoredContract>

/** Each payment as "amount by day"; all are owed by the company, unless it says otherwise. */
export const payments = (...planned: [amount: string, day: string, more?: Partial<PaymentNode>][]): PaymentNode[] =>
  planned.map(([amount, expectedDate, more], place) => ({
    sequenceNo: place + 1,
    label: `第${place + 1}期款`,
    amount,
    expectedDate,
    direction: 'payable',
    ...more,
  }))

/** Contracts as the ledger keeps them, without its forms. */
export const contractsOf = (house: House) => ({
  async agree(company: Company, terms: Terms = {}, paymentPlan: PaymentNode[] = []): Promise<StoredContract> {
    const now = house.clock.now
    // `terms` is spread last, so each field given there replaces its default, even when it is
    // given as undefined.
    const contract: typeof contracts.$inferInsert = {
      workspaceId: company.workspaceId,
      id: newId(),
      draftId: newId(),
      title: '办公室租赁合同',
      contractType: 'rental',
      partyA: '测试公司',
      partyB: '乙公司',
      currency: 'CNY',
      autoRenewal: false,
      renewalNoticeDays: 30,
      alertDays: [30, 7],
      status: 'active',
      extraction: { sourceKind: 'text', confidence: 1, warnings: [] },
      createdBy: company.id,
      createdAt: now,
      updatedAt: now,
      ...terms,
    }
    return house.database.transact(company, async (db) => {
      const [stored] = await db.insert(contracts).values(contract).returning()
      // The payment plan is not part of the inserted row; it travels only with the event.
      await announce(db, contractSaved, { contract: stored as StoredContract, paymentPlan, userId: company.id, now })
      return stored as StoredContract
    })
  },

  async change(company: Company, before: StoredContract, terms: Terms, paymentPlan?: PaymentNode[]) {
    return house.database.transact(company, async (db) => {
      const [contract] = await db
        .update(contracts)
        .set({ updatedAt: house.clock.now, ...terms })
        .where(eq(contracts.id, before.id))
        .returning()
      // `before` is passed on as the caller gave it and is not read again, so it should be the
      // contract as last stored.
      const news = { contract: contract as StoredContract, before, userId: company.id, now: house.clock.now }
      // Without a plan the key is left out altogether. An empty array still counts as a plan and
      // is announced, which keeps "no change to the payments" apart from "no payments".
      await announce(db, contractSaved, paymentPlan ? { ...news, paymentPlan } : news)
      return contract as StoredContract
    })
  },

  /** As a screen does it: proposed, and confirmed at once. */
  async apply(caller: Caller, tool: string, args: object): Promise<Answer> {
    // Each call has a fresh key, so repeating the same arguments is a new proposal.
    const body = { arguments: args, idempotency_key: newId() }
    const proposed = await house.request(`POST /api/agent/tools/${tool}/invoke`, caller, body)
    const plan = proposed.body.action_plan
    // Whoever comes late is refused before there is a plan.
    if (!plan) return { ...proposed, status: 409 }
    return house.request(`POST /api/agent/action-plans/${plan.id}/confirm`, caller)
  },
})
