/*
 * Carries an existing contract into an editable form and back. `editOf` turns the stored record
 * into form values, mostly text, with blanks for nulls; `EditedContract` checks what comes back
 * and turns blank amounts and dates into nulls again. The rules are those for new contracts:
 * `editProblems` dresses the edit up as a new contract's form, and `nameOf` leads the problems
 * found back to the fields of the edit.
 */
import { z } from 'zod'
import { ContractStatuses, ContractTypes } from './catalogues.ts'
import {
  ContractFormLabels,
  contractProblems,
  defaultContractForm,
  nodesOf,
  PaymentPlanRow,
  readNumber,
} from './form.ts'
import type { ContractObligation } from './obligations.ts'
import type { ContractDetail } from './records.ts'

/**
 * Limits only the length. Whether a text is a proper amount or date is judged later by
 * `editProblems`, so a half-typed value fails with that rule's message.
 */
const typed = z.string().max(2000, '内容过长，请缩短')

/** What people change of a contract that there is. */
const Fields = z.object({
  title: typed,
  contract_number: typed,
  contract_type: z.enum(ContractTypes),
  party_a: typed,
  party_b: typed,
  counterparty_credit_code: typed,
  counterparty_contact: typed,
  counterparty_phone: typed,
  contract_subject: typed,
  amount: typed,
  signed_date: typed,
  effective_date: typed,
  expiry_date: typed,
  auto_renewal: z.boolean(),
  renewal_notice_days: typed,
  alert_days: z.array(z.number()),
  remark: typed,
  status: z.enum(ContractStatuses),
  payment_plan: z.array(PaymentPlanRow),
})
type ContractEdit = z.input<typeof Fields>

/** As the form and the assistant's plans name them. */
export const ContractEditLabels: Readonly<Record<keyof ContractEdit, string>> = {
  title: '合同标题',
  contract_number: '合同编号',
  contract_type: '类型',
  status: '状态',
  party_a: '甲方',
  party_b: '乙方',
  counterparty_credit_code: '乙方信用代码',
  counterparty_contact: '乙方联系人',
  counterparty_phone: '乙方联系方式',
  contract_subject: ContractFormLabels.contractSubject,
  amount: '金额',
  auto_renewal: '自动续约',
  renewal_notice_days: '续约提前提醒（天）',
  signed_date: '签署日',
  effective_date: '生效日',
  expiry_date: '到期日',
  alert_days: '提醒设置',
  payment_plan: '付款计划',
  remark: '备注',
}

/** The payments that there are, as the form has them. */
export const rowsOfDuties = (duties: readonly ContractObligation[]): PaymentPlanRow[] =>
  duties.map((duty) => ({
    obligationId: duty.id,
    label: duty.title,
    percentage: duty.percentage === null ? '' : String(duty.percentage),
    amount: duty.planned_amount ?? '',
    expectedDate: duty.due_date ?? '',
    direction: duty.obligation_type,
    ...(duty.terms && { terms: duty.terms }),
  }))

/**
 * Blank stands for null here, and the transform of `EditedContract` undoes this for the amount and
 * the dates. The days of notice become text because the form edits them as such.
 */
export const editOf = (contract: ContractDetail): ContractEdit => ({
  title: contract.title,
  contract_number: contract.contract_number ?? '',
  contract_type: contract.contract_type,
  party_a: contract.party_a,
  party_b: contract.party_b,
  counterparty_credit_code: contract.counterparty_credit_code ?? '',
  counterparty_contact: contract.counterparty_contact ?? '',
  counterparty_phone: contract.counterparty_phone ?? '',
  contract_subject: contract.contract_subject ?? '',
  amount: contract.amount ?? '',
  signed_date: contract.signed_date ?? '',
  effective_date: contract.effective_date ?? '',
  expiry_date: contract.expiry_date ?? '',
  auto_renewal: contract.auto_renewal,
  renewal_notice_days: String(contract.renewal_notice_days),
  alert_days: contract.alert_days,
  remark: contract.remark ?? '',
  status: contract.status,
  // Ended early, it owes only a part of its plan, which must not be taken for the whole.
  payment_plan: rowsOfDuties(contract.status === 'terminated' ? [] : contract.obligations),
})

/** The rules for a new contract, under the names that the change has for its fields. */
const nameOf: Readonly<Record<string, keyof ContractEdit>> = {
  amount: 'amount',
  signedDate: 'signed_date',
  startDate: 'effective_date',
  endDate: 'expiry_date',
  renewalNoticeDays: 'renewal_notice_days',
  paymentPlan: 'payment_plan',
}

/**
 * Just the fields that the rules look at, so a caller can have an edit judged without holding all
 * of it.
 */
type Judged = Pick<
  ContractEdit,
  | 'title'
  | 'party_a'
  | 'party_b'
  | 'amount'
  | 'signed_date'
  | 'effective_date'
  | 'expiry_date'
  | 'auto_renewal'
  | 'renewal_notice_days'
  | 'payment_plan'
>

/**
 * Fields that an edit lacks come from the default form. Title and parties get a dash when empty,
 * so that the rules for a new contract don't demand them. With renewal off, the default days of
 * notice are judged in place of whatever text was left in the field.
 */
export const editProblems = (edit: Judged) =>
  contractProblems({
    ...defaultContractForm(''),
    // Emptied, they keep what they were.
    title: edit.title || '-',
    partyA: edit.party_a || '-',
    counterpartyName: edit.party_b || '-',
    amount: edit.amount,
    signedDate: edit.signed_date,
    startDate: edit.effective_date,
    endDate: edit.expiry_date,
    autoRenewal: edit.auto_renewal,
    // Without a renewal nobody sees the field, or misses it.
    ...(edit.auto_renewal && { renewalNoticeDays: edit.renewal_notice_days }),
    paymentPlan: edit.payment_plan,
  })

/**
 * The transform runs only once the fields and the contract rules have passed, so `readNumber` and
 * `nodesOf` work on checked text. Without automatic renewal `renewal_notice_days` is left out of
 * the result altogether, not set to 0 or null.
 */
export const EditedContract = Fields.superRefine((edit, context) => {
  for (const {
    path: [field = '', ...inside],
    message,
  } of editProblems(edit)) {
    // Only the first step of the path is renamed, so a problem at `paymentPlan`, 2, `amount` is
    // reported at `payment_plan`, 2, `amount`. A field that `nameOf` lacks keeps the name it came
    // with.
    context.addIssue({ code: 'custom', path: [nameOf[field] ?? field, ...inside], message })
  }
}).transform(({ amount, signed_date, effective_date, expiry_date, renewal_notice_days, payment_plan, ...edit }) => ({
  ...edit,
  ...(edit.auto_renewal && { renewal_notice_days: readNumber(renewal_notice_days) ?? 0 }),
  amount: amount.trim() || null,
  signed_date: signed_date || null,
  effective_date: effective_date || null,
  expiry_date: expiry_date || null,
  payment_plan: nodesOf(payment_plan),
}))
/**
 * The edit after the transform, with nulls for blank dates and with payment nodes in place of form
 * rows; `ContractEdit` is the shape before it.
 */
export type EditedContract = z.output<typeof EditedContract>
