/*
 * Holds the ready-made clauses that can be added to a contract on top of what its template says.
 * The routes narrow them by contract type and clause type, drop the types before sending them out,
 * and look up the ids a client asks for in the same list. The texts have no {{…}} fields; the
 * guarantor's name is left as a row of underscores.
 */
import type { ContractClause } from '#domain/legal/templates/template.ts'

interface LibraryClause extends ContractClause {
  /** Of contract; without any it fits them all. */
  types?: readonly string[]
}

/**
 * These have to be spelled like the contract_type of a template, since a type that differs matches
 * nothing and raises no error.
 */
const trade = ['sales', 'purchase']
/**
 * Leaves out loan and nda, so a clause with this list isn't offered for either.
 */
const business = [...trade, 'service', 'rental', 'other']

/**
 * Our side sells in one trade contract and buys in the other, so clauses for trade speak of 买方 and
 * 卖方, or of who pays, and not of 甲方. Those for rental and loan can name 甲方, who pays the rent or
 * owes the money.
 */
export const clauses: readonly LibraryClause[] = [
  {
    id: 'retained-title',
    name: '所有权保留',
    clause_type: 'delivery',
    types: trade,
    content: '买方付清全部价款之前，货物的所有权仍归卖方。买方在此之前将货物出卖或者抵押的，应当取得卖方书面同意。',
  },
  {
    id: 'earnest-money',
    name: '定金',
    clause_type: 'penalty',
    types: [...trade, 'service'],
    risk_level: 'high',
    content:
      '付款一方在本合同签订后五日内支付相当于合同总价百分之十的定金，履行后抵作价款。付款一方不履行合同的，无权要求返还定金；收款一方不履行合同的，应当双倍返还定金。同时约定违约金的，守约方只能选择其中一项。',
  },
  {
    id: 'quality-retention',
    name: '质量保证金',
    clause_type: 'warranty',
    types: [...trade, 'service'],
    content: '合同总价的百分之五作为质量保证金，在质保期届满且没有未解决的质量问题后十日内无息支付。',
  },
  {
    id: 'no-assignment',
    name: '禁止转让',
    clause_type: 'other',
    types: business,
    content: '未经对方书面同意，任何一方不得将本合同的权利义务全部或者部分转让给第三人。',
  },
  {
    id: 'notices',
    name: '通知和送达',
    clause_type: 'other',
    content:
      '双方在本合同首部写明的地址为有效的送达地址，适用于合同履行、诉讼和执行的各个阶段。地址变更的，应当在三日内书面通知对方；未通知的，向原地址寄送视为送达。',
  },
  {
    id: 'clean-business',
    name: '廉洁约定',
    clause_type: 'other',
    types: business,
    content:
      '任何一方及其工作人员不得向对方人员提供或者索取回扣、礼金和其他不正当利益。违反的，对方可以解除合同并要求赔偿损失。',
  },
  {
    id: 'personal-data',
    name: '个人信息保护',
    clause_type: 'confidentiality',
    types: ['service', 'other', 'nda'],
    content:
      '一方受托处理对方提供的个人信息的，只能按照约定的目的、期限和方式处理，并采取必要的保护措施；合同终止后应当返还或者删除，不得保留。未经对方同意，不得转委托他人处理。',
  },
  {
    id: 'early-leaving',
    name: '提前退租',
    clause_type: 'termination',
    types: ['rental'],
    content:
      '甲方提前两个月书面通知乙方，并支付相当于一个月租金的补偿的，可以提前解除合同。乙方应当在交还房屋后七日内退还押金和未到期的租金。',
  },
  {
    id: 'goods-damage',
    name: '财物损失',
    clause_type: 'liability',
    types: ['rental'],
    risk_level: 'high',
    content: '因屋面漏水、消防设施失灵或者其他应由乙方维修的原因造成甲方财物损失的，乙方应当赔偿。',
  },
  {
    id: 'guarantor',
    name: '保证担保',
    clause_type: 'liability',
    types: ['loan'],
    risk_level: 'high',
    content:
      '保证人________________对甲方在本合同项下的全部债务承担连带责任保证，保证期间为还款期限届满之日起三年。保证人为公司的，应当提供其章程规定的决议，并在本合同上签字或者盖章。',
  },
  {
    id: 'early-repayment',
    name: '提前到期',
    clause_type: 'termination',
    types: ['loan'],
    risk_level: 'high',
    content:
      '甲方未按照约定用途使用借款，或者逾期支付利息超过三十日，经催告后在合理期限内仍未改正的，乙方可以要求提前偿还借款。',
  },
]
