/*
 * Checks a drafted labour contract and collects the findings as sentences to show.
 * checkLaborContract looks up one minimum wage and hands it to the generators that compare pay;
 * each yields a message per finding, so that a user sees many at once. Errors make `ok` false,
 * warnings don't. The rules share monthlyPay and probationOf, which keeps pay and probation the
 * same thing throughout.
 */
import { type Day, isDay } from '../../dates.ts'
import { isIdNumber } from '../../id-number.ts'
import { formatAmount, shareOf } from '../../money.ts'
import type { LaborContractDraft } from './draft.ts'
import { minimumWageAt } from './minimum-wages.ts'
import { isRetired } from './retirement.ts'
import { probationCapMonths, wholeMonths } from './term.ts'

export interface LaborContractValidation {
  ok: boolean
  errors: string[]
  warnings: string[]
}

/** What is agreed for a month of work, all parts of it. */
export const monthlyPay = ({ base_salary = 0n, performance_salary = 0n }: LaborContractDraft): bigint =>
  base_salary + performance_salary

/** Somebody who is taken on for a piece of work is never on probation. */
export const probationOf = ({ contract_type, probation_months }: LaborContractDraft): number =>
  contract_type === 'project_based' ? 0 : probation_months

const needed = {
  employer_name: '甲方名称',
  employee_name: '乙方姓名',
  position: '岗位名称',
  work_location: '工作地点',
} as const

const isWhole = (number: number, least: number, most: number) =>
  Number.isInteger(number) && number >= least && number <= most

function* termErrors(draft: LaborContractDraft) {
  const { contract_type, start_date: start, end_date: end } = draft
  const isFixed = contract_type === 'fixed_term'
  if (!isDay(start)) yield '请填写合同开始日期'
  if (isFixed && !isDay(end)) yield '请填写合同结束日期'
  // Guards both the comparison and wholeMonths from texts that are no days. Valid days compare as
  // text in the order of time.
  const hasTerm = isFixed && isDay(start) && isDay(end)
  if (hasTerm && end < start) yield '合同结束日期不能早于开始日期'
  const months = probationOf(draft)
  // Without a usable fixed term the cap is asked for with undefined. An end on the day before the
  // start counts 0 months and a cap of 0, so a probation is then refused as well.
  const cap = probationCapMonths(hasTerm ? wholeMonths(start, end) : undefined)
  if (!isWhole(months, 0, 12)) yield '试用期应为整月数'
  else if (months > cap)
    yield cap === 0
      ? '合同期限不满三个月的，不得约定试用期（《劳动合同法》第十九条）'
      : `试用期 ${months} 个月超过法定上限 ${cap} 个月（《劳动合同法》第十九条）`
}

function* payErrors(draft: LaborContractDraft, minimum: bigint | undefined) {
  const { base_salary = 0n, performance_salary = 0n, salary_day, probation_salary } = draft
  const agreed = monthlyPay(draft)
  if (base_salary <= 0n) yield '请填写基本工资'
  if (performance_salary < 0n) yield '绩效工资不能为负数'
  if (!isWhole(salary_day, 1, 31)) yield '每月发薪日应为 1 至 31 日'
  // A place without a known minimum is never too low, so the 0n in the text below doesn't get
  // shown.
  const isTooLow = (pay: bigint) => minimum !== undefined && pay < minimum
  const lowest = `工作所在地的最低工资 ${formatAmount(minimum ?? 0n)}`
  // Skipped while the base salary is missing, which has its own error above.
  if (base_salary > 0n && isTooLow(agreed)) yield `月工资低于${lowest}`
  if (probationOf(draft) === 0 || probation_salary === undefined) return
  if (probation_salary < shareOf(agreed, '0.8'))
    yield `试用期工资不得低于约定工资的 80%，即 ${formatAmount(shareOf(agreed, '0.8'))}（《劳动合同法实施条例》第十五条）`
  // Needed besides the 80%: of an agreed 3,000.00 that is 2,400.00, still under a minimum of
  // 2,660.00.
  if (isTooLow(probation_salary)) yield `试用期工资低于${lowest}`
}

