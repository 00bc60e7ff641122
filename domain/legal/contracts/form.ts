/*
 * Turns a contract typed as text into a checked draft, and a draft back into form text.
 * `contractProblems` reads the fields and gathers what is wrong, each with its path, and
 * `planProblems` adds the payments and their sums. Only when that list is empty does `draftOf`
 * build the draft, leaving out empty optional fields. `validateContractForm` and the schema
 * `FilledContractForm` share both steps, so a rule added to `contractProblems` reaches both.
 * `contractFormFromDraft` and `rowsOf` go the other way.
 */
import { z } from 'zod'
import { largestAmount } from '../../bookkeeping/inputs.ts'
import { type Day, isDay } from '../../dates.ts'
import { type FormStart, inOrder } from '../../inputs.ts'
import { absolute, type Cents, parseAmount, sumOf, toDecimal } from '../../money.ts'
import { type ContractType, ContractTypes, noticeProblem, usualAlertDays, usualNoticeDays } from './catalogues.ts'
import { ContractAttachmentDraft, type ContractDraft } from './draft.ts'
import type { PaymentNode } from './obligations.ts'

/**
 * Limits nothing but the length, so half-typed text still fits the form; whether it is a number or
 * a day is settled in `contractProblems`.
 */
const typed = z.string().max(2000, '内容过长，请缩短')

/** A payment as it is typed. */
export const PaymentPlanRow = z.object({
  /** Of the duty that it stands for, where there is one already. */
  obligationId: z.string().optional(),
  label: typed,
  percentage: typed,
  amount: typed,
  expectedDate: typed,
  direction: z.enum(['receivable', 'payable']),
  /** Has no field; what was read from a file is passed on. */
  terms: typed.optional(),
})
export type PaymentPlanRow = z.input<typeof PaymentPlanRow>

/** A contract as people type it; numbers and days are read when it is checked. */
const ContractFields = z.object({
  draftId: z.string(),
  title: typed,
  contractNumber: typed,
  contractType: z.enum(ContractTypes),
  partyA: typed,
  counterpartyName: typed,
  counterpartyPartnerId: typed,
  counterpartyCreditCode: typed,
  counterpartyContact: typed,
  counterpartyPhone: typed,
  contractSubject: typed,
  amount: typed,
  currency: typed,
  signedDate: typed,
  startDate: typed,
  endDate: typed,
  autoRenewal: z.boolean(),
  renewalNoticeDays: typed,
  alertDays: z.array(z.number()),
  status: z.enum(['active', 'draft']),
  remark: typed,
  paymentPlan: z.array(PaymentPlanRow),
  attachment: ContractAttachmentDraft.optional(),
  extraction: z
    .object({ sourceKind: z.enum(['file', 'text']), confidence: z.number(), warnings: z.array(z.string()) })
    .optional(),
})
export type ContractForm = z.input<typeof ContractFields>

/** As the form and the assistant's plans name them. */
export const ContractFormLabels = {
  title: '合同名称',
  contractNumber: '合同编号',
  contractType: '合同类型',
  status: '状态',
  partyA: '本方名称',
  counterpartyPartnerId: '客户或供应商档案',
  counterpartyName: '对方名称',
  counterpartyCreditCode: '统一社会信用代码',
  counterpartyContact: '联系人',
  counterpartyPhone: '联系方式',
  contractSubject: '合同标的',
  amount: '合同总金额',
  currency: '币种',
  signedDate: '签署日期',
  startDate: '开始日期',
  endDate: '结束日期',
  autoRenewal: '自动续约',
  alertDays: '到期提醒',
  paymentPlan: '付款计划',
  attachment: '合同原件',
  remark: '备注',
} as const satisfies Partial<Record<keyof ContractForm, string>>

/**
 * The alert days are copied so that edits to one form can't reach the shared `usualAlertDays`. The
 * notice becomes text because number fields hold what is typed.
 */
export const defaultContractForm = (draftId: string, partyA = '', currency = 'CNY'): FormStart<ContractForm> => ({
  draftId,
  title: '',
  contractNumber: '',
  contractType: 'other',
  partyA,
  counterpartyName: '',
  counterpartyPartnerId: '',
  counterpartyCreditCode: '',
  counterpartyContact: '',
  counterpartyPhone: '',
  contractSubject: '',
  amount: '',
  currency,
  signedDate: '',
  startDate: '',
  endDate: '',
  autoRenewal: false,
  renewalNoticeDays: String(usualNoticeDays),
  alertDays: [...usualAlertDays],
  status: 'active',
  remark: '',
  paymentPlan: [],
  attachment: undefined,
  extraction: undefined,
})

