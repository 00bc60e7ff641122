import { lte, ne, or, type SQL } from 'drizzle-orm'
import { contracts } from '../contracts/tables.ts'
import { contractObligations } from './tables.ts'

/** A contract that was ended early owes only what fell due before. */
export const isOwed: SQL | undefined = or(
  ne(contracts.status, 'terminated'),
  lte(contractObligations.dueDate, contracts.terminatedOn),
)