function* clauseErrors(draft: LaborContractDraft) {
  if (draft.has_non_compete) {
    // The draft's default of 0 is out of range, so a clause switched on without a term is refused.
    if (!isWhole(draft.non_compete_months, 1, 24)) yield '竞业限制期限应为 1 至 24 个月（《劳动合同法》第二十四条）'
    if ((draft.non_compete_compensation ?? 0n) < 0n) yield '每月补偿金不能为负数'
  }
  if (draft.has_training_bond) {
    if ((draft.training_amount ?? 0n) <= 0n) yield '请填写培训金额'
    if (!isWhole(draft.service_years, 1, 50)) yield '服务期应为整年数，至少一年'
  }
}

const stated = {
  employer_legal_rep: '法定代表人',
  employer_address: '甲方地址',
  employee_id_card: '身份证号',
  employee_address: '乙方地址',
} as const

function* partyWarnings(draft: LaborContractDraft, today: Day) {
  const missing = Object.entries(stated).filter(([field]) => !draft[field as keyof typeof stated])
  if (missing.length > 0)
    yield `${missing.map(([, label]) => label).join('、')}是劳动合同应当载明的内容（《劳动合同法》第十七条），未填写的请在签署前补上`
  const { employee_id_card: number, start_date: start } = draft
  if (!number) return
  if (!isIdNumber(number, today)) yield '身份证号有误，请核对'
  // Age is judged on the contract's first day, or today while that day isn't valid.
  const retired = isRetired(number, isDay(start) ? start : today)
  // Has to come before the plain test, since the text 'maybe' is truthy too.
  if (retired === 'maybe')
    yield '乙方如属原法定退休年龄为五十周岁的女职工，则已达到法定退休年龄，应签订书面用工协议，而不是劳动合同'
  else if (retired)
    yield '乙方已达到法定退休年龄，应签订书面用工协议，而不是劳动合同（《超龄劳动者基本权益保障暂行规定》第六条）'
}

function* clauseWarnings(draft: LaborContractDraft, minimum: bigint | undefined) {
  if (!draft.has_non_compete) return
  yield '竞业限制只对高级管理人员、高级技术人员和其他知悉商业秘密的人员有效，请确认乙方属于这些人员'
  const { non_compete_compensation: paid, non_compete_months: months } = draft
  if (paid === undefined) {
    yield '未填写竞业限制补偿，合同将写明按乙方离职前十二个月平均工资的 30% 支付'
    return
  }
  // With 10,000 a month, 12 months call for 3,000 and 13 months for 5,000.
  const share = months > 12 ? '0.5' : '0.3'
  if (paid < shareOf(monthlyPay(draft), share))
    yield `竞业限制补偿低于月工资的 ${months > 12 ? 50 : 30}%，低于主管部门的指引，可能被要求补足`
  if (minimum !== undefined && paid < minimum) yield '竞业限制补偿不得低于当地最低工资标准'
}

/**
 * The plus binds first: the free text counts only when province and city are both empty.
 */
const placeOfWork = ({ province, city, work_location }: LaborContractDraft): string => province + city || work_location

/** What the law forbids, and what whoever signs should know. Fields that the chosen type doesn't have don't count. */
export function checkLaborContract(draft: LaborContractDraft, today: Day): LaborContractValidation {
  // Taken as of today, even if the contract starts later. Undefined for an unknown place, which
  // turns off the comparisons with it.
  const minimum = minimumWageAt(placeOfWork(draft), today)?.monthly
  const errors = [
    ...Object.entries(needed).flatMap(([field, label]) =>
      draft[field as keyof typeof needed] ? [] : [`请填写${label}`],
    ),
    ...termErrors(draft),
    ...payErrors(draft, minimum),
    ...clauseErrors(draft),
  ]
  return {
    ok: errors.length === 0,
    errors,
    warnings: [...partyWarnings(draft, today), ...clauseWarnings(draft, minimum)],
  }
}
