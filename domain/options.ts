/** One entry of a list to choose from. */
export interface Option<Value extends string = string> {
  readonly value: Value
  readonly label: string
  readonly description?: string
}

export const valuesOf = <Value extends string>(options: readonly Option<Value>[]) =>
  options.map(({ value }) => value) as [Value, ...Value[]]

export const keysOf = <Key extends string>(labels: Readonly<Record<Key, unknown>>) =>
  Object.keys(labels) as [Key, ...Key[]]

export const optionsOf = <Key extends string>(labels: Readonly<Record<Key, string>>) =>
  keysOf(labels).map((value) => ({ value, label: labels[value] }))

/** A code of another version stays as it is. */
export const labelOf = (labels: Readonly<Record<string, string>>, code: string): string =>
  Object.hasOwn(labels, code) ? (labels[code] ?? code) : code

export const labelIn =
  (options: readonly Option[], whenEmpty: string) =>
  (code: string | null | undefined): string =>
    code ? (options.find(({ value }) => value === code)?.label ?? code) : whenEmpty

/** Wherever a currency other than the books' own is chosen. */
export const SettlementCurrencyOptions = (
  ['CNY', 'HKD', 'MOP', 'USD', 'EUR', 'GBP', 'JPY', 'SGD', 'AUD', 'CAD'] as const
).map((code) => ({ value: code, label: code }))
