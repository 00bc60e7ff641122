/*
 * Says which clauses a contract of a given type is expected to hold, and how much the lack of each
 * one matters. Ordinary types get their list from a table through `needsOf`, whereas the labor row
 * is empty and `laborEssentials` stands in for it, with a pattern and ready texts in each entry.
 * `weightFor` then moves an importance up or down for the side that reads the contract. Nothing
 * here decides that a clause is lacking: the lists and patterns are handed out for that.
 */
import type { ReviewClauseType, ReviewContractType } from '#domain/legal/review/catalogues.ts'
import type { MissingClause } from '#domain/legal/review/records.ts'
import type { Side } from '../../reading/roles.ts'
import type { ReadContract } from '../reading/contract.ts'
import type { Want } from './wants.ts'

type Need = readonly [clause: ReviewClauseType, importance: MissingClause['importance']]

/**
 * Purchase and sales share this very list and construction spreads it, so a change here reaches
 * all three.
 */
const goods: readonly Need[] = [
  ['payment_terms', 'high'],
  ['delivery', 'high'],
  ['acceptance', 'high'],
  ['warranty', 'high'],
  ['penalty', 'medium'],
  ['governing_law', 'medium'],
  ['termination', 'medium'],
  ['force_majeure', 'low'],
]
const work: readonly Need[] = [
  ['payment_terms', 'high'],
  ['delivery', 'high'],
  ['acceptance', 'high'],
  ['ip_ownership', 'medium'],
  ['confidentiality', 'medium'],
  ['penalty', 'medium'],
  ['termination', 'medium'],
  ['governing_law', 'medium'],
]
/**
 * The base of franchise, license, agency, partnership and equity; what is peculiar to one of them
 * is appended in its own row.
 */
const alliance: readonly Need[] = [
  ['payment_terms', 'high'],
  ['termination', 'high'],
  ['liability', 'medium'],
  ['confidentiality', 'medium'],
  ['governing_law', 'medium'],
]

/** What a contract of each type is expected to agree on. */
const essentials: Readonly<Record<ReviewContractType, readonly Need[]>> = {
  purchase: goods,
  sales: goods,
  service: work,
  consulting: work,
  construction: [...goods, ['liability', 'medium']],
  rental: [
    ['payment_terms', 'high'],
    ['delivery', 'high'],
    ['termination', 'high'],
    ['warranty', 'medium'],
    ['penalty', 'medium'],
    ['auto_renewal', 'medium'],
    ['governing_law', 'medium'],
  ],
  // What the law wants in it has no types of its own: see `laborEssentials`.
  labor: [],
  loan: [
    ['payment_terms', 'high'],
    ['penalty', 'high'],
    ['governing_law', 'medium'],
  ],
  nda: [
    ['confidentiality', 'high'],
    ['penalty', 'high'],
    ['termination', 'medium'],
    ['governing_law', 'medium'],
  ],
  franchise: [...alliance, ['ip_ownership', 'high']],
  license: [...alliance, ['ip_ownership', 'high']],
  agency: [...alliance, ['non_compete', 'low']],
  partnership: alliance,
  equity: [...alliance, ['warranty', 'high']],
  guarantee: [
    ['liability', 'high'],
    ['governing_law', 'medium'],
  ],
  other: [
    ['payment_terms', 'medium'],
    ['penalty', 'medium'],
    ['termination', 'medium'],
    ['governing_law', 'medium'],
  ],
}

/** Cleaning, guarding or carrying leaves nothing behind that could belong to anybody. */
const workResult =
  /(?:咨询|调研|研究|分析|评估)报告|(?:咨询|规划|策划)方案|软件|程序|源代码|著作|作品|成果|文案|视频|素材|课件|商标|(?:开发|设计|制作|创作|拍摄|撰写|编写|策划)(?!商|建设|单位|用途|标准|要求)/

/**
 * One clause that names a work result is enough to keep the whole row. Without it a cleaning
 * service is asked for seven of the eight needs in `work`, as `ip_ownership` drops out.
 */
export const needsOf = ({ type, clauses }: Pick<ReadContract, 'type' | 'clauses'>): readonly Need[] =>
  (type === 'service' || type === 'consulting') && !clauses.some(({ text }) => workResult.test(text))
    ? essentials[type].filter(([clause]) => clause !== 'ip_ownership')
    : essentials[type]

interface LaborEssential extends Want {
  clause: ReviewClauseType
  importance: MissingClause['importance']
  /**
   * Tells by wording whether the term is there, since most of these terms share the clause type
   * `other` and can't be told apart by it.
   */
  sign: RegExp
  name: string
}

const laborEssential = (
  name: string,
  importance: LaborEssential['importance'],
  sign: RegExp,
  advice: string,
  clause: ReviewClauseType = 'other',
): LaborEssential => ({
  clause,
  importance,
  sign,
  name,
  reason: `没有写明${name}，这是劳动合同的必备条款（劳动合同法第十七条）。`,
  advice,
})

export const laborEssentials: readonly LaborEssential[] = [
  laborEssential('劳动报酬', 'high', /工资|薪|报酬/, '写明月工资、发薪日和试用期工资。', 'payment_terms'),
  laborEssential('合同期限', 'high', /期限|固定期|\d年\d+月\d+日起/, '写明起止日期，或者无固定期限。'),
  laborEssential('社会保险', 'high', /社会保险|社保|[五5]险/, '写明自用工之日起 30 日内办理社会保险登记。'),
  laborEssential(
    '工作内容和工作地点',
    'medium',
    /工作(?:内容|地点|岗位)|岗位|职务|担任|从事/,
    '写明岗位、职责和工作地点。',
  ),
  laborEssential('工作时间和休息休假', 'medium', /工作时间|工时|小时|休息|休假/, '写明每日、每周的工作时间和休息日。'),
  laborEssential(
    '劳动保护和劳动条件',
    'medium',
    /劳动保护|劳动条件|职业危害|职业病|劳动安全/,
    '写明劳动保护、劳动条件和职业危害防护。',
  ),
]

/** Whom the lack harms more: who pays, or who performs. */
const harmed: Partial<Record<ReviewClauseType, 'payer' | 'performer'>> = {
  payment_terms: 'performer',
  delivery: 'payer',
  acceptance: 'payer',
  warranty: 'payer',
  ip_ownership: 'payer',
}

/**
 * Raising stops at the top, so a high importance stays high.
 */
const raised = { high: 'high', medium: 'high', low: 'medium' } as const

/** As the chosen side sees it: what protects it weighs more. */
export const weightFor = (
  clause: ReviewClauseType,
  importance: MissingClause['importance'],
  viewer: Side | undefined,
  payer: Side,
): MissingClause['importance'] => {
  const whom = harmed[clause]
  // With no side chosen, or a clause that harms neither side more, the importance stays as the
  // table has it.
  if (!viewer || !whom) return importance
  // True when both halves agree: the payer is harmed and reads, or the performer is harmed and the
  // reader isn't the payer.
  const isHarmed = (whom === 'payer') === (viewer === payer)
  // A missing `delivery` of high importance stays high for the payer and falls to medium for the
  // performer; medium and low both end at low for the side less harmed.
  return isHarmed ? raised[importance] : importance === 'high' ? 'medium' : 'low'
}
