/*
 * Turns a contract draft into the full Chinese text of a labour contract, with # before the title
 * and ## before each clause heading. The draft's contract type and flags choose which sentences
 * and clauses appear, while probationOf and monthlyPay supply the figures that several of them
 * share. laborContractText joins parties, clauses and signature lines into one string, and hands
 * it to withClausesCounted last, once the set of clauses is settled.
 */
import { formatFigure } from '../../money.ts'
import { withClausesCounted, writtenAmount, writtenDay } from '../../paper/words.ts'
import { monthlyPay, probationOf } from './check.ts'
import type { LaborContractDraft } from './draft.ts'
import { endAfter } from './term.ts'

/* A labour contract as it is signed. It holds all that the law wants in one, whatever the wizard was told. */

/** To be filled in by hand. */
const blank = '____________________'

/**
 * An empty string gets the blank to fill in just as a missing value does, hence || rather than ??.
 * The two names have no such fallback.
 */
const partiesOf = (draft: LaborContractDraft) => [
  `甲方（用人单位）：${draft.employer_name}`,
  `统一社会信用代码：${draft.employer_credit_code || blank}`,
  `法定代表人：${draft.employer_legal_rep || blank}`,
  `地址：${draft.employer_address || blank}`,
  '',
  `乙方（劳动者）：${draft.employee_name}`,
  `居民身份证号码：${draft.employee_id_card || blank}`,
  `地址：${draft.employee_address || blank}`,
]

/**
 * Whatever isn't one of the two types tested first is written as a fixed term, and only there is
 * end_date read.
 */
function termOf({ contract_type, start_date, end_date }: LaborContractDraft): string {
  const start = writtenDay(start_date)
  if (contract_type === 'open_term') return `本合同为无固定期限劳动合同，自${start}起。`
  if (contract_type === 'project_based')
    return `本合同以完成一定工作任务为期限，自${start}起，至乙方岗位所对应的工作任务完成时止。`
  return `本合同为固定期限劳动合同，自${start}起，至${writtenDay(end_date)}止。`
}

/**
 * The last day comes from endAfter: two months from 2026-01-01 end on 2026-02-28, and two from
 * 2026-12-31 on 2027-02-28, as February has no 31st.
 */
function probationText(draft: LaborContractDraft): string {
  const months = probationOf(draft)
  if (months === 0) return '双方不约定试用期。'
  return `合同期限内的前${months}个月为试用期，至${writtenDay(endAfter(draft.start_date, months))}止。`
}

/**
 * Yields a paragraph at a time, so the one on probation pay can drop out without leaving an empty
 * line in the clause.
 */
function* payOf(draft: LaborContractDraft) {
  const { base_salary = 0n, performance_salary = 0n, probation_salary, salary_day } = draft
  // The split into base and performance pay is printed only where there is performance pay;
  // otherwise the total says it all.
  const parts =
    performance_salary > 0n
      ? `，其中基本工资${formatFigure(base_salary)}元，绩效工资${formatFigure(performance_salary)}元，绩效工资按照甲方依法制定并公示的考核办法计发`
      : ''
  yield `乙方的月工资为${writtenAmount(monthlyPay(draft))}${parts}。`
  if (probationOf(draft) > 0)
    yield probation_salary === undefined
      ? '试用期工资与上述工资相同。'
      : `试用期内的月工资为${writtenAmount(probation_salary)}。`
  // Every month has a 28th, so only the days after it need a rule for short months.
  const shortMonth = salary_day > 28 ? '，当月没有该日的，为当月最后一日' : ''
  yield `甲方于每月${salary_day}日以货币形式支付上一个自然月的工资${shortMonth}。发薪日遇法定节假日或者休息日的，提前到最近的工作日支付。`
  yield '甲方依法代扣代缴乙方应当缴纳的个人所得税和社会保险费。'
}

const confidentiality = [
  '## 保密',
  '乙方应当保守在工作中知悉的甲方商业秘密，未经甲方书面同意，不得向他人披露，也不得在履行职务之外使用。',
  '上述义务在劳动合同解除或者终止后继续有效，直至有关信息依法公开。乙方违反本条给甲方造成损失的，依法承担赔偿责任。',
]

/**
 * An amount of 0n is falsy like a missing one, so both lead to the wording with thirty percent of
 * the average wage.
 */
