/*
 * Checks the way of a typed contract from form text to draft and back. Most cases start from
 * `filled`, the defaults plus the names that a contract needs, so a row of the table states just
 * the fields that differ. Messages are compared as ordered lists, so changing the order of the
 * checks breaks cases that expect several.
 */
import { expect, it } from 'vitest'
import { ContractDraft } from './draft.ts'
import {
  type ContractForm,
  contractFormFromDraft,
  defaultContractForm,
  newPaymentPlanRow,
  toggledAlertDays,
  validateContractForm,
} from './form.ts'

/**
 * The blanks around the title let the first test see it trimmed; `more` comes last so that a case
 * can override the rest.
 */
const filled = (more: Partial<ContractForm> = {}): ContractForm => ({
  ...defaultContractForm('0197b7a0-0000-7000-8000-000000000001', '禾木'),
  title: ' 年度软件服务合同 ',
  counterpartyName: '南通绵语纺织有限公司',
  ...more,
})
/**
 * An empty percentage means not given, not zero, so rows made without one switch off the check of
 * shares.
 */
const pay = (amount: string, percentage = '', expectedDate = '2026-03-01') => ({
  ...newPaymentPlanRow('purchase', expectedDate),
  label: '首付款',
  amount,
  percentage,
})

it('makes a draft of what is filled in, and leaves out what is not', () => {
  const { draft } = validateContractForm(filled())
  expect(draft).toEqual({
    draftId: expect.any(String),
    title: '年度软件服务合同',
    contractType: 'other',
    partyA: '禾木',
    counterpartyName: '南通绵语纺织有限公司',
    currency: 'CNY',
    autoRenewal: false,
    renewalNoticeDays: 30,
    alertDays: [30, 7],
    status: 'active',
    paymentPlan: [],
    extraction: { sourceKind: 'text', confidence: 1, warnings: [] },
  })
})

// Amounts may miss the total by one cent: three times 33.33 makes 99.99 against 100 and passes,
// while 300 and 699.98 miss 1000 by two. A lone share of 101 is told of twice, at its row and in
// the sum.
it.each<[string, Partial<ContractForm>, string[]]>([
  ['nothing', { title: ' ', partyA: '', counterpartyName: '' }, ['请填写合同名称', '请填写本方名称', '请填写对方名称']],
  ['a negative total', { amount: '-1' }, ['合同总金额格式不正确']],
  [
    'a term that ends before it begins',
    { startDate: '2026-02-01', endDate: '2026-01-01' },
    ['结束日期不能早于开始日期'],
  ],
  ['a renewal without an end', { autoRenewal: true }, ['自动续约合同必须填写结束日期']],
  ...['366', '-1', '7.5'].map((renewalNoticeDays): [string, Partial<ContractForm>, string[]] => [
    `a notice of ${renewalNoticeDays} days`,
    { renewalNoticeDays },
    ['自动续约提前提醒天数应为 0 到 365'],
  ]),
  ['no notice', { renewalNoticeDays: '' }, []],
  ['payments that add up', { amount: '1000', paymentPlan: [pay('300'), pay('700')] }, []],
  ['thirds', { amount: '100', paymentPlan: [pay('33.33'), pay('33.33'), pay('33.33')] }, []],
  [
    'payments that miss',
    { amount: '1000', paymentPlan: [pay('300'), pay('699.98')] },
    ['付款计划金额合计必须等于合同总金额'],
  ],
  ['half cents', { amount: '1000', paymentPlan: [pay('300'), pay('699.995')] }, ['第 2 个付款节点金额格式不正确']],
  ['shares that add up', { paymentPlan: [pay('3', '30'), pay('7', '70')] }, []],
  ['shares that miss', { paymentPlan: [pay('3', '30'), pay('7', '60')] }, ['付款计划比例合计必须等于 100%']],
  ['a share that is missing', { paymentPlan: [pay('3', '30'), pay('7')] }, []],
  [
    'an empty payment',
    { paymentPlan: [{ ...pay('', '101', ''), label: '' }] },
    [
      '第 1 个付款节点缺少名称',
      '第 1 个付款节点缺少预计日期',
      '第 1 个付款节点金额格式不正确',
      '第 1 个付款节点比例格式不正确',
      '付款计划比例合计必须等于 100%',
    ],
  ],
  [
    'a day that no calendar has',
    { paymentPlan: [pay('1', '', '2024-13-01')] },
    ['第 1 个付款节点预计日期必须为有效的 YYYY-MM-DD'],
  ],
])('tells of %s', (_, more, messages) => {
  const { problems = [] } = validateContractForm(filled(more))
  expect(problems.map(({ message }) => message)).toEqual(messages)
})

it('brings a draft back into the form unchanged', () => {
  const form = filled({ amount: '1000.50', endDate: '2027-01-31', paymentPlan: [pay('1000.50', '100')] })
  const { draft } = validateContractForm(form)
  // Drafts are compared, not forms: the padded title comes back trimmed, which would count as a
  // change.
  expect(validateContractForm(contractFormFromDraft(ContractDraft.parse(draft))).draft).toEqual(draft)
})

it('sorts the days on which to remind', () => {
  expect(toggledAlertDays([30, 7], 90)).toEqual([90, 30, 7])
  expect(toggledAlertDays([90, 30, 7], 30)).toEqual([90, 7])
})