/**
 * Only sales contracts start out receivable. A new row has no `obligationId`, as it stands for no
 * duty yet.
 */
export const newPaymentPlanRow = (type: ContractType, today: Day): PaymentPlanRow => ({
  label: '',
  percentage: '',
  amount: '',
  expectedDate: today,
  direction: type === 'sales' ? 'receivable' : 'payable',
})

/** What is wrong, and in which field. */
export interface Problem {
  /**
   * For a payment the path goes on with the row's index from 0 and its field; for a sum it ends at
   * `paymentPlan`.
   */
  path: (string | number)[]
  message: string
}

/**
 * Gives undefined for unreadable text, for negative amounts and from `largestAmount` upwards, so
 * callers need one test for all three. Zero passes.
 */
const readAmount = (text: string): Cents | undefined => {
  const cents = parseAmount(text)
  return cents !== undefined && cents >= 0n && cents < largestAmount ? cents : undefined
}
/** Undefined for an empty field, NaN for what is no number. */
export const readNumber = (text: string): number | undefined => {
  // NFKC makes full-width digits and points plain but leaves the ideographic full stop, hence the
  // replacement: ３０。５ is read as 30.5.
  const plain = text.normalize('NFKC').replace('。', '.').trim()
  // Empty text is caught first because `Number('')` is 0, which would make an empty field look
  // filled in.
  return plain ? Number(plain) : undefined
}
/**
 * NaN fails both comparisons, so unreadable text is refused just like 0 or 101, while an empty
 * share is fine.
 */
const isShare = (share: number | undefined) => share === undefined || (share > 0 && share <= 100)

type Planned = Pick<ContractForm, 'amount' | 'paymentPlan'>

/** Of the payments alone, and of what they add up to. */
export function planProblems({ amount: total, paymentPlan: plan }: Planned): Problem[] {
  // The path counts rows from 0 and the message from 1: a wrong amount in the second row stands at
  // `paymentPlan`, 1, `amount` and is told as 第 2 个.
  const ofRows = plan.flatMap((row, place): Problem[] => {
    const name = `第 ${place + 1} 个付款节点`
    const day = row.expectedDate.trim()
    // All rules run for each row, so one row can report several problems, in this order. An empty
    // day is told of as missing and not as malformed too.
    const wrong: [keyof PaymentPlanRow, boolean, string][] = [
      ['label', !row.label.trim(), `${name}缺少名称`],
      ['expectedDate', !day, `${name}缺少预计日期`],
      ['expectedDate', day !== '' && !isDay(day), `${name}预计日期必须为有效的 YYYY-MM-DD`],
      ['amount', readAmount(row.amount) === undefined, `${name}金额格式不正确`],
      ['percentage', !isShare(readNumber(row.percentage)), `${name}比例格式不正确`],
    ]
    return wrong.flatMap(([field, isWrong, message]) =>
      isWrong ? [{ path: ['paymentPlan', place, field], message }] : [],
    )
  })
  const ofSums = (message: string): Problem => ({ path: ['paymentPlan'], message })
  // Undefined for an empty total and for a malformed one, which `contractProblems` reports itself;
  // in both cases the sums aren't compared.
  const agreed = total.trim() ? readAmount(total) : undefined
  // An empty amount counts as zero, but a malformed one stays undefined and stops the comparison.
  // So 699.995 is told of at its row, without a second complaint about the sum.
  const amounts = plan.map((row) => (row.amount.trim() ? readAmount(row.amount) : 0n))
  const shares = plan.map(({ percentage }) => readNumber(percentage))
  // Thirds of an amount don't add up to the last cent.
  const isOff =
    agreed !== undefined && amounts.every((amount) => amount !== undefined) && absolute(sumOf(amounts) - agreed) > 1n
  // One row without a share skips this check. The tolerance covers floating-point noise, not
  // coarse rounding: three times 33.33 leaves 0.01 and is reported, three times 33.33333 leaves
  // 0.00001 and passes. Unreadable text makes the sum NaN, which compares as false, so only its
  // row complains.
  const isShareOff =
    shares.every((share) => share !== undefined) &&
    Math.abs(shares.reduce((sum, share) => sum + share, 0) - 100) > 0.0001
  // For an empty plan `every` holds and the shares add up to 0, so without the length checks a
  // contract without payments would be told that it misses 100%.
  return [
    ...ofRows,
    ...(plan.length > 0 && isOff ? [ofSums('付款计划金额合计必须等于合同总金额')] : []),
    ...(plan.length > 0 && isShareOff ? [ofSums('付款计划比例合计必须等于 100%')] : []),
  ]
}

