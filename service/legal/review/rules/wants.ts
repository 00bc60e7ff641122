/*
 * Keeps the texts for clauses that a contract lacks: why the gap matters and what to write
 * instead. A general text exists for each kind of clause except other, some kinds of contracts
 * replace a few of them, and another table lists the clauses that have no place in a contract.
 * wantOf brings the three together, first ruling out, then preferring the special text, and last
 * falling back to the general one. Nothing here looks at a contract's wording; the caller has to
 * know that the clause is missing.
 */
import type { ReviewClauseType, ReviewContractType } from '#domain/legal/review/catalogues.ts'

/**
 * The reason names the harm and the advice is wording to act on. harmsOnly is set where the gap
 * hurts one side and suits the other: a borrower gains from a loan without a penalty, so only the
 * lender, as performer, should hear of it. Left out, the gap isn't marked as one-sided.
 */
export interface Want {
  reason: string
  /** What to write into the contract. */
  advice: string
  /** The other one is better off without it, and isn't advised against itself. */
  harmsOnly?: 'payer' | 'performer' | 'discloser'
}
/**
 * Being a full Record, it makes the compiler demand a general text as soon as a new kind of clause
 * is added to the catalogue. Only other is exempt, as nothing definite can be missing there.
 */
type Wants = Readonly<Record<Exclude<ReviewClauseType, 'other'>, Want>>

/**
 * Worded for a contract of no particular kind, these serve wherever no special text exists. Labour
 * contracts don't get them, so a text added here has no effect there.
 */
const wants: Wants = {
  payment_terms: {
    reason: '没有约定付款的时间和方式，收款没有依据。',
    advice: '写明金额、付款日期、账户和开票要求。',
  },
  delivery: {
    reason: '没有约定交付的内容、时间和地点，对方拖延时难以认定违约。',
    advice: '写明交付的内容、日期和地点，以及风险何时转移。',
  },
  acceptance: {
    reason: '没有约定怎样验收，质量有争议时各执一词。',
    advice: '写明验收的标准和期限，隐蔽瑕疵另行约定。',
  },
  warranty: {
    reason: '没有约定质量标准和保修，发生争议时难以证明不合格。',
    advice: '写明质量标准、质保期，以及期内维修、更换的责任。',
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
    harmsOnly: 'payer',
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
    reason: '没有约定到期后怎样续约，对方可以收回或者涨价。',
    advice: '约定到期前多少天协商续约，以及同等条件下优先。',
  },
  indemnification: {
    reason: '没有约定造成损失时怎样赔偿。',
    advice: '写明赔偿的范围和上限。',
  },
}

/**
 * Shared by service and consulting contracts, where there are no goods to hand over or inspect.
 * Their other clauses still use the general texts. A special entry replaces the general one whole,
 * harmsOnly included, as nothing is merged: a special text that should stay one-sided has to say
 * so again.
 */
const ofServices: Partial<Wants> = {
  delivery: {
    reason: '没有写明服务的内容、时间和标准，做得怎样难以认定。',
    advice: '写明服务的内容、起止时间和标准。',
  },
  acceptance: {
    reason: '没有约定怎样确认服务完成，付款时容易争执。',
    advice: '写明确认服务完成的标准和期限。',
  },
}

