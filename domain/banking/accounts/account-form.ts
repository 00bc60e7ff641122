/*
 * Checks what somebody enters for a bank account and gives the fields their messages. The limits
 * for holder and note are shared by the schema and the texts, so a changed limit reaches both at
 * once.
 */
import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { isDay } from '../../dates.ts'
import { SettlementCurrencyOptions, valuesOf } from '../../options.ts'
import { BankAccountTypes } from './account.ts'

/* Apart from the endpoints, so that pages without the form stay light. */

export const longestHolder = 500
export const longestNote = 2000

export const BankAccountFormMessages = {
  NAME_REQUIRED: '请输入账户名称',
  BANK_REQUIRED: '请输入银行名称',
  NUMBER_REQUIRED: '请输入银行账号',
  TYPE_REQUIRED: '请选择账户类型',
  CURRENCY_INVALID: '请选择系统支持的账户币种',
  LEDGER_REQUIRED: '请选择对应的银行存款明细科目',
  ACCOUNT_HOLDER_TOO_LONG: `账户持有人不能超过 ${longestHolder} 个字符`,
  OPENING_DATE_INVALID: '开户日期格式应为 YYYY-MM-DD',
  DESCRIPTION_TOO_LONG: `备注不能超过 ${longestNote} 个字符`,
} as const
const texts = BankAccountFormMessages

/**
 * Names and number are trimmed before their length is tested, so blanks alone count as missing.
 * The number stays text, which keeps leading zeros. Optional fields take null or nothing, and the
 * opening date an empty string as well.
 */
export const BankAccountFormSchema = z.object({
  account_name: z
    .string(texts.NAME_REQUIRED)
    .trim()
    .min(1, texts.NAME_REQUIRED)
    .max(200, '账户名称不能超过 200 个字符'),
  bank_name: z.string(texts.BANK_REQUIRED).trim().min(1, texts.BANK_REQUIRED).max(200, '银行名称不能超过 200 个字符'),
  account_number: z
    .string(texts.NUMBER_REQUIRED)
    .trim()
    .min(1, texts.NUMBER_REQUIRED)
    .max(64, '银行账号不能超过 64 个字符'),
  account_type: z.enum(BankAccountTypes, texts.TYPE_REQUIRED),
  currency: z.enum(valuesOf(SettlementCurrencyOptions), texts.CURRENCY_INVALID),
  ledger_account_id: z.uuid(texts.LEDGER_REQUIRED),
  current_balance: Amount.nullish(),
  account_holder: z.string().max(longestHolder, texts.ACCOUNT_HOLDER_TOO_LONG).nullish(),
  opening_date: z
    .string()
    .refine((day) => day === '' || isDay(day), texts.OPENING_DATE_INVALID)
    .nullish(),
  description: z.string().max(longestNote, texts.DESCRIPTION_TOO_LONG).nullish(),
})
/**
 * The type of what goes in, before the schema trims or converts anything.
 */
export type BankAccountForm = z.input<typeof BankAccountFormSchema>
