/*
 * Sets a demand letter as lines of text. The number of the letter picks a voice with fixed
 * wording, and the form fills in the debtor, the amounts and the account between its sentences.
 * Interest arrives already reckoned and is only printed and added to the principal, so the caller
 * has to pass the same `today` it was reckoned by, or the days named beside it won't fit the sum.
 */
import type { Day } from '../../dates.ts'
import { type Cents, formatFigure, formatPercent } from '../../money.ts'
import { inCapitals, writtenDay } from '../../paper/words.ts'
import type { DemandLetterForm } from './inputs.ts'
import { daysOwed } from './interest.ts'
import type { LetterNumber } from './kinds.ts'

/* The three letters of a series. They address people and companies alike. */

interface Voice {
  title: string
  opening: string
  /** What is asked, around the day until which there is time. */
  demand: (until: string) => string
  /** Days from the letter's arrival, where no day was chosen. */
  patience: string
  closing: readonly string[]
  greeting?: string
}

/**
 * Keyed by every letter number, so a new one doesn't compile until it has a voice here.
 */
const voices: Readonly<Record<LetterNumber, Voice>> = {
  1: {
    title: '催款函',
    opening: '感谢贵方一直以来的支持。经核对账目，截至本函发出之日，我方尚未收到贵方的下列款项：',
    // The sentence has to read on after both forms of `until`: a chosen day ending in 前, or the
    // voice's patience ending in 内.
    demand: (until) => `想必是付款安排中的疏漏。烦请贵方核对，并于${until}将上述款项汇至以下账户：`,
    patience: '收到本函后十五日内',
    closing: ['如贵方已经付款，请告知付款日期，以便我方核对；如对金额有不同意见，请在收到本函后五日内与我方联系。'],
    greeting: '顺颂商祺！',
  },
  2: {
    title: '催款函（第二次）',
    opening: '我方此前已就欠款致函贵方，至今仍未收到款项。截至本函发出之日，贵方拖欠我方的款项如下：',
    demand: (until) => `贵方逾期付款的行为已经构成违约。现正式要求贵方于${until}付清上述全部款项，并汇至以下账户：`,
    patience: '收到本函后十日内',
    closing: [
      '贵方对欠款有异议的，应在上述期限内以书面形式提出，并附相应依据。',
      '逾期仍未付清的，利息将继续计算至实际付清之日，我方将依法追究贵方的违约责任，由此增加的费用由贵方承担。',
    ],
  },
  3: {
    title: '最后催款通知',
    opening: '我方已多次向贵方催收欠款，贵方至今没有履行付款义务。截至本通知发出之日，贵方应付而未付的款项如下：',
    demand: (until) => `本通知是我方采取法律行动之前的最后一次催告。贵方必须于${until}将上述全部款项汇至以下账户：`,
    patience: '收到本通知后七日内',
    closing: [
      '期限届满仍未付清的，我方将不再另行通知，直接采取以下措施：',
      '（一）向有管辖权的人民法院申请支付令或者提起诉讼，请求判令贵方支付全部本金、利息和违约金；',
      '（二）申请财产保全，依法查封、扣押、冻结贵方的财产；',
      '（三）取得生效法律文书后，申请人民法院强制执行。',
      '由此产生的诉讼费、保全费、执行费等费用，我方将请求由贵方承担。',
    ],
  },
}

/** "货款（合同编号：HT-2026-0041；发票号码：…）" */
function reasonOf({ debt_reason, contract_number, invoice_number }: DemandLetterForm): string {
  // Numbers left blank are empty strings, which the filter drops. 货款 with only the contract number
  // HT-1 gives 货款（合同编号：HT-1）, and with neither number just 货款, without brackets.
  const papers = [contract_number && `合同编号：${contract_number}`, invoice_number && `发票号码：${invoice_number}`]
  const named = papers.filter(Boolean).join('；')
  return `${debt_reason}${named && `（${named}）`}`
}

/**
 * Either half may be missing, as interest can be typed without a rate or a first day. A first day
 * later than `today` reads as 0 days, because `daysOwed` never goes below zero.
 */
function interestBasis({ interest_start_date: start, interest_rate: rate }: DemandLetterForm, today: Day): string {
  const basis = [
    start && `自${writtenDay(start)}起计算${daysOwed(start, today)}天`,
    rate && `年利率${formatPercent(Number(rate))}`,
  ].filter(Boolean)
  return basis.length > 0 ? `（${basis.join('，')}）` : ''
}

const amountsOf = (form: DemandLetterForm, interest: Cents, today: Day): string[] => {
  // The form refuses an empty or zero principal; the default only satisfies the type.
  const { principal = 0n } = form
  // Both are whole cents as bigint, so nothing is rounded: 100000n and 365n make 100365n, printed
  // below in figures and again in capitals.
  const sum = principal + interest
  return [
    `　　欠款事由：${reasonOf(form)}`,
    ...(form.due_date ? [`　　应付日期：${writtenDay(form.due_date)}`] : []),
    `　　欠款本金：${formatFigure(principal)}元`,
    ...(interest > 0n ? [`　　利　　息：${formatFigure(interest)}元${interestBasis(form, today)}`] : []),
    `　　合　　计：${formatFigure(sum)}元（大写：人民币${inCapitals(sum)}）`,
  ]
}

/**
 * A missing bank or account number leaves a line to be filled in by hand, while a missing account
 * name falls back on the creditor.
 */
const accountOf = (form: DemandLetterForm, creditor: string): string[] => [
  `　　户　名：${form.creditor_account_name || creditor}`,
  `　　开户行：${form.creditor_bank || '____________________'}`,
  `　　账　号：${form.creditor_account || '____________________'}`,
]

/** The letter as it is sent, its lines marked as papers are. */
export function demandLetterText(form: DemandLetterForm, interest: Cents, creditor: string, today: Day): string {
  const voice = voices[form.letter_number]
  const until = form.payment_due_date ? `${writtenDay(form.payment_due_date)}前` : voice.patience
  // Optional parts are spread from arrays, so one that is absent leaves no blank line; the empty
  // strings are the blank lines that are meant.
  return [
    `# ${voice.title}`,
    '',
    `${form.debtor_name}：`,
    ...(form.debtor_legal_rep ? [`（法定代表人：${form.debtor_legal_rep}）`] : []),
    `　　${voice.opening}`,
    '',
    ...amountsOf(form, interest, today),
    '',
    `　　${voice.demand(until)}`,
    '',
    ...accountOf(form, creditor),
    '',
    ...voice.closing.map((line) => `　　${line}`),
    ...(voice.greeting ? ['', `　　${voice.greeting}`] : []),
    '',
    '',
    `\t${creditor}（盖章）`,
    `\t${writtenDay(today)}`,
  ].join('\n')
}
