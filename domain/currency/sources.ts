/**
 * Lists where a rate can come from, for the input check and the labels alike; a source that isn't
 * listed is shown as its raw value.
 */
export const ExchangeRateSources = [
  { value: 'bank_statement', label: '银行流水' },
  { value: 'official_tax_authority', label: '税务机关' },
  { value: 'central_bank', label: '中央银行' },
  { value: 'provider', label: '汇率服务商' },
  { value: 'manual', label: '手工录入' },
] as const
export type ExchangeRateSource = (typeof ExchangeRateSources)[number]['value']

export const exchangeRateSourceLabel = (source: string): string =>
  ExchangeRateSources.find(({ value }) => value === source)?.label ?? source
