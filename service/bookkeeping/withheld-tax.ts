import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { accountFor, incomeTaxOfPeople } from './account-roles.ts'
import { openSubAccount } from './accounts.ts'

/** Where the tax stands that is withheld from what people get: apart, as soon as other taxes have accounts of their own. */
export async function withheldTaxAccount(db: Db, workspaceId: string): Promise<string> {
  const find = async () => {
    const { id, code, name } = await accountFor(db, 'withheldTax')
    return { id, isItsOwn: !code.includes('.') || name.endsWith(incomeTaxOfPeople) }
  }
  const known = await find()
  if (known.isItsOwn) return known.id
  await hold(db, 'withheld tax')
  const { id, isItsOwn } = await find()
  return isItsOwn ? id : ((await openSubAccount(db, workspaceId, '2221', incomeTaxOfPeople)) ?? id)
}
