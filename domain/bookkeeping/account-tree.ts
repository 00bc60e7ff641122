import type { Account } from './api.ts'

export interface AccountNode extends Account {
  children: AccountNode[]
}

const byCode = (one: Account, other: Account): number => one.code.localeCompare(other.code)

/** An account whose parent isn't in the list, say because of a filter, stands at the top. */
export function buildAccountTree(accounts: readonly Account[]): AccountNode[] {
  const nodes = new Map(accounts.map((account) => [account.id, { ...account, children: [] as AccountNode[] }]))
  const top: AccountNode[] = []
  for (const node of nodes.values()) {
    const siblings = (node.parent_id && nodes.get(node.parent_id)?.children) || top
    siblings.push(node)
  }
  for (const { children } of nodes.values()) children.sort(byCode)
  return top.sort(byCode)
}

/** The number after the highest one below the parent. */
export function nextChildAccountCode(parent: Pick<Account, 'id' | 'code'>, accounts: readonly Account[]): string {
  const serials = accounts
    .filter(({ parent_id }) => parent_id === parent.id)
    .map(({ code }) => Number.parseInt(code.split('.').at(-1) ?? '', 10))
    .filter(Number.isFinite)
  return `${parent.code}.${String(Math.max(0, ...serials) + 1).padStart(2, '0')}`
}
