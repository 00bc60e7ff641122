import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { accountFor, findAccount } from './account-roles.ts'
import { openSubAccount } from './accounts.ts'

const incomeTaxOfPeople = '个人所得税'

/** Where the tax stands that is withheld from what people get: apart, as soon as other taxes have accounts of their own. */
export async function withheldTaxAccount(db: Db, workspaceId: string): Promise<string> {
  const known = (await findAccount(db, 'withheldTax', '')).found
  if (known) return known.id
  await hold(db, 'withheld tax')
  const meanwhile = (await findAccount(db, 'withheldTax', '')).found
  return (
    meanwhile?.id ??
    (await openSubAccount(db, workspaceId, AccountCodes.taxes, incomeTaxOfPeople)) ??
    (await accountFor(db, 'withheldTax')).id
  )
}
