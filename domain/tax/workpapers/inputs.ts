/*
 * Checks and normalizes what is typed for workpapers and their evidence. Each jurisdiction has
 * three schemas: the typed figures, a form schema that adds the fixed or derived fields to them,
 * and a `New…` schema that the endpoints take as their body. What a form schema puts out has to
 * pass the matching `New…` schema, so a field added to one belongs in the other. Normalizing runs
 * before the pattern checks, so spelling variants are accepted and put out in one form.
 */
import { z } from 'zod'
import { Amount } from '../../bookkeeping/inputs.ts'
import { yearOf } from '../../dates.ts'
import { Day } from '../../inputs.ts'
import { type Option, valuesOf } from '../../options.ts'
import { incomeYear, TwoTierElections, WorkpaperKinds, yearOfAssessment } from './kinds.ts'

/* What the forms check before they send it. */

/** Also below zero: a loss. */
const Figure = Amount.refine((text) => text.trim() !== '', '请填写金额')

/** A slip of the keys would stay: no form corrects a workpaper. */
const PeriodEnd = Day.refine((day) => yearOf(day) >= 2000 && yearOf(day) < 2100, '请核对账目期末的年份')

/**
 * Brings variants to one spelling before the check: " 2025/26 " becomes "2025-26", and NFKC turns
 * full-width digits and hyphens into plain ones. `overwrite` keeps the type a string, and the
 * checks after it see the new text.
 */
const YearOfAssessment = z
  .string('请填写课税年度')
  .overwrite((text) =>
    text
      .normalize('NFKC')
      .trim()
      .replace(/\s*[/–—]\s*/, '-'),
  )
  .refine((text) => {
    // No match yields an empty array, so `year` is undefined and the text is refused. The
    // remainder carries the turn of a century: for "2099-00", 2100 % 100 is 0, which equals 00.
    const [, year, next] = /^(\d{4})-(\d{2})$/.exec(text) ?? []
    return year !== undefined && (Number(year) + 1) % 100 === Number(next)
  }, '课税年度请写成两个相连的年份，例如 2025-26')

/**
 * Kept as a plain shape so that `HkFigures` and `NewHkWorkpaper` share the fields; each of them
 * has to add the `areYearsNear` check for itself.
 */
const hkShape = {
  year_of_assessment: YearOfAssessment,
  accounts_period_end: PeriodEnd,
  profit_before_tax_hkd: Figure,
  tax_adjustments_hkd: Figure,
  assessable_profits_or_adjusted_loss_hkd: Figure,
  loss_brought_forward_hkd: Figure,
  two_tier_election: z.enum(valuesOf(TwoTierElections), '请选择两级制选举'),
}

/** A company that begins, ends or moves its year may be assessed on accounts of the year beside. */
const areYearsNear = ({
  year_of_assessment: year,
  accounts_period_end: end,
}: { [key in keyof typeof hkShape]?: string }) =>
  Math.abs(Number(year?.slice(0, 4)) - Number(yearOfAssessment(end ?? '').slice(0, 4))) <= 1
/**
 * The path puts the message at the year field, though the check compares two fields.
 */
const farYears = { path: ['year_of_assessment'], message: '课税年度与账目期末相差过大，请核对' }

export const HkFigures = z.object(hkShape).refine(areYearsNear, farYears)

/** What was typed, with what holds for all workpapers of the page. */
export const HkWorkpaperForm = HkFigures.transform((figures) => ({
  ...figures,
  foreign_currency_conversion: { accounts_currency: 'HKD' as const },
}))

/**
 * Demands the conversion field that `HkWorkpaperForm` adds, and only HKD passes.
 */
export const NewHkWorkpaper = z
  .object({ ...hkShape, foreign_currency_conversion: z.object({ accounts_currency: z.literal('HKD') }) })
  .refine(areYearsNear, farYears)

export const MoFigures = z.object({
  accounts_period_end: PeriodEnd,
  accounting_profit_mop: Figure,
  tax_adjustments_mop: Figure,
  taxable_income_mop: Figure,
  macau_address_reference: z
    .string('请填写澳门地址核验说明')
    .trim()
    .min(1, '请填写澳门地址核验说明')
    .max(500, '澳门地址核验说明最多500个字符'),
})

/**
 * The income year is not typed but taken from the period end, by the same function that
 * `NewMoWorkpaper` checks it with.
 */
export const MoWorkpaperForm = MoFigures.transform((figures) => ({
  ...figures,
  income_year: incomeYear(figures.accounts_period_end),
  tax_group: 'A' as const,
  group_a_declaration_affirmed: true as const,
  special_regime: 'not_applicable' as const,
}))

/**
 * For accounts that end on 2026-12-31 the income year 2026 passes and 2025 is refused.
 */
export const NewMoWorkpaper = MoFigures.extend({
  income_year: z.number().int(),
  tax_group: z.literal('A'),
  group_a_declaration_affirmed: z.literal(true),
  special_regime: z.literal('not_applicable'),
}).refine(({ income_year, accounts_period_end }) => income_year === incomeYear(accounts_period_end), {
  path: ['income_year'],
  message: '收益年度必须是账目期末所在的年份',
})

/**
 * The role is a refined string and not an enum, so both jurisdictions get the same output type. A
 * hash may be pasted with spaces, line breaks or capitals: these are evened out before the pattern
 * asks for exactly 64 hexadecimal digits.
 */
const evidenceOf = (roles: readonly Option[]) =>
  z.object({
    evidence_role: z.string('请选择证据角色').refine((role) => valuesOf(roles).includes(role), '请选择证据角色'),
    source_type: z.literal('manual_reference'),
    source_reference: z.string('请填写来源').trim().min(1, '请填写来源').max(500, '来源最多500个字符'),
    content_sha256: z
      .string('请填写 SHA-256 哈希')
      .overwrite((text) => text.normalize('NFKC').replace(/\s/g, '').toLowerCase())
      .regex(/^[0-9a-f]{64}$/, 'SHA-256 哈希由 64 位十六进制字符组成，请完整粘贴'),
    retention_until: Day,
  })
export const NewHkEvidence = evidenceOf(WorkpaperKinds.hk_profits_tax.evidenceRoles)
export const NewMoEvidence = evidenceOf(WorkpaperKinds.mo_complementary_tax.evidenceRoles)
export type NewWorkpaperEvidence = z.output<typeof NewHkEvidence>
