import { z } from 'zod'
import { endpoint, reply } from '../contract.ts'
import { Day } from '../inputs.ts'
import { SettlementCurrencyOptions, valuesOf } from '../options.ts'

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

export interface ExchangeRate {
  id: string
  rate_date: string
  base_currency: string
  quote_currency: string
  /** Exact, without trailing zeros. */
  rate: string
  source: ExchangeRateSource
  source_reference: string
}

/** The currencies for which rates are kept beside the books' own. */
export const quoteCurrenciesFor = (functionalCurrency: string): string[] =>
  valuesOf(SettlementCurrencyOptions).filter((code) => code !== functionalCurrency)

export const NewExchangeRate = z.object({
  rate_date: Day,
  quote_currency: z.enum(valuesOf(SettlementCurrencyOptions), '请选择报价币种'),
  rate: z
    .string('请填写汇率')
    .trim()
    .regex(/^\d{1,10}(\.\d{1,10})?$/, '汇率格式不正确，最多十位小数')
    .refine((text) => Number(text) > 0, '汇率必须大于0'),
  source: z.enum(valuesOf(ExchangeRateSources), '请选择汇率来源'),
  source_reference: z.string().trim().max(200, '来源凭据最多200个字符').optional(),
})

export const exchangeRates = {
  list: endpoint('GET /api/exchange-rates', ['fx:view', 'entries:view'], {
    query: z.object({ workspace_id: z.uuid().optional(), rate_date: Day.optional() }),
    mostRows: 20_000,
    reply: reply<{ rates: ExchangeRate[] }>(),
  }),
  save: endpoint('POST /api/exchange-rates', 'fx:manage', {
    body: NewExchangeRate,
    reply: reply<ExchangeRate>(),
  }),
  remove: endpoint('DELETE /api/exchange-rates/:id', 'fx:manage', { reply: reply<{ success: true }>() }),
}
