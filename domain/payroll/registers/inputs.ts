/*
 * Builds the check for an entry out of its register's field list, for whatever kind of income.
 * Each field type has a schema that tidies the typed value and words its own refusal; incomeEntry
 * applies them in field order and collects the faults under the field names. When no field is at
 * fault, the register's faultIn compares fields with each other. Results are texts and booleans,
 * with '' for what was left empty.
 */
import { z } from 'zod'
import { ChosenId, notNegative } from '../../bookkeeping/inputs.ts'
import { isMasked, isRounded, plainNumber, roundedNumber } from '../../id-number.ts'
import { Day, Month, typedNumber } from '../../inputs.ts'
import { parseAmount, toCents, toDecimal } from '../../money.ts'
import { hasVisibleSigns } from '../../text.ts'
import { maskedNumber } from '../staff/inputs.ts'
import type { IncomeField, IncomeRegister, IncomeValues } from './register.ts'

const text = ({ label, longest = 100, isRequired }: IncomeField) =>
  z
    .string(`请填写${label}`)
    .trim()
    .max(longest, `${label}最多${longest}个字符`)
    .refine((typed) => !isRequired || hasVisibleSigns(typed), `请填写${label}`)

/**
 * The number is tidied before text checks it, so length and presence are judged without stray
 * spaces. Masked numbers are refused, as storing one would replace the real number by its
 * asterisks.
 */
const idNumber = (field: IncomeField) =>
  z
    .string(`请填写${field.label}`)
    .transform(plainNumber)
    .pipe(text(field))
    .refine((typed) => !isMasked(typed), maskedNumber)
    .refine((typed) => !isRounded(typed), roundedNumber)

/**
 * An empty text passes the test for zero, so a missing amount gets one message and not two.
 * Optional amounts stay ''; others are rewritten by way of cents, which gives equal sums one
 * spelling.
 */
const amount = ({ label, isRequired }: IncomeField, isAboveZero: boolean) =>
  notNegative(label)
    .refine((typed) => !isRequired || typed.trim() !== '', `请填写${label}`)
    .refine((typed) => !isAboveZero || typed === '' || parseAmount(typed) !== 0n, `${label}必须大于 0`)
    .transform((typed) => typed && toDecimal(toCents(typed)))

const decimals = ({ label, isRequired }: IncomeField) =>
  typedNumber(`请填写${label}`)
    .refine((typed) => !isRequired || typed !== '', `请填写${label}`)
    .refine((typed) => typed === '' || /^\d{1,9}(\.\d{1,2})?$/.test(typed), `${label}应为数字，最多两位小数`)

/**
 * Commas go only where they part groups of three: 1,200 becomes 1200, while 1,20 keeps its comma
 * and is refused.
 */
const whole = (field: IncomeField) =>
  typedNumber(`请填写${field.label}`)
    .transform((typed) => (/^\d{1,3}(,\d{3})+$/.test(typed) ? typed.replaceAll(',', '') : typed))
    .refine((typed) => /^\d{1,12}$/.test(typed), `${field.label}应为整数`)

const orNone = (schema: z.ZodType<string>, { isRequired }: IncomeField) =>
  isRequired ? schema : z.literal('').or(schema)

function schemaOf(field: IncomeField, { names }: IncomeRegister): z.ZodType<string | boolean> {
  const chosen = `请选择${field.label}`
  switch (field.type) {
    case 'idNumber':
      return idNumber(field)
    case 'amount':
      // Only the register's gross amount has to be above zero; other amounts, such as a cost, may
      // be 0.
      return amount(field, field.name === names.gross)
    case 'number':
      return decimals(field)
    case 'count':
      return whole(field)
    case 'day':
      return orNone(Day, field)
    case 'month':
      return orNone(Month, field)
    case 'year':
      return z.string(chosen).regex(/^[12]\d{3}$/, chosen)
    case 'choice':
      return z.enum((field.options ?? []).map(({ value }) => value) as [string, ...string[]], chosen)
    case 'employee':
      return z.uuid(chosen)
    case 'person':
      return orNone(ChosenId, field)
    case 'switch':
      return z.boolean()
    default:
      return text(field)
  }
}

/** "转让收入 (元)" is asked for as 转让收入. */
const plainLabel = ({ label, labelFor }: IncomeField, entry: IncomeValues): string =>
  (labelFor?.(entry) ?? label).replace(/ ?[（(].*$/, '')

export type TypedIncome = Record<string, unknown>

/** An entry as its register asks for it; a field that it isn't asked of stays empty. */
export function incomeEntry(register: IncomeRegister): z.ZodType<IncomeValues, TypedIncome> {
  // A file has a thousand entries, and making a schema takes longer than checking by it.
  const schemas = new Map<string, ReturnType<typeof schemaOf>>()
  const schemaFor = (field: IncomeField) => {
    // The label belongs to the key because the messages contain it and labelFor can change it from
    // entry to entry. By name alone, a later entry could be refused under another's label.
    const key = `${field.name} ${field.label}`
    const schema = schemas.get(key) ?? schemaOf(field, register)
    schemas.set(key, schema)
    return schema
  }
  return z.record(z.string(), z.unknown()).transform((typed, context) => {
    const values: Record<string, string | boolean> = {}
    const refuse = (name: string, message: string) => context.addIssue({ code: 'custom', path: [name], message })
    let isRight = true
    for (const asked of register.fields) {
      // Labels and isAskedOf see the values filled in so far, so a field that depends on another
      // must stand after it in the register.
      const field = { ...asked, label: plainLabel(asked, values) }
      const { name, type, isAskedOf } = field
      const empty = type === 'switch' ? false : ''
      values[name] = empty
      // A register without isAskedOf gives undefined here and the field is checked. On false,
      // whatever was typed is dropped.
      if (isAskedOf?.(values) === false) continue
      const checked = schemaFor(field).safeParse(typed[name] ?? empty)
      if (checked.success) values[name] = checked.data
      else refuse(name, checked.error.issues[0]?.message ?? `请检查${field.label}`)
      isRight &&= checked.success
    }
    // A false or undefined result becomes an empty pair, so nothing is refused.
    const [name, fault] = (isRight && register.faultIn?.(values)) || []
    if (name && fault) refuse(name, fault)
    // Issues added above make the parse fail, so half-filled values don't reach the caller as
    // data.
    return values
  })
}
