/*
 * Gathers the templates and passes on the clauses, so that the routes and tests have one place to
 * import both from.
 */
import type { ContractTemplate } from '#domain/legal/templates/template.ts'
import { lease } from './lease.ts'
import { loan } from './money.ts'
import { mutualSecrecy, staffSecrecy } from './secrets.ts'
import { purchase, sale } from './trade.ts'
import { cooperation, service } from './work.ts'

/**
 * The list route answers in this order.
 */
export const templates: readonly ContractTemplate[] = [
  sale,
  purchase,
  lease,
  service,
  cooperation,
  loan,
  mutualSecrecy,
  staffSecrecy,
]

export { clauses } from './clauses.ts'
