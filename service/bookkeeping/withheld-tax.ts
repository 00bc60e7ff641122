import { AccountCodes, PartRoles } from '#domain/bookkeeping/chart-roles.ts'
import type { Db } from '../core/database/database.ts'
import { hold } from '../core/hold.ts'
import { accountFor } from './account-roles.ts'
import { openSubAccount } from './accounts.ts'

const incomeTaxOfPeople = '个人所得税'

/** Where the tax stands that is withheld from what people get: apart, as soon as other taxes have accounts of their own. */
export async function withheldTaxAccount(db: Db, workspaceId: string): Promise<string> {
  const find = async () => {
    const { id, code, name } = await accountFor(db, 'withheldTax')
    return { id, isItsOwn: !code.includes('.') || PartRoles.withheldTax.name.test(name) }
  }
  const known = await find()
  if (known.isItsOwn) return known.id
  await hold(db, 'withheld tax')
  const { id, isItsOwn } = await find()
  return isItsOwn ? id : ((await openSubAccount(db, workspaceId, AccountCodes.taxes, incomeTaxOfPeople)) ?? id)
}
