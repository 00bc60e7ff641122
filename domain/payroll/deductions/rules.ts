/*
 * Holds the legal limits on a deduction: its monthly amount and the months in which it may run.
 * faultIn checks the yearly illness amount, then the monthly amount, then the dates, and returns
 * the first fault with the path of its field. termOf works out the legal period for both
 * termFault, which tests the start, and lastDayOf, which finds the end. Amounts are yuan as text
 * and are compared in cents.
 */
import { addMonths, type Day, lastOfMonth, monthOf, yearOf } from '../../dates.ts'
import { toCents } from '../../money.ts'
import type { DeductionDetails } from './details.ts'
import { type DeductionType, EmployeeTaxDeductionTypeLabels } from './types.ts'

/** In yuan a month, before any detail is known. */
export const deductionStandardAmounts: Record<DeductionType, string> = {
  infant_care: '2000',
  children_education: '2000',
  continuing_education: '400',
  serious_illness: '0',
  housing_loan: '1000',
  housing_rent: '1500',
  elderly_support: '3000',
}

/**
 * These are texts only, so a change to the amounts or periods below has to be repeated here by
 * hand.
 */
export const DeductionPolicyNotes: Record<DeductionType, string> = {
  infant_care: '3岁以下婴幼儿，每个婴幼儿每月2000元',
  children_education: '3岁-博士阶段，每个子女每月2000元',
  continuing_education: '学历教育400元/月，职业资格3600元/年',
  serious_illness: '年度超15000元部分，最高80000元（仅年度汇算）',
  housing_loan: '首套房贷，每月1000元，最长240个月',
  housing_rent: '按城市等级，800-1500元/月',
  elderly_support: '独生子女3000元/月，非独生分摊不超1500元/月',
}

/**
 * Only a share of exactly 50 halves the amount; a missing share counts as the whole.
 */
const ofChild = ({ share_ratio }: DeductionDetails) => (share_ratio === 50 ? '1000' : '2000')

/** The monthly amount that the details fix, where they do. */
const fixedAmounts: Record<DeductionType, (details: DeductionDetails) => string | undefined> = {
  infant_care: ofChild,
  children_education: ofChild,
  // A certificate's 3600 yuan a year are spread over twelve months, which gives 300.
  continuing_education: ({ edu_type }) => edu_type && { degree: '400', certificate: '300' }[edu_type],
  serious_illness: () => '0',
  housing_loan: () => '1000',
  // Tier 2 reads index 1, which is 1100. Without a tier the index is NaN and the result undefined.
  housing_rent: ({ city_tier }) => ['1500', '1100', '800'][Number(city_tier) - 1],
  elderly_support: ({ is_only_child }) => (is_only_child ? '3000' : undefined),
}
/**
 * Undefined means that the details leave the amount open, not that it is zero.
 */
export const fixedAmount = (type: DeductionType, details: DeductionDetails): string | undefined =>
  fixedAmounts[type](details)

export interface Deduction {
  deduction_type: DeductionType
  monthly_amount: string
  details: DeductionDetails
  start_date: Day
  end_date: Day | null
}

interface Term {
  /** From when to when the law grants it; either may be open. */
  first?: Day | undefined
  last?: Day | undefined
  /**
   * Stands between the type's label and the closing words in termFault's message, so it has to
   * read on from the one to the other.
   */
  rule: string
}

/**
 * Gives undefined where no period applies: for illness, for the support of parents, and for an
 * infant whose birth date isn't known.
 */
function termOf({ deduction_type: type, details, start_date: start }: Omit<Deduction, 'end_date'>): Term | undefined {
  const { birth_date: birth, first_repayment_date: repayment = start, lease_start, lease_end } = details
  // The month of birth is the first of 36, so the last is 35 months on: born in May 2024, covered
  // through April 2027.
  if (type === 'infant_care' && birth)
    return { first: birth, last: addMonths(birth, 35), rule: '从出生当月到满3岁的前一个月' }
  // Anything but a certificate counts as study towards a degree.
  if (type === 'continuing_education')
    return details.edu_type === 'certificate'
      ? { last: `${yearOf(start)}-12-31`, rule: '只在取得证书的当年' }
      : { last: addMonths(start, 47), rule: '最长48个月' }
  if (type === 'housing_loan')
    return { first: repayment, last: addMonths(repayment, 239), rule: '从首次还款当月起，最长240个月' }
  if (type === 'housing_rent') return { first: lease_start, last: lease_end, rule: '从租赁开始当月到结束当月' }
  return undefined
}

/** The last day on which it counts: the one that was entered, or an earlier one by law. */
export function lastDayOf(deduction: Deduction): Day | null {
  // The legal end is stretched to the end of its month, because a deduction counts by whole
  // months.
  const last = termOf(deduction)?.last
  const days = [deduction.end_date, last ? lastOfMonth(last) : null].filter((day) => day !== null)
  // Days are ISO text, so sorting puts the earliest first. With neither an entered nor a legal end
  // the list is empty and the result null.
  return days.sort()[0] ?? null
}

export interface Fault {
  path: string[]
  message: string
}

function amountFault({ deduction_type: type, monthly_amount, details }: Deduction): Fault | undefined {
  // The two missing choices are caught first, so that the message points at the choice and not at
  // the amount.
  if (type === 'continuing_education' && !details.edu_type)
    return { path: ['details', 'edu_type'], message: '请选择教育类型，扣除金额由它决定' }
  if (type === 'housing_rent' && !details.city_tier)
    return { path: ['details', 'city_tier'], message: '请选择城市等级，扣除金额由它决定' }
  const path = ['monthly_amount']
  const amount = toCents(monthly_amount || '0')
  const fixed = fixedAmount(type, details)
  // Past the checks above, only support of parents by someone not marked as an only child gets
  // here. The limit is 1500 yuan in cents.
  if (fixed === undefined)
    return amount > 0n && amount <= 150_000n
      ? undefined
      : { path, message: '非独生子女每月分摊金额应大于0，且不超过1500元；独生子女请打开“独生子女”' }
  // Two who each bought a home before they married may take half each.
  if (amount === toCents(fixed) || (type === 'housing_loan' && amount === 50_000n)) return undefined
  const label = EmployeeTaxDeductionTypeLabels[type]
  return { path, message: `按填写的信息，${label}每月应扣除${fixed}元，请核对金额和扣除信息` }
}

function termFault(deduction: Deduction): Fault | undefined {
  const { deduction_type: type, start_date: start, end_date: end } = deduction
  if (end !== null && end < start) return { path: ['end_date'], message: '结束日期不能早于起始日期，请重新选择' }
  const term = termOf(deduction)
  // Months are compared, not days: a child born on the 20th may be claimed from the 1st of that
  // month. An open side sets no limit.
  const isOutside =
    term && ((term.first && monthOf(start) < monthOf(term.first)) || (term.last && monthOf(start) > monthOf(term.last)))
  if (!isOutside) return undefined
  return {
    path: ['start_date'],
    message: `${EmployeeTaxDeductionTypeLabels[type]}${term.rule}可以扣除，请核对起始日期和扣除信息`,
  }
}

/** What the law says against a deduction by itself. */
export function faultIn(deduction: Deduction): Fault | undefined {
  // Checked whatever the type; a missing amount counts as zero. The upper limit is 80000 yuan in
  // cents.
  const ofYear = toCents(deduction.details.annual_amount || '0')
  if (ofYear < 0n || ofYear > 8_000_000n)
    return { path: ['details', 'annual_amount'], message: '大病医疗每年可扣除0至80000元，请重新填写' }
  return amountFault(deduction) ?? termFault(deduction)
}
