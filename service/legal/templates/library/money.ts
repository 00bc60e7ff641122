/*
 * Defines the loan contract, in which our side, 甲方, is the borrower; contract() puts the parties,
 * disputes and signatures around the clauses.
 */
import { contract, day, number, text } from './parts.ts'

/**
 * The warnings read rate by its name and go by the contract type loan, so renaming either silences
 * the one on excessive interest. A blank rate is allowed and means no interest, as the clause
 * itself says.
 */
export const loan = contract({
  id: 'company-loan',
  name: '企业借款合同',
  description: '公司向股东或者其他企业借款，利率不超过法律保护的上限',
  category: 'finance',
  version: 1,
  contract_type: 'loan',
  roles: ['借款人', '出借人'],
  subject: '借款事宜',
  variables: [
    number('principal', '借款本金（元）'),
    text('use', '借款用途', { description: '如：采购原材料' }),
    day('begins', '放款日期'),
    day('ends', '还款日期'),
    number('rate', '年利率（%）', { required: false, description: '不填为无息' }),
    text('repayment', '还款方式', { options: ['到期一次还本付息', '按月付息，到期还本', '按季付息，到期还本'] }),
    text('account', '收款账户', { required: false, description: '开户行和账号' }),
  ],
  clauses: `
## 借款金额和用途
乙方向甲方提供借款{{principal:amount}}，用于{{use}}。甲方不得将借款用于违法活动。
## 放款和期限
乙方于{{begins}}将借款足额汇入甲方账户（{{account}}）。乙方不得预先扣除利息；预先扣除的，按照实际收到的金额计算本金。
借款期限自实际放款之日起至{{ends}}止。
## 利息
借款年利率为百分之{{rate}}，按照实际天数计算，一年按三百六十五天计。未填写年利率的，本借款不计利息。
## 还款
还款方式为：{{repayment}}。甲方可以提前还款，利息计算至实际还款之日。
## 违约责任
甲方逾期还款的，自逾期之日起按照上述年利率支付逾期利息。利息、逾期利息、违约金和其他费用的总和，不超过合同成立时一年期贷款市场报价利率的四倍。
乙方未按照约定放款给甲方造成损失的，应当赔偿损失。`,
})
