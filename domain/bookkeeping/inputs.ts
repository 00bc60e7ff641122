/*
 * Describes what may be typed for amounts and accounts, with the messages that people see. Amounts
 * stay text here: parseAmount is only used to check them, and the checked value is still what was
 * typed.
 */
import { z } from 'zod'
import { parseAmount } from '../money.ts'
import { valuesOf } from '../options.ts'
import { AccountTypes, BalanceDirections } from './accounts.ts'

/* What forms check before they send it. Apart from the endpoints, so that pages without such a form stay light. */

/** In cents; every amount stays below it. */
export const largestAmount = 10n ** 14n

/**
 * An empty text passes and counts as 0. Unreadable text also counts as 0 in the size check, so it
 * gets the format message alone. Both bounds are excluded: 999999999999.99 passes, 1000000000000
 * doesn't.
 */
export const Amount = z
  .string('请填写金额')
  .refine((text) => text === '' || parseAmount(text) !== undefined, '金额格式不正确，最多两位小数')
  .refine(
    (text) => (parseAmount(text) ?? 0n) < largestAmount && (parseAmount(text) ?? 0n) > -largestAmount,
    '金额过大，请检查',
  )

export const notNegative = (what: string) =>
  Amount.refine((typed) => (parseAmount(typed) ?? 0n) >= 0n, `${what}不能小于 0`)

export const ChosenId = z.uuid('请从列表中重新选择')

const AccountName = z.string('请填写科目名称').trim().min(2, '科目名称至少2个字符').max(50, '科目名称最多50个字符')
const AccountDescription = z.string().trim().max(500, '科目说明最多500个字符').nullish()

/**
 * Spaces are cut off before the length is measured, so three digits and a space are too short for
 * a code.
 */
export const NewAccount = z.object({
  code: z.string('请填写科目编码').trim().min(4, '科目编码至少4位').max(20, '科目编码最多20位'),
  name: AccountName,
  account_type: z.enum(valuesOf(AccountTypes), '请选择科目类型'),
  balance_direction: z.enum(valuesOf(BalanceDirections), '请选择余额方向'),
  parent_id: ChosenId.optional(),
  description: AccountDescription,
})
export type NewAccount = z.input<typeof NewAccount>

/**
 * Code, type, direction and parent aren't listed, so parsing drops them from a change.
 */
export const AccountChanges = z.object({
  name: AccountName.optional(),
  description: AccountDescription,
  is_active: z.boolean().optional(),
})
