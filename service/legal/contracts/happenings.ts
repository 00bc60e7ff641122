import type { PaymentNode } from '#domain/legal/contracts/obligations.ts'
import { happening } from '../../core/events.ts'
import type { contracts } from './tables.ts'

export type StoredContract = typeof contracts.$inferSelect

export interface ContractSaved {
  contract: StoredContract
  /** As it stood; a new one has none. */
  before?: StoredContract
  /** Only where it was written too: it is the whole plan, and what isn't in it any more is to go. */
  paymentPlan?: readonly PaymentNode[]
  userId: string
  now: Date
}

/** A contract has been made or changed. Whatever follows from it is done in the same transaction. */
export const contractSaved = happening<ContractSaved>()

/** Rows that refer to it go by themselves afterwards. */
export const contractRemoved = happening<{ contract: StoredContract }>()
