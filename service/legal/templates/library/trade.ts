/*
 * Builds the sales and the purchase contract from one set of fields and one text. What differs is
 * which side is 甲方, as that is always our own.
 */
import { contract, day, forceMajeure, number, text, yesOrNo } from './parts.ts'

/**
 * Offered as the options of the payment field; any other wording is refused as a fault.
 */
const payments = ['验收合格后三十日内付清', '预付百分之三十，余款在验收合格后三十日内付清', '款到发货']

const goods = [
  text('goods', '货物和规格', { description: '如：实木餐桌，1.6 米，胡桃色' }),
  text('quantity', '数量', { description: '如：120 张' }),
  number('price', '合同总价（元）', { description: '含税' }),
  day('delivery_day', '交货日期'),
  text('delivery_place', '交货地点'),
  text('payment', '付款方式', { options: payments }),
  number('warranty', '质保期（月）', { description: '如：12' }),
  yesOrNo('special_invoice', '开具增值税专用发票'),
]

/**
 * The names of the parties are put in at once, while the {{…}} fields stay for when a contract is
 * generated.
 */
const clausesFor = (seller: string, buyer: string) => `
## 货物
${seller}向${buyer}出售{{goods}}，数量为{{quantity}}。
## 价款和付款
合同总价为{{price:amount}}，包含税款、包装和运到交货地点的费用。
${buyer}按照以下方式付款：{{payment}}。${seller}在收款后十日内向${buyer}开具{{special_invoice?增值税专用发票|增值税普通发票}}。
## 交付和风险
${seller}于{{delivery_day}}前将货物运到{{delivery_place}}交付。货物毁损、灭失的风险自交付时起由${buyer}承担。
## 验收
${buyer}自收到货物之日起十日内检验数量和外观，发现不符的，应当在此期限内书面通知${seller}。检验时不易发现的质量问题，在质保期内提出。
## 质量保证
质保期为{{warranty}}个月，自验收合格之日起计算。质保期内货物出现非人为的质量问题，${seller}应当在接到通知后七日内免费修理或者更换；不能修好的，${buyer}可以退货。
## 违约责任
${seller}逾期交货或者${buyer}逾期付款的，每逾期一日，按照逾期部分金额的万分之五支付违约金。逾期超过三十日，经催告后在合理期限内仍未履行的，对方可以解除合同。
违约金不足以弥补损失的，违约方还应当赔偿超出的部分。
${forceMajeure}`

/**
 * We sell, so 甲方 is the seller and 供方 comes first in the roles.
 */
export const sale = contract({
  id: 'goods-sale',
  name: '货物销售合同',
  description: '销售货物，含交货、验收、质保和逾期责任',
  category: 'sales',
  version: 1,
  contract_type: 'sales',
  roles: ['供方', '需方'],
  subject: '货物买卖事宜',
  variables: goods,
  clauses: clausesFor('甲方', '乙方'),
})

/**
 * Roles and arguments are both swapped against the sale. Swapping just one would make the heading
 * call 甲方 the buyer and the clauses the seller, or the reverse.
 */
export const purchase = contract({
  id: 'goods-purchase',
  name: '货物采购合同',
  description: '采购货物，验收合格后付款，含质保',
  category: 'procurement',
  version: 1,
  contract_type: 'purchase',
  roles: ['需方', '供方'],
  subject: '货物买卖事宜',
  variables: goods,
  clauses: clausesFor('乙方', '甲方'),
})
