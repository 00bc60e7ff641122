import type { ReviewClauseType, ReviewContractType } from '#domain/legal/review/catalogues.ts'
import type { MissingClause } from '#domain/legal/review/records.ts'
import type { Side } from '../../reading/roles.ts'
import type { ReadContract } from '../reading/contract.ts'

type Need = readonly [clause: ReviewClauseType, importance: MissingClause['importance']]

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
  labor: [
    ['payment_terms', 'high'],
    ['delivery', 'high'],
    ['termination', 'medium'],
    ['confidentiality', 'low'],
  ],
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
  /软件|程序|源代码|著作|作品|成果|文案|视频|素材|课件|商标|(?:开发|设计|制作|创作|拍摄|撰写|编写|策划)(?!商|建设|单位|用途|标准|要求)/

export const needsOf = ({ type, clauses }: Pick<ReadContract, 'type' | 'clauses'>): readonly Need[] =>
  type === 'service' && !clauses.some(({ text }) => workResult.test(text))
    ? essentials[type].filter(([clause]) => clause !== 'ip_ownership')
    : essentials[type]

interface Want {
  reason: string
  /** What to write into the contract. */
  advice: string
  /** Whom the lack harms more: who pays, or who performs. */
  harms?: 'payer' | 'performer'
}

export const wants: Readonly<Record<Exclude<ReviewClauseType, 'other'>, Want>> = {
  payment_terms: {
    reason: '没有约定付款的时间和方式，收款没有依据。',
    advice: '写明金额、付款日期、账户和开票要求。',
    harms: 'performer',
  },
  delivery: {
    reason: '没有约定交付的内容、时间和地点，对方拖延时难以认定违约。',
    advice: '写明交付的内容、日期和地点，以及风险何时转移。',
    harms: 'payer',
  },
  acceptance: {
    reason: '没有约定怎样验收，质量有争议时各执一词。',
    advice: '写明验收的标准和期限，隐蔽瑕疵另行约定。',
    harms: 'payer',
  },
  warranty: {
    reason: '没有约定质量标准和保修，发生争议时难以证明不合格。',
    advice: '写明质量标准、质保期，以及期内维修、更换的责任。',
    harms: 'payer',
  },
  penalty: {
    reason: '没有约定违约金，对方违约时要自己证明损失有多大。',
    advice: '约定逾期每日万分之五的违约金，并设上限。',
  },
  liability: {
    reason: '没有约定违约责任，责任范围不清。',
    advice: '写明各方违约时怎样承担责任，并设赔偿上限。',
  },
  termination: {
    reason: '没有约定怎样提前结束合同，情况变化时难以退出。',
    advice: '约定可以解除的情形、提前通知的天数和结算办法。',
  },
  governing_law: {
    reason: '没有约定争议怎样解决，可能要到对方所在地诉讼。',
    advice: '约定由己方所在地的人民法院管辖，或写明具体的仲裁委员会。',
  },
  force_majeure: {
    reason: '没有约定不可抗力时怎样通知和分担损失。',
    advice: '约定发生后及时通知、提供证明，并按影响免除责任。',
  },
  ip_ownership: {
    reason: '没有约定成果的权利归谁。没有约定时，委托创作的著作权属于受托的一方（著作权法第十九条）。',
    advice: '写明付清款项后，成果的知识产权归谁、可以怎样使用。',
    harms: 'payer',
  },
  confidentiality: {
    reason: '没有约定保密，交给对方的资料和价格可能外泄。',
    advice: '约定双方互相保密，写明范围、期限和例外。',
  },
  non_compete: {
    reason: '没有约定对方能否同时经营竞争业务。',
    advice: '写明限制的范围、地区和期限。',
  },
  auto_renewal: {
    reason: '没有约定到期后怎样续约，可能临时失去场地或被迫涨价。',
    advice: '约定到期前多少天协商续约，以及同等条件下优先。',
  },
  indemnification: {
    reason: '没有约定造成损失时怎样赔偿。',
    advice: '写明赔偿的范围和上限。',
  },
}

const raised = { high: 'high', medium: 'high', low: 'medium' } as const

/** As the chosen side sees it: what protects it weighs more. */
export const weightFor = (
  clause: Exclude<ReviewClauseType, 'other'>,
  importance: MissingClause['importance'],
  viewer: Side | undefined,
  payer: Side,
): MissingClause['importance'] => {
  const { harms } = wants[clause]
  if (!viewer || !harms) return importance
  const isHarmed = (harms === 'payer') === (viewer === payer)
  return isHarmed ? raised[importance] : importance === 'high' ? 'medium' : 'low'
}
