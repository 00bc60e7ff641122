import { groupBy } from '#domain/groups.ts'
import { type Cents, sumOf } from '#domain/money.ts'
import { plainName } from '#domain/text.ts'
import { accountToPayFrom } from '../../banking/index.ts'
import { type AccountRole, accountFor, type OwnLine, withheldTaxAccount } from '../../bookkeeping/index.ts'
import type { Db } from '../../core/database/database.ts'
import { departmentFor } from '../../dimensions/index.ts'

/** Several for the same account, side and department become one line of the voucher. */
export interface IncomeLine {
  account: Exclude<AccountRole, 'taxes'>
  /** Debit above zero. */
  amount: Cents
  /** By its name, which may be new. */
  department?: string | null | undefined
}

export interface Pay {
  gross: Cents
  tax: Cents
  /** Insurance, housing fund and other deductions, which the company passes on. */
  deducted?: Cents
  department?: string | null | undefined
}

/** What staff get: a cost that is owed to them and paid out at once, less what the company keeps for others. */
export const staffPayLines = (pays: readonly Pay[]): IncomeLine[] => [
  ...pays.map(({ gross, department }) => ({ account: 'staffCosts', amount: gross, department }) as const),
  ...pays.flatMap(({ gross, tax, deducted = 0n }): IncomeLine[] => [
    { account: 'wages', amount: -gross },
    { account: 'wages', amount: gross },
    { account: 'withheldTax', amount: -tax },
    { account: 'otherPayables', amount: -deducted },
    { account: 'bank', amount: tax + deducted - gross },
  ]),
]

/** In the order in which the accounts first appear. */
export async function voucherLines(db: Db, workspaceId: string, lines: readonly IncomeLine[]): Promise<OwnLine[]> {
  const groups = groupBy(
    lines.filter(({ amount }) => amount !== 0n),
    ({ account, amount, department }) => `${account} ${amount > 0n} ${plainName(department ?? '')}`,
  )
  const idOf = (role: IncomeLine['account']) => {
    if (role === 'withheldTax') return withheldTaxAccount(db, workspaceId)
    return role === 'bank' ? accountToPayFrom(db) : accountFor(db, role).then(({ id }) => id)
  }
  const written: OwnLine[] = []
  for (const [first, ...others] of groups.values()) {
    if (!first) continue
    written.push({
      accountId: await idOf(first.account),
      amount: sumOf([first, ...others].map(({ amount }) => amount)),
      departmentId: first.department?.trim() ? await departmentFor(db, first.department) : undefined,
    })
  }
  return written
}