/**
 * Gathers everything that is wrong instead of stopping at the first, the contract's own fields
 * before its payments. An empty result is what `draftOf` relies on.
 */
export function contractProblems(form: ContractForm): Problem[] {
  const { startDate, endDate, autoRenewal } = form
  // An empty notice counts as 0 and passes; NaN, 7.5 and Infinity fail `isInteger` below.
  const notice = readNumber(form.renewalNoticeDays) ?? 0
  // Leaving a day empty is no format error; that a renewing contract needs its end is a rule of
  // its own below.
  const isWrongDay = (day: string) => day.trim() !== '' && !isDay(day.trim())
  const wrong: [keyof ContractForm, boolean, string][] = [
    ['title', !form.title.trim(), '请填写合同名称'],
    ['partyA', !form.partyA.trim(), '请填写本方名称'],
    ['counterpartyName', !form.counterpartyName.trim(), '请填写对方名称'],
    ['amount', form.amount.trim() !== '' && readAmount(form.amount) === undefined, '合同总金额格式不正确'],
    ['signedDate', isWrongDay(form.signedDate), '签署日期必须为有效的 YYYY-MM-DD'],
    ['startDate', isWrongDay(startDate), '开始日期必须为有效的 YYYY-MM-DD'],
    ['endDate', isWrongDay(endDate), '结束日期必须为有效的 YYYY-MM-DD'],
    ['endDate', !inOrder(startDate, endDate), '结束日期不能早于开始日期'],
    ['endDate', autoRenewal && !endDate.trim(), '自动续约合同必须填写结束日期'],
    ['renewalNoticeDays', !(Number.isInteger(notice) && notice >= 0 && notice <= 365), noticeProblem],
  ]
  return [
    ...wrong.flatMap(([field, isWrong, message]) => (isWrong ? [{ path: [field], message }] : [])),
    ...planProblems(form),
  ]
}

/**
 * Uses `||` and not `??`, because text of blanks alone trims to an empty string and has to become
 * undefined too.
 */
const orNone = (text: string | undefined): string | undefined => text?.trim() || undefined

/**
 * Expects rows that `planProblems` has passed, since an unreadable amount becomes 0 here. The
 * sequence is numbered from 1 by position, so moving a row changes its number but not its id.
 */
export const nodesOf = (plan: readonly PaymentPlanRow[]): PaymentNode[] =>
  plan.map(({ obligationId, label, percentage, amount, expectedDate, direction, terms }, place) => {
    const [share, told] = [readNumber(percentage), orNone(terms)]
    // Optional keys are spread in only where there is a value, so a missing id, share or terms
    // leaves no key behind.
    return {
      ...(obligationId && { id: obligationId }),
      sequenceNo: place + 1,
      label: label.trim(),
      ...(share !== undefined && { percentage: share }),
      amount: toDecimal(readAmount(amount) ?? 0n),
      expectedDate: expectedDate.trim(),
      direction,
      ...(told && { terms: told }),
    }
  })

/** A contract that has been found right, as it is sent and stored. */
export type CheckedDraft = Omit<ContractDraft, 'paymentPlan' | 'amount'> & {
  amount?: string
  paymentPlan: PaymentNode[]
}

/**
 * Reads the text without reporting anything, so it has to run after `contractProblems` has come
 * back empty.
 */
function draftOf(form: ContractForm): CheckedDraft {
  const { draftId, contractType, autoRenewal, alertDays, status, attachment } = form
  // Stays undefined for an empty field, so a contract without a total gets no amount instead of 0.
  const total = readAmount(form.amount)
  const optional = {
    contractNumber: orNone(form.contractNumber),
    counterpartyPartnerId: orNone(form.counterpartyPartnerId),
    counterpartyCreditCode: orNone(form.counterpartyCreditCode),
    counterpartyContact: orNone(form.counterpartyContact),
    counterpartyPhone: orNone(form.counterpartyPhone),
    contractSubject: orNone(form.contractSubject),
    amount: total === undefined ? undefined : toDecimal(total),
    signedDate: orNone(form.signedDate),
    startDate: orNone(form.startDate),
    endDate: orNone(form.endDate),
    remark: orNone(form.remark),
    attachment,
  }
  // Takes out the keys without a value. `Object.fromEntries` forgets which keys there are, hence
  // the cast below.
  const given = Object.fromEntries(Object.entries(optional).filter(([, value]) => value !== undefined))
  // A draft read by intake keeps its own `extraction`; one typed by hand counts as certain, and an
  // attachment decides between file and text. A blank currency becomes CNY.
  return {
    ...(given as Partial<CheckedDraft>),
    draftId,
    title: form.title.trim(),
    contractType,
    partyA: form.partyA.trim(),
    counterpartyName: form.counterpartyName.trim(),
    currency: form.currency.trim().toUpperCase() || 'CNY',
    autoRenewal,
    renewalNoticeDays: readNumber(form.renewalNoticeDays) ?? 0,
    alertDays,
    status,
    paymentPlan: nodesOf(form.paymentPlan),
    extraction: form.extraction ?? { sourceKind: attachment ? 'file' : 'text', confidence: 1, warnings: [] },
  }
}

