/*
 * Defines the contracts for commissioned work and for a joint project. Each gives its fields and
 * clauses to contract(), which adds the parties and the closing parts. A field is filled where the
 * text has its name in double braces, so renaming one means changing both places.
 */
import { contract, day, forceMajeure, number, text, yesOrNo } from './parts.ts'

/**
 * Our side commissions the work and pays for it. Both halves of may_pass_on end without a full
 * stop, because one follows the braces. The fee is written with :amount, which gives it in figures
 * and in words.
 */
export const service = contract({
  id: 'commissioned-service',
  name: '委托服务合同',
  description: '委托他人开发、设计或者咨询，按成果验收，成果归委托方',
  category: 'other',
  version: 1,
  contract_type: 'service',
  roles: ['委托方', '受托方'],
  subject: '委托服务事宜',
  variables: [
    text('task', '服务内容', { description: '如：企业官网的设计和开发' }),
    text('result', '交付成果', { description: '如：设计稿、源代码和使用说明' }),
    day('begins', '开始日期'),
    day('ends', '完成日期'),
    number('fee', '服务费（元）', { description: '含税' }),
    text('payment', '付款方式', {
      options: ['验收合格后十五日内付清', '签订后支付一半，验收合格后十五日内付清余款', '按月支付'],
    }),
    yesOrNo('may_pass_on', '允许转委托'),
  ],
  clauses: `
## 服务内容
乙方为甲方提供以下服务：{{task}}。乙方应当交付的成果为：{{result}}。
乙方{{may_pass_on?可以将部分工作交由第三人完成，并对其工作向甲方负责|应当亲自完成工作，未经甲方书面同意，不得交由第三人完成}}。
## 期限
乙方于{{begins}}开始工作，于{{ends}}前交付全部成果。甲方应当及时提供工作所需的资料和配合。
## 服务费和付款
服务费为{{fee:amount}}，付款方式为：{{payment}}。乙方在收款后十日内开具发票。除本条约定的费用外，甲方不支付其他费用。
## 验收
甲方自收到成果之日起十五日内验收，并以书面形式告知结果。成果不符合约定的，乙方应当在十日内免费修改，并重新提交验收。
## 知识产权
乙方为履行本合同所完成成果的著作权、专利申请权和其他知识产权，自甲方付清服务费之日起归甲方所有。乙方保证成果不侵犯第三人的权利。
## 保密
双方对因本合同知悉的对方商业秘密负有保密义务，该义务在合同终止后继续有效。
## 违约责任
乙方逾期交付或者甲方逾期付款的，每逾期一日，按照服务费的万分之五支付违约金。乙方逾期超过三十日，经催告后在合理期限内仍未交付的，甲方可以解除合同，并要求退还已付的费用。
${forceMajeure}`,
})

/**
 * Just our share is asked for, and the text leaves the rest to 乙方: 60 means 40 for them. That is
 * why it may not exceed 100. The halves of is_exclusive are whole sentences with their own full
 * stops, so none follows the braces.
 */
export const cooperation = contract({
  id: 'cooperation-frame',
  name: '合作框架协议',
  description: '共同开展业务，约定分工、收益分配和退出',
  category: 'partnership',
  version: 1,
  contract_type: 'other',
  roles: ['合作方一', '合作方二'],
  subject: '业务合作事宜',
  variables: [
    text('project', '合作项目', { description: '如：华东地区茶具礼盒的推广和销售' }),
    text('own_part', '我方负责的工作'),
    text('other_part', '对方负责的工作'),
    day('begins', '合作开始日期'),
    day('ends', '合作结束日期'),
    number('own_share', '我方收益比例（%）', { description: '如：60，其余归对方', most: 100 }),
    text('settling', '结算周期', { options: ['每月', '每季度', '每半年'] }),
    yesOrNo('is_exclusive', '独家合作'),
  ],
  clauses: `
## 合作内容
双方共同开展以下项目：{{project}}。
甲方负责：{{own_part}}。
乙方负责：{{other_part}}。
## 合作期限
合作期限自{{begins}}起至{{ends}}止。{{is_exclusive?合作期限内，任何一方不得就同一项目与第三人合作。|双方可以就同类项目与第三人合作，但不得损害对方的利益。}}
## 收益和费用
项目收入扣除双方书面确认的成本和税费后，甲方分得百分之{{own_share}}，其余归乙方。双方{{settling}}结算一次，在结算期满后十五日内对账并付款。
各方承担自己工作所需的费用，另有书面约定的除外。
## 双方关系
本协议不设立合伙企业或者公司。任何一方未经对方书面授权，不得以对方名义订立合同或者作出承诺。
## 知识产权和保密
各方原有的知识产权仍归各方所有，对方只能为本项目使用。双方对因合作知悉的对方商业秘密负有保密义务，该义务在协议终止后继续有效。
## 解除和退出
任何一方可以提前六十日书面通知对方解除本协议。解除前已经承接的业务，双方应当继续完成并结算。
## 违约责任
一方违反本协议给对方造成损失的，应当赔偿损失。逾期付款的，每逾期一日，按照逾期金额的万分之五支付违约金。`,
})
