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
  /** What the company keeps and passes on, by where that stands until then. */
  deducted?: Partial<Record<'staffInsurance' | 'staffHousingFund' | 'otherPayables', Cents>>
  department?: string | null | undefined
}

const costOf = (department: string | null | undefined): IncomeLine['account'] =>
  /销售|营销/.test(department ?? '') ? 'salesStaffCosts' : 'staffCosts'

/** What staff have earned: a cost, and owed to them. */
export const staffCostLines = (pays: readonly Pay[]): IncomeLine[] => [
  ...pays.map(({ gross, department }) => ({ account: costOf(department), amount: gross, department })),
  ...pays.map(({ gross }): IncomeLine => ({ account: 'staffWages', amount: -gross })),
]

/** What is owed to them and paid out, less what the company keeps for others. */
export const staffPaymentLines = (pays: readonly Pay[]): IncomeLine[] =>
  pays.flatMap(({ gross, tax, deducted: { staffInsurance = 0n, staffHousingFund = 0n, otherPayables = 0n } = {} }) => [
    { account: 'staffWages', amount: gross },
    { account: 'withheldTax', amount: -tax },
    { account: 'staffInsurance', amount: -staffInsurance },
    { account: 'staffHousingFund', amount: -staffHousingFund },
    { account: 'otherPayables', amount: -otherPayables, about: '工资扣款' },
    { account: 'bank', amount: tax + staffInsurance + staffHousingFund + otherPayables - gross },
  ])

/** Both at once. */
export const staffPayLines = (pays: readonly Pay[]): IncomeLine[] => [
  ...staffCostLines(pays),
  ...staffPaymentLines(pays),
]

/** In the order in which the accounts first appear. */
export async function voucherLines(db: Db, workspaceId: string, all: readonly IncomeLine[]): Promise<OwnLine[]> {
  const lines = all.filter(({ amount }) => amount !== 0n)
  const ids = new Map<string, string>()
  const roleOf = ({ account, about = '' }: IncomeLine) => `${account} ${about}`
  for (const line of lines) if (!ids.has(roleOf(line))) ids.set(roleOf(line), await accountOf(db, workspaceId, line))
  const groups = groupBy(lines, (line) =>
    [ids.get(roleOf(line)), line.amount > 0n, plainName(line.department ?? '')].join(' '),
  )
  const written: OwnLine[] = []
  for (const [first, ...others] of groups.values()) {
    if (!first) continue
    written.push({
      accountId: ids.get(roleOf(first)) ?? '',
      amount: sumOf([first, ...others].map(({ amount }) => amount)),
      departmentId: first.department?.trim() ? await departmentFor(db, first.department) : undefined,
    })
  }
  return written
}

async function accountOf(db: Db, workspaceId: string, { account: role, about }: IncomeLine): Promise<string> {
  if (role === 'withheldTax') return withheldTaxAccount(db, workspaceId)
  return role === 'bank' ? accountToPayFrom(db) : (await accountFor(db, role, about)).id
}
