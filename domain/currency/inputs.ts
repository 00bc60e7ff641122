/*
 * Checks a newly entered exchange rate and keeps it as text, so that no decimals are lost. It
 * becomes a number just to refuse zero, since the pattern lets 0 and 0.00 through.
 */
import { z } from 'zod'
import { Day, typedNumber } from '../inputs.ts'
import { SettlementCurrencyOptions, valuesOf } from '../options.ts'
import { ExchangeRateSources } from './sources.ts'

export const NewExchangeRate = z.object({
  rate_date: Day,
  quote_currency: z.enum(valuesOf(SettlementCurrencyOptions), '请选择报价币种'),
  rate: typedNumber('请填写汇率')
    .regex(/^\d{1,10}(\.\d{1,10})?$/, '汇率格式不正确，最多十位小数')
    .refine((text) => Number(text) > 0, '汇率必须大于0'),
  source: z.enum(valuesOf(ExchangeRateSources), '请选择汇率来源'),
  source_reference: z.string().trim().max(200, '来源凭据最多200个字符').optional(),
})
export type NewExchangeRate = z.output<typeof NewExchangeRate>
