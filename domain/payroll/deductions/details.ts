/*
 * Defines the details that a tax deduction can carry, the choices offered for them, and which of
 * them belong to which type. One schema with every field optional serves all types, so parsing
 * alone doesn't tie a detail to its type. detailsFor does that afterwards by a table, and
 * openDetails cuts the same object down to what reveals nothing private.
 */
import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { isDay } from '../../dates.ts'
import { type Option, valuesOf } from '../../options.ts'
import type { DeductionType } from './types.ts'

/**
 * Values are strings for the form's options, but numberOf parses them to numbers, so the rules
 * compare share_ratio with 50 and not with '50'.
 */
export const ShareRatios = [
  { value: '100', label: '100%（本人全额扣除）' },
  { value: '50', label: '50%（与配偶各扣50%）' },
] as const satisfies Option[]

export const EducationStages = [
  { value: 'preschool', label: '学前教育（3岁-小学前）' },
  { value: 'primary', label: '小学' },
  { value: 'junior_high', label: '初中' },
  { value: 'senior_high', label: '高中' },
  { value: 'vocational', label: '中等职业教育' },
  { value: 'college', label: '大专' },
  { value: 'undergraduate', label: '本科' },
  { value: 'master', label: '硕士' },
  { value: 'phd', label: '博士' },
] as const satisfies Option[]

/**
 * The amount and the last month of continuing education both hang on these two values.
 */
export const FurtherEducation = [
  { value: 'degree', label: '学历（学位）继续教育' },
  { value: 'certificate', label: '职业资格继续教育' },
] as const satisfies Option[]

export const PatientRelations = [
  { value: 'self', label: '本人' },
  { value: 'spouse', label: '配偶' },
  { value: 'child', label: '未成年子女' },
] as const satisfies Option[]

/**
 * The values must stay 1, 2 and 3 in this order: fixedAmounts uses the tier less one as an index
 * into its list of rents.
 */
export const CityTiers = [
  { value: '1', label: '直辖市、省会城市、计划单列市' },
  { value: '2', label: '户籍人口超100万城市' },
  { value: '3', label: '户籍人口不超100万城市' },
] as const satisfies Option[]

/**
 * Trimming comes first, so spaces around the text don't count towards the hundred.
 */
const Text = z.string().trim().max(100, '最多100个字符')
/**
 * An emptied date field is valid here; picked drops the empty string later.
 */
const DetailDay = z.string().refine((day) => day === '' || isDay(day), '请选择有效的日期')
/**
 * Coerces before it compares, so '50' and 50 both give the number 50. An empty string becomes 0,
 * which is no option, and gets the message.
 */
const numberOf = (options: readonly Option[], message: string) =>
  z.coerce
    .number<string | number>(message)
    .refine((number) => options.some(({ value }) => value === String(number)), message)

/** What decides the amount and the months of a deduction. Each type has some of it. */
export const DeductionDetails = z
  .object({
    infant_name: Text,
    birth_date: DetailDay,
    child_name: Text,
    education_stage: z.enum(valuesOf(EducationStages), '请选择教育阶段'),
    share_ratio: numberOf(ShareRatios, '请选择扣除比例'),
    edu_type: z.enum(valuesOf(FurtherEducation), '请选择教育类型'),
    cert_name: Text,
    patient_name: Text,
    relationship: z.enum(valuesOf(PatientRelations), '请选择与纳税人的关系'),
    annual_amount: z.coerce.string<string | number>().pipe(Amount),
    bank_name: Text,
    loan_contract_no: Text,
    first_repayment_date: DetailDay,
    city: Text,
    city_tier: numberOf(CityTiers, '请选择城市等级'),
    lease_start: DetailDay,
    lease_end: DetailDay,
    parent_name: Text,
    is_only_child: z.boolean(),
  })
  .partial()
/**
 * Shares its name with the schema and describes the parsed result, where ratio and tier are
 * already numbers.
 */
export type DeductionDetails = z.output<typeof DeductionDetails>

/**
 * The satisfies clause makes a new deduction type without an entry, or a misspelt detail, fail to
 * compile.
 */
const detailsOfType = {
  infant_care: ['infant_name', 'birth_date', 'share_ratio'],
  children_education: ['child_name', 'education_stage', 'share_ratio'],
  continuing_education: ['edu_type', 'cert_name'],
  serious_illness: ['patient_name', 'relationship', 'annual_amount'],
  housing_loan: ['bank_name', 'loan_contract_no', 'first_repayment_date'],
  housing_rent: ['city', 'city_tier', 'lease_start', 'lease_end'],
  elderly_support: ['parent_name', 'is_only_child'],
} as const satisfies Record<DeductionType, (keyof DeductionDetails)[]>

/** Those that say nothing of other people, of an illness or of a contract. */
const open: readonly string[] = [
  'share_ratio',
  'edu_type',
  'city',
  'city_tier',
  'is_only_child',
] satisfies (keyof DeductionDetails)[]

/**
 * Builds a new object and leaves out empty strings as well as unwanted names. Only '' is dropped,
 * so is_only_child: false survives.
 */
const picked = (details: DeductionDetails, isWanted: (name: string) => boolean): DeductionDetails =>
  Object.fromEntries(Object.entries(details).filter(([name, value]) => isWanted(name) && value !== ''))

/** Without what was typed under another type. */
export const detailsFor = (type: DeductionType, details: DeductionDetails): DeductionDetails =>
  picked(details, (name) => (detailsOfType[type] as readonly string[]).includes(name))

/**
 * Goes by name and not by type: support of a parent keeps is_only_child and loses parent_name.
 */
export const openDetails = (details: DeductionDetails): DeductionDetails =>
  picked(details, (name) => open.includes(name))
