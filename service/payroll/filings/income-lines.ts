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
  /** What it is paid for, where the account is divided. */
  about?: string
}

export interface Pay {
  gross: Cents
  tax: Cents
  /** Insurance, housing fund and other deductions, which the company passes on. */
  deducted?: Cents
  department?: string | null | undefined
}

const costOf = (department: string | null | undefined): IncomeLine['account'] =>
  /销售|营销/.test(department ?? '') ? 'salesStaffCosts' : 'staffCosts'

/** What staff have earned: a cost, and owed to them. */
export const staffCostLines = (pays: readonly Pay[]): IncomeLine[] => [
  ...pays.map(({ gross, department }) => ({ account: costOf(department), amount: gross, department })),
  ...pays.map(({ gross }): IncomeLine => ({ account: 'wages', amount: -gross })),
]

/** What is owed to them and paid out, less what the company keeps for others. */
export const staffPaymentLines = (pays: readonly Pay[]): IncomeLine[] =>
  pays.flatMap(({ gross, tax, deducted = 0n }): IncomeLine[] => [
    { account: 'wages', amount: gross },
    { account: 'withheldTax', amount: -tax },
    { account: 'otherPayables', amount: -deducted },
    { account: 'bank', amount: tax + deducted - gross },
  ])

/** Both at once. */
export const staffPayLines = (pays: readonly Pay[]): IncomeLine[] => [
  ...staffCostLines(pays),
  ...staffPaymentLines(pays),
]

/** In the order in which the accounts first appear. */
export async function voucherLines(db: Db, workspaceId: string, lines: readonly IncomeLine[]): Promise<OwnLine[]> {
  const groups = groupBy(
    lines.filter(({ amount }) => amount !== 0n),
    ({ account, amount, department, about }) => [account, amount > 0n, plainName(department ?? ''), about].join(' '),
  )
  const idOf = ({ account: role, about }: IncomeLine) => {
    if (role === 'withheldTax') return withheldTaxAccount(db, workspaceId)
    return role === 'bank' ? accountToPayFrom(db) : accountFor(db, role, about).then(({ id }) => id)
  }
  const written: OwnLine[] = []
  for (const [first, ...others] of groups.values()) {
    if (!first) continue
    written.push({
      accountId: await idOf(first),
      amount: sumOf([first, ...others].map(({ amount }) => amount)),
      departmentId: first.department?.trim() ? await departmentFor(db, first.department) : undefined,
    })
  }
  return written
}
