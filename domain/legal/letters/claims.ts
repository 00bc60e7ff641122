import { addDays, addMonths, type Day } from '../../dates.ts'
import { type Cents, formatAmount, portionOf, smaller } from '../../money.ts'

const yuan = (amount: number): Cents => BigInt(amount) * 100n

type Slice = readonly [from: number, perMille: number]

/** Each rate counts for its own part of the amount. */
const inSlices = (amount: Cents, slices: readonly Slice[]): Cents =>
  slices.reduce((fee, [from, perMille], index) => {
    const next = slices[index + 1]
    const part = (next ? smaller(amount, yuan(next[0])) : amount) - yuan(from)
    return part > 0n ? fee + portionOf(part, String(perMille), '1000') : fee
  }, 0n)

const courtSlices: readonly Slice[] = [
  [10_000, 25],
  [100_000, 20],
  [200_000, 15],
  [500_000, 10],
  [1_000_000, 9],
  [2_000_000, 8],
  [5_000_000, 7],
  [10_000_000, 6],
  [20_000_000, 5],
]

/** For a claim of this amount, in the ordinary procedure. */
export const courtFee = (claim: Cents): Cents => yuan(50) + inSlices(claim, courtSlices)

/** For having the debtor's assets frozen. */
export const freezingFee = (claim: Cents): Cents =>
  smaller(
    yuan(30) +
      inSlices(claim, [
        [1000, 10],
        [100_000, 5],
      ]),
    yuan(5000),
  )

const yearsOfLimitation = 3

/** The last day on which a claim can be brought to court that was due, or last demanded, on this one. */
export const limitationAfter = (day: Day): Day => addMonths(day, yearsOfLimitation * 12)

/** What a letter tells of the day on which the debt was due. */
interface DueDays {
  due_date?: Day | undefined
  last_due_date?: Day | undefined
  interest_start_date?: Day | undefined
}

const isInInstalments = ({ due_date: due, last_due_date: last }: DueDays): boolean =>
  last !== undefined && (due === undefined || last > due)

/** The last day for going to court, where nobody has demanded the debt before. Interest begins after the due day. */
export function limitationOfDebt(debt: DueDays): Day | undefined {
  const { due_date, last_due_date, interest_start_date: start } = debt
  const day = isInInstalments(debt) ? last_due_date : (due_date ?? (start && addDays(start, -1)))
  return day && limitationAfter(day)
}

export interface LegalPathAdvice {
  recommendation: { title: string; description: string; cost: string }
  limitation_info: { reminder: string }
}

/** From here on debtors rarely pay without a fight, so that their assets come first. */
const largeClaim = yuan(500_000)

function recommendationFor(claim: Cents): LegalPathAdvice['recommendation'] {
  const fee = courtFee(claim)
  const [order, simple] = [portionOf(fee, '1', '3'), portionOf(fee, '1', '2')].map((part) => formatAmount(part))
  const suit = `案件受理费 ${formatAmount(fee)}，适用简易程序的减半为 ${simple}`
  if (claim < largeClaim)
    return {
      title: '申请支付令',
      description:
        '金额确定、对方没有抗辩时最快：法院受理后十五日内发出，对方应在收到后十五日内付款或者提出异议。提出异议的，可以起诉；金额较小、事实清楚的适用小额诉讼，一审终审。',
      cost: `支付令申请费 ${order}；起诉的，${suit}。由败诉方承担`,
    }
  return {
    title: '起诉并申请财产保全',
    description:
      '金额较大，先申请冻结对方财产，避免胜诉后无法执行。对方对欠款没有争议的，也可以先申请支付令，费用更低。',
    cost: `${suit}；财产保全申请费 ${formatAmount(freezingFee(claim))}；支付令申请费 ${order}。由败诉方承担`,
  }
}

function limitationReminder(debt: DueDays, today: Day): string {
  const end = limitationOfDebt(debt)
  if (!end)
    return '诉讼时效为三年，自还款期限届满起计算。时效届满前送达催款函的，自送达之日起重新计算；已经届满的，催款函不能使其恢复。'
  const basis = isInInstalments(debt)
    ? '同一笔债务分期付款的，自最后一期到期之日起计算（民法典第一百八十九条）'
    : `按${debt.due_date ? '应付款日' : '利息起算日'}推算`
  if (end < today)
    return `${basis}，诉讼时效已于 ${end} 届满，催款函不能使其恢复；对方书面同意还款或者部分还款的除外。请核对最后一次催款或者还款的日期。`
  return `${basis}，诉讼时效至 ${end}；在此之前送达催款函的，自送达之日起重新计算三年。`
}

/** How a debt of this amount is best enforced, by the law of the mainland. */
export const legalPathFor = (claim: Cents, debt: DueDays, today: Day): LegalPathAdvice => ({
  recommendation: recommendationFor(claim),
  limitation_info: { reminder: limitationReminder(debt, today) },
})
