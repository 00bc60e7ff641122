/**
 * Holds the fixed rules for account codes: the types, the first digits that belong to each, the
 * usual balance side, and the shape of a code. A code carries its own place in the chart, so type,
 * level and ancestors are worked out from its text alone, without looking up an account.
 */
export const AccountTypes = [
  { value: 'asset', label: '资产' },
  { value: 'liability', label: '负债' },
  { value: 'equity', label: '所有者权益' },
  { value: 'cost', label: '成本' },
  { value: 'profit_loss', label: '损益' },
] as const
export type AccountType = (typeof AccountTypes)[number]['value']

export const labelOfType = (type: string): string => AccountTypes.find(({ value }) => value === type)?.label ?? ''

export const BalanceDirections = [
  { value: 'debit', label: '借方' },
  { value: 'credit', label: '贷方' },
] as const
export type BalanceDirection = (typeof BalanceDirections)[number]['value']

export const AccountTypeCodePrefixes: Record<AccountType, readonly string[]> = {
  asset: ['1'],
  liability: ['2'],
  equity: ['3'],
  cost: ['4'],
  profit_loss: ['5', '6'],
}

export const DefaultBalanceDirections: Record<AccountType, BalanceDirection> = {
  asset: 'debit',
  liability: 'credit',
  equity: 'credit',
  cost: 'debit',
  profit_loss: 'credit',
}

/**
 * Accepts 1002, 1002.01 and 1002.01.03, but not 1002.1 or 7001. Blanks around the code are ignored
 * for the check only; the caller's string keeps them.
 */
export const isValidAccountCode = (code: unknown): boolean =>
  typeof code === 'string' && /^[1-6]\d{3}(\.\d{2}){0,2}$/.test(code.trim())

/** Of 1002.01 those of 1002 and its own. */
export const codesAbove = (code: string): string[] => {
  const steps = code.split('.')
  // For 1002.01.03 this gives 1002, 1002.01, 1002.01.03: the topmost first, the code itself last.
  return steps.map((_, depth) => steps.slice(0, depth + 1).join('.'))
}

/** 0 for an account that stands below none. */
export const levelOfAccount = (code: string): number => code.split('.').length - 1

/**
 * Looks at the first digit only, not at the shape. An empty code matches no type, because the
 * prefixes are compared as whole array elements.
 */
export const accountCodeMatchesType = (code: string, type: AccountType): boolean =>
  AccountTypeCodePrefixes[type].includes(code.trim().charAt(0))

/** Also of one that was typed with a blank before it. */
export const typeOfCode = (code: string): AccountType | undefined =>
  AccountTypes.find(({ value }) => accountCodeMatchesType(code, value))?.value