/** Where a kind of contract needs something else under the same name. */
const wantsOfKind: Partial<Record<ReviewContractType, Partial<Wants>>> = {
  service: ofServices,
  consulting: ofServices,
  rental: {
    payment_terms: {
      reason: '没有约定租金怎样支付，收租没有依据。',
      advice: '写明租金、支付日期、押金和账户。',
    },
    delivery: {
      reason: '没有约定租赁物何时、以什么状态交付。',
      advice: '写明交付的日期、面积和设施，并附交接清单。',
    },
    warranty: {
      reason: '没有约定由谁维修，损坏时容易争执。',
      advice: '写明哪些维修由哪一方负责，多少天内修好。',
    },
    penalty: {
      reason: '没有约定违约金，对方违约时要自己证明损失有多大。',
      advice: '约定逾期交付、逾期交租，以及提前收回或者退租时的违约金。',
    },
    governing_law: {
      reason: '没有约定争议怎样解决。',
      advice: '约定由租赁物所在地的人民法院管辖。',
    },
  },
  construction: {
    payment_terms: {
      reason: '没有约定工程款怎样支付，收款没有依据。',
      advice: '写明各期工程款的条件和比例，以及竣工结算的期限。',
    },
    delivery: {
      reason: '没有约定工期，拖延时难以认定违约。',
      advice: '写明开工和竣工的日期，以及可以顺延的情形。',
    },
    governing_law: {
      reason: '没有约定争议怎样解决。',
      advice: '约定由工程所在地的人民法院管辖，或写明具体的仲裁委员会。',
    },
  },
  loan: {
    payment_terms: {
      reason: '没有约定还款的日期和方式，难以认定逾期。',
      advice: '写明本金、利率、放款日和还款日。',
    },
    penalty: {
      reason: '没有约定逾期还款怎样计息。',
      advice: '约定逾期利率；利息、违约金和其他费用合计不超过签订时一年期 LPR 的四倍。',
      harmsOnly: 'performer',
    },
  },
  nda: {
    penalty: {
      reason: '没有约定违约金，泄密造成的损失很难证明。',
      advice: '约定每次违反保密义务应付的违约金。',
      harmsOnly: 'discloser',
    },
    termination: {
      reason: '没有约定协议怎样结束，以及结束后资料怎样处理。',
      advice: '写明协议何时结束，资料怎样归还或者销毁。',
    },
  },
  equity: {
    payment_terms: {
      reason: '没有约定价款怎样支付。',
      advice: '写明价款、付款条件和股权变更登记的日期。',
    },
    warranty: {
      reason: '没有关于股权和公司债务的保证，事后发现问题难以追究。',
      advice: '要求保证股权没有质押、冻结，并披露公司的全部债务。',
    },
  },
  labor: {
    termination: {
      reason: '没有写明怎样解除合同。',
      advice: '按照劳动合同法写明解除的情形；劳动者提前 30 日书面通知即可离职。',
    },
    governing_law: {
      reason: '没有写明争议怎样处理。',
      advice: '写明先申请劳动仲裁，对裁决不服的再向人民法院起诉。',
    },
    confidentiality: {
      reason: '没有约定保守商业秘密。',
      advice: '对接触商业秘密的岗位，写明保密的范围。',
    },
    non_compete: {
      reason: '没有约定竞业限制。',
      advice: '只对知悉商业秘密的人员约定，最长 2 年，并写明按月支付的补偿。',
    },
  },
}

/** Of such clauses nothing sensible can be wanted: nobody delivers or accepts a loan. */
const strange: Partial<Record<ReviewContractType, readonly ReviewClauseType[]>> = {
  loan: ['delivery', 'acceptance', 'warranty', 'ip_ownership', 'auto_renewal'],
  guarantee: ['delivery', 'acceptance', 'warranty', 'ip_ownership', 'payment_terms'],
  nda: ['delivery', 'acceptance', 'warranty', 'payment_terms'],
  equity: ['delivery', 'acceptance'],
  rental: ['ip_ownership'],
}

/** What a clause of this kind is for in such a contract; undefined where it has no place. */
export const wantOf = (type: ReviewContractType, clause: ReviewClauseType): Want | undefined => {
  // Ruling out comes first, or a loan would get the general text on delivery. The test for other
  // also narrows the type, without which wants[clause] below wouldn't compile.
  if (clause === 'other' || strange[type]?.includes(clause)) return undefined
  // A lease without a penalty gets its own text, and one without confidentiality the general one.
  // A labour contract has texts for termination, disputes, secrecy and non-competition only; for
  // acceptance, say, the result is undefined, since the general advice is written for trade
  // between companies.
  return wantsOfKind[type]?.[clause] ?? (type === 'labor' ? undefined : wants[clause])
}
