import {
  type AccountType,
  type BalanceDirection,
  DefaultBalanceDirections,
  typeOfCode,
} from '../bookkeeping/accounts.ts'
import { DefaultChart } from '../bookkeeping/default-chart.ts'

/** An account that a file names and the chart doesn't have. */
export interface NewAccountOfFile {
  code: string
  name: string
  account_type: AccountType
  balance_direction: BalanceDirection
  /** Code and name; null on the first level. */
  parent: string | null
}

interface NamedAccount {
  accountCode: string
  accountName: string
  namesAbove?: readonly string[] | undefined
}

interface ChartAccount {
  code: string
  name: string
  accountType: AccountType
  balanceDirection: BalanceDirection
}

const usual = new Map(DefaultChart.map((account) => [account.code, account]))

/** Costs stand beside income among the accounts of profit and loss, and what is written off beside the assets. */
function sideOf(code: string, name: string, type: AccountType): BalanceDirection {
  const known = usual.get(code)
  if (known?.name === name) return known.direction
  if (type === 'asset' && /累计(折旧|摊销)|准备$/.test(name)) return 'credit'
  if (type === 'profit_loss' && /成本|费用|支出|税金|税费|损失|所得税/.test(name)) return 'debit'
  return DefaultBalanceDirections[type]
}

/** What has to be opened so that all of a file finds its place, parents first. Undefined where a name is missing. */
export function accountsToOpen(
  rows: readonly NamedAccount[],
  chart: readonly ChartAccount[],
): NewAccountOfFile[] | undefined {
  const known = new Map(chart.map((account) => [account.code, account]))
  const opened: NewAccountOfFile[] = []
  for (const { accountCode, accountName, namesAbove = [] } of rows) {
    const steps = accountCode.split('.')
    for (const [place] of steps.entries()) {
      const code = steps.slice(0, place + 1).join('.')
      if (known.has(code)) continue
      const name = (place === steps.length - 1 ? accountName : namesAbove[place])?.trim()
      const above = known.get(steps.slice(0, place).join('.'))
      const type = typeOfCode(code)
      if (!name || !type) return undefined
      const accountType = above?.accountType ?? type
      const balanceDirection = above?.balanceDirection ?? sideOf(code, name, type)
      known.set(code, { code, name, accountType, balanceDirection })
      const parent = above ? `${above.code} ${above.name}` : null
      opened.push({ code, name, account_type: accountType, balance_direction: balanceDirection, parent })
    }
  }
  return opened
}