function nonCompete({ non_compete_months, non_compete_compensation: paid }: LaborContractDraft): string[] {
  const amount = paid
    ? `${writtenAmount(paid)}，并且不低于劳动合同履行地的最低工资标准`
    : '乙方劳动合同解除或者终止前十二个月平均工资的百分之三十，并且不低于劳动合同履行地的最低工资标准'
  return [
    '## 竞业限制',
    `乙方属于负有保密义务的人员。劳动合同解除或者终止后${non_compete_months}个月内，乙方不得到与甲方生产或者经营同类产品、从事同类业务的有竞争关系的其他用人单位任职，也不得自己生产或者经营同类产品、从事同类业务。`,
    `竞业限制期限内，甲方按月向乙方支付经济补偿，每月为${amount}。`,
  ]
}

const trainingBond = ({ training_amount = 0n, service_years }: LaborContractDraft): string[] => [
  '## 专项培训和服务期',
  `甲方为乙方提供专项培训费用${writtenAmount(training_amount)}，对乙方进行专业技术培训。乙方的服务期为${service_years}年，自培训结束之日起计算。`,
  '乙方违反服务期约定的，应当向甲方支付违约金。违约金不超过甲方有支付凭证的培训费用，也不超过服务期尚未履行部分所应分摊的培训费用。',
]

/**
 * A project-based contract says nothing of probation, not even that there is none. The optional
 * clauses stand in the middle, so the headings are written without numbers.
 */
const clausesOf = (draft: LaborContractDraft): string[] => [
  '## 合同期限',
  `${termOf(draft)}${draft.contract_type === 'project_based' ? '' : probationText(draft)}`,
  '## 工作内容和工作地点',
  `乙方从事“${draft.position}”岗位的工作，工作地点为${draft.work_location}。`,
  '变更工作内容或者工作地点的，由双方协商一致，并采用书面形式。',
  '## 工作时间和休息休假',
  '乙方每日工作八小时，每周工作四十小时，每周至少休息一日。',
  '甲方因工作需要安排乙方加班的，应当与乙方协商，并依法支付加班工资或者安排补休。乙方依法享受法定节假日、带薪年休假和其他假期。',
  '## 劳动报酬',
  ...payOf(draft),
  '## 社会保险',
  '双方依法参加社会保险。甲方自用工之日起三十日内为乙方办理社会保险登记，并按时足额缴纳社会保险费。',
  '## 劳动保护、劳动条件和职业危害防护',
  '甲方为乙方提供符合国家规定的劳动条件和必要的劳动防护用品，如实告知工作中可能产生的职业危害及其防护措施，并进行安全教育和培训。',
  ...(draft.has_confidentiality ? confidentiality : []),
  ...(draft.has_non_compete ? nonCompete(draft) : []),
  ...(draft.has_training_bond ? trainingBond(draft) : []),
  '## 合同的解除和终止',
  '本合同的解除和终止，依照《中华人民共和国劳动合同法》的规定办理。乙方提前三十日以书面形式通知甲方，可以解除本合同；在试用期内，提前三日通知即可。',
  '甲方在解除或者终止本合同时出具证明，并在十五日内为乙方办理档案和社会保险关系转移手续；应当支付经济补偿的，在办结工作交接时支付。',
  '## 争议处理',
  '因履行本合同发生的争议，双方可以协商解决；不愿协商或者协商不成的，可以向劳动争议仲裁委员会申请仲裁；对仲裁裁决不服的，可以依法向人民法院提起诉讼。',
  '## 其他',
  '本合同未尽事宜，依照国家有关规定执行。本合同一式两份，双方各执一份，自双方签字或者盖章之日起生效。',
]

/**
 * A heading has to keep its # at the start of the line, so only paragraphs get the two full-width
 * spaces.
 */
const indented = (line: string): string => (line.startsWith('#') ? line : `　　${line}`)

export const laborContractText = (draft: LaborContractDraft): string =>
  withClausesCounted(
    [
      '# 劳动合同',
      '',
      ...partiesOf(draft),
      '',
      indented(
        '根据《中华人民共和国劳动法》《中华人民共和国劳动合同法》等法律法规，甲乙双方在平等自愿、协商一致的基础上订立本合同。',
      ),
      ...clausesOf(draft).map(indented),
      '',
      '甲方（盖章）：\t乙方（签字）：',
      '',
      '法定代表人或授权代表（签字）：\t',
      '',
      '日期：　　　　年　　月　　日\t日期：　　　　年　　月　　日',
    ].join('\n'),
  )