/**
 * Exactly one of the two is set, so callers can take both apart and test either to narrow the
 * other.
 */
type Checked = { draft: CheckedDraft; problems?: undefined } | { draft?: undefined; problems: Problem[] }

export function validateContractForm(form: ContractForm): Checked {
  const problems = contractProblems(form)
  return problems.length > 0 ? { problems } : { draft: draftOf(form) }
}

/** For the form itself: each problem stands at its field. */
export const FilledContractForm = ContractFields.superRefine((form, context) => {
  // The spread hands on the path, which places the issue at its field, even inside a payment row.
  // Once an issue is added the transform doesn't run, so `draftOf` meets only forms that passed.
  for (const problem of contractProblems(form)) context.addIssue({ code: 'custom', ...problem })
}).transform(draftOf)

/**
 * The reverse of `nodesOf`. The id returns as `obligationId`, so that the row stays tied to its
 * duty when it is saved again; the sequence number is dropped because `nodesOf` counts anew.
 */
export const rowsOf = (plan: ContractDraft['paymentPlan']): PaymentPlanRow[] =>
  plan.map(({ id, label, percentage, amount, expectedDate, direction, terms }) => ({
    ...(id && { obligationId: id }),
    label,
    percentage: percentage === undefined ? '' : String(percentage),
    amount,
    expectedDate,
    direction,
    ...(terms && { terms }),
  }))

/**
 * The reverse of `draftOf`: what is absent becomes empty text, which `draftOf` leaves out again,
 * so optional fields survive the round trip.
 */
export const contractFormFromDraft = (draft: ContractDraft): FormStart<ContractForm> => ({
  draftId: draft.draftId ?? '',
  title: draft.title,
  contractNumber: draft.contractNumber ?? '',
  contractType: draft.contractType,
  partyA: draft.partyA,
  counterpartyName: draft.counterpartyName,
  counterpartyPartnerId: draft.counterpartyPartnerId ?? '',
  counterpartyCreditCode: draft.counterpartyCreditCode ?? '',
  counterpartyContact: draft.counterpartyContact ?? '',
  counterpartyPhone: draft.counterpartyPhone ?? '',
  contractSubject: draft.contractSubject ?? '',
  amount: draft.amount ?? '',
  currency: draft.currency,
  signedDate: draft.signedDate ?? '',
  startDate: draft.startDate ?? '',
  endDate: draft.endDate ?? '',
  autoRenewal: draft.autoRenewal,
  renewalNoticeDays: String(draft.renewalNoticeDays),
  alertDays: draft.alertDays,
  // Intake may tell of a contract that has ended; people decide whether it is in force.
  status: draft.status === 'active' ? 'active' : 'draft',
  remark: draft.remark ?? '',
  paymentPlan: rowsOf(draft.paymentPlan),
  attachment: draft.attachment,
  extraction: draft.extraction,
})

/**
 * With books in CNY the choice stays at these four; with books in MOP it grows to five, MOP on
 * top.
 */
const currencies = [
  { value: 'CNY', label: '人民币 CNY' },
  { value: 'USD', label: '美元 USD' },
  { value: 'EUR', label: '欧元 EUR' },
  { value: 'HKD', label: '港币 HKD' },
]

/** The books' own currency comes first, also one that contracts are rarely in. */
export const contractCurrencies = (own: string) => [
  currencies.find(({ value }) => value === own) ?? { value: own, label: own === 'MOP' ? '澳门元 MOP' : own },
  ...currencies.filter(({ value }) => value !== own),
]

/** Adds a day before the end on which to remind, or takes it out; the earliest reminder stands first. */
export const toggledAlertDays = (days: readonly number[], day: number): number[] =>
  days.includes(day) ? days.filter((other) => other !== day) : [...days, day].sort((a, b) => b - a)
