/*
 * Lays out the balance sheet, income statement and cash flow statement of small enterprises as
 * data: numbered lines that hold either a formula over account codes or a sum of other lines. For
 * the first two, evaluateForm shares the accounts out among the formula lines, then works out the
 * sums in the order they stand, so a sum must come after any sum it names, as 30 comes after 15
 * and 29. Lines refer to each other by number alone, and so do the two maps of names at the end.
 * Ratios and named income figures come from these forms even for a company that shows the general
 * ones.
 */
import { called, credit, creditors, debit, debitors, derived, line, part, subtotal, to, total } from './form.ts'
import {
  type BalanceForm,
  type CashFlowForm,
  heldBefore,
  type IncomeForm,
  interest,
  inventories,
  investments,
  longTermAssets,
  operatingExpenses,
  paid,
  purchases,
  received,
  sales,
  taxes,
} from './forms.ts'

/*
 * The forms of 《小企业会计准则》. What our accounts can't fill stands at nothing; what people add to the chart goes to the
 * line that names its first digits.
 */

export const smallBalanceSheet: BalanceForm = {
  assets: {
    current_assets: [
      line(1, '货币资金', debit('1001', '1002', '1012')),
      line(2, '短期投资', debit('1101')),
      line(3, '应收票据', debit('1121')),
      line(4, '应收账款', debitors('1122', '2203')),
      line(5, '预付账款', debitors('1123', '2202')),
      line(6, '应收股利', debit('1131')),
      line(7, '应收利息', debit('1132')),
      line(8, '其他应收款', debit('1221')),
      line(9, '存货', debit(...inventories)),
      part(10, '其中：原材料', debit('1403')),
      part(11, '在产品', debit('4')),
      part(12, '库存商品', debit('1405')),
      part(13, '周转材料', debit('1411')),
      line(14, '其他流动资产', debit('10', '11', '12', '13', '14', '1901')),
    ],
    current_assets_total: subtotal(15, '流动资产合计', [...to(1, 9), 14]),
    non_current_assets: [
      line(16, '长期债券投资', debit('1501')),
      line(17, '长期股权投资', debit('1511')),
      line(18, '固定资产原价', debit('1601')),
      line(19, '减：累计折旧', credit('1602')),
      derived(20, '固定资产账面价值', [18], [19]),
      line(21, '在建工程', debit('1604')),
      line(22, '工程物资', debit('1605')),
      line(23, '固定资产清理', debit('1606')),
      line(24, '生产性生物资产', debit('1621', '1622')),
      line(25, '无形资产', debit('1701', '1702')),
      line(26, '开发支出', debit('4301')),
      line(27, '长期待摊费用', debit('1801')),
      line(28, '其他非流动资产', debit('1')),
    ],
    non_current_assets_total: subtotal(29, '非流动资产合计', [16, 17, ...to(20, 28)]),
    total_assets: total(30, '资产总计', [15, 29]),
  },
  liabilities: {
    current_liabilities: [
      line(31, '短期借款', credit('2001')),
      line(32, '应付票据', credit('2201')),
      line(33, '应付账款', creditors('2202', '1123')),
      line(34, '预收账款', creditors('2203', '1122')),
      line(35, '应付职工薪酬', credit('2211')),
      line(36, '应交税费', credit('2221')),
      line(37, '应付利息', credit('2231')),
      line(38, '应付利润', credit('2232')),
      line(39, '其他应付款', credit('2241')),
      line(40, '其他流动负债', credit('20', '21', '22', '23', '24')),
    ],
    current_liabilities_total: subtotal(41, '流动负债合计', to(31, 40)),
    non_current_liabilities: [
      line(42, '长期借款', credit('2501')),
      line(43, '长期应付款', credit('2701')),
      line(44, '递延收益', credit('2401')),
      line(45, '其他非流动负债', credit('2')),
    ],
    non_current_liabilities_total: subtotal(46, '非流动负债合计', to(42, 45)),
    total_liabilities: subtotal(47, '负债合计', [41, 46]),
  },
  equity: {
    equity_items: [
      line(48, '实收资本（或股本）', credit('3001')),
      line(49, '资本公积', credit('3002', '30')),
      line(50, '盈余公积', credit('3101')),
      line(51, '未分配利润', credit('3103', '3104', '3', '5', '6')),
    ],
    total_equity: subtotal(52, '所有者权益（或股东权益）合计', to(48, 51)),
    total_liabilities_and_equity: total(53, '负债和所有者权益（或股东权益）总计', [47, 52]),
  },
}

/**
 * Keeps the code and its purposes together in one term. Passed as a plain string, the code would
 * become a term of its own that names the whole account. So '5601' with '广告费' and '宣传费' gives side
 * debit and the single term { codes: ['5601'], purposes: ['广告费', '宣传费'] }. The lines built with it
 * are parts, evaluated only over the accounts that the line above them has taken.
 */
const ofPurpose = (code: string, ...purposes: string[]) => debit({ codes: [code], purposes })

export const smallIncomeStatement: IncomeForm = {
  items: [
    { ...line(1, '一、营业收入', credit('5001', '5051', { codes: ['5', '6'], direction: 'credit' })), level: 0 },
    line(2, '减：营业成本', debit('5401', '5402')),
    line(3, '税金及附加', debit('5403')),
    part(4, '其中：消费税', ofPurpose('5403', '消费税')),
    part(5, '营业税', ofPurpose('5403', '营业税')),
    part(6, '城市维护建设税', ofPurpose('5403', '城市维护建设税', '城建税')),
    part(7, '资源税', ofPurpose('5403', '资源税')),
    part(8, '土地增值税', ofPurpose('5403', '土地增值税')),
    part(9, '城镇土地使用税、房产税、车船税、印花税', ofPurpose('5403', '土地使用税', '房产税', '车船税', '印花税')),
    part(
      10,
      '教育费附加、矿产资源补偿费、排污费',
      ofPurpose('5403', '教育费附加', '教育附加', '矿产资源补偿费', '排污费'),
    ),
    line(11, '销售费用', debit('5601')),
    part(12, '其中：商品维修费', ofPurpose('5601', '维修费')),
    part(13, '广告费和业务宣传费', ofPurpose('5601', '广告费', '宣传费')),
    line(14, '管理费用', debit('5602', { codes: ['5', '6'], direction: 'debit' })),
    part(15, '其中：开办费', ofPurpose('5602', '开办费')),
    part(16, '业务招待费', ofPurpose('5602', '招待费')),
    part(17, '研究费用', ofPurpose('5602', '研究费', '研发费')),
    line(18, '财务费用', debit('5603')),
    part(19, '其中：利息费用（收入以“-”号填列）', ofPurpose('5603', '利息')),
    line(20, '加：投资收益（损失以“-”号填列）', credit('5111', called('公允价值变动损益', '净敞口套期损益'))),
    subtotal(21, '二、营业利润（亏损以“-”号填列）', [1, 20], [2, 3, 11, 14, 18]),
    line(22, '加：营业外收入', credit('5301', called('其他收益', '资产处置损益', '资产处置收益'))),
    part(23, '其中：政府补助', credit({ codes: ['5301'], purposes: ['政府补助'] })),
    line(24, '减：营业外支出', debit('5711', called('信用减值损失', '资产减值损失'))),
    part(25, '其中：坏账损失', ofPurpose('5711', '坏账')),
    part(26, '无法收回的长期债券投资损失', ofPurpose('5711', '债券投资')),
    part(27, '无法收回的长期股权投资损失', ofPurpose('5711', '股权投资')),
    part(28, '自然灾害等不可抗力因素造成的损失', ofPurpose('5711', '自然灾害', '不可抗力')),
    part(29, '税收滞纳金', ofPurpose('5711', '滞纳金')),
    subtotal(30, '三、利润总额（亏损总额以“-”号填列）', [21, 22], [24]),
    line(31, '减：所得税费用', debit('5801')),
    total(32, '四、净利润（净亏损以“-”号填列）', [30], [31]),
  ],
  revenue: [1, 20, 22],
  expenses: [2, 3, 11, 14, 18, 24, 31],
}

export const smallCashFlowStatement: CashFlowForm = {
  operating_activities: [
    line(1, '销售产成品、商品、提供劳务收到的现金', received(...sales)),
    line(2, '收到其他与经营活动有关的现金', {
      ...received('5301', '1221', '2241', '2401', '5603', '2221', interest),
      takesRest: true,
    }),
    line(3, '购买原材料、商品、接受劳务支付的现金', paid(...purchases)),
    line(4, '支付的职工薪酬', paid('2211')),
    line(5, '支付的税费', paid(...taxes)),
    line(6, '支付其他与经营活动有关的现金', { ...paid(...operatingExpenses), takesRest: true }),
  ],
  operating_activities_total: subtotal(7, '经营活动产生的现金流量净额', [1, 2], to(3, 6)),
  investing_activities: [
    line(8, '收回短期投资、长期债券投资和长期股权投资收到的现金', received(...investments)),
    line(9, '取得投资收益收到的现金', received('1131', '1132', '5111')),
    line(10, '处置固定资产、无形资产和其他非流动资产收回的现金净额', received('1606', '1701', '1621')),
    line(11, '短期投资、长期债券投资和长期股权投资支付的现金', paid(...investments)),
    line(12, '购建固定资产、无形资产和其他非流动资产支付的现金', paid(...longTermAssets)),
  ],
  investing_activities_total: subtotal(13, '投资活动产生的现金流量净额', to(8, 10), [11, 12]),
  financing_activities: [
    line(14, '取得借款收到的现金', received('2001', '2501')),
    line(15, '吸收投资者投资收到的现金', received('3001', '3002')),
    line(16, '偿还借款本金支付的现金', paid('2001', '2501')),
    line(17, '偿还借款利息支付的现金', paid('2231', interest)),
    line(18, '分配利润支付的现金', paid('2232')),
  ],
  financing_activities_total: subtotal(19, '筹资活动产生的现金流量净额', [14, 15], to(16, 18)),
  net_increase: subtotal(20, '四、现金净增加额', [7, 13, 19]),
  beginning_balance: line(21, '加：期初现金余额', heldBefore),
  ending_balance: total(22, '五、期末现金余额', [20, 21]),
}

/** Numbers of lines that other figures are made of. */
export const smallBalanceLines = {
  cash: 1,
  notesReceivable: 3,
  accountsReceivable: 4,
  inventories: 9,
  current: 15,
  assets: 30,
  notesPayable: 32,
  accountsPayable: 33,
  currentLiabilities: 41,
  liabilities: 47,
  equity: 52,
}
/**
 * The keys become the names in IncomeFigures, so a new entry gives incomeFigures another figure. A
 * number that no line of smallIncomeStatement bears raises no error: amountOf answers 0n for it.
 * For a sum such as netProfit, incomeAccounts returns the accounts of subtracted lines along with
 * those of added ones, because addTo joins them whatever the sign.
 */
export const smallIncomeLines = {
  revenue: 1,
  costOfSales: 2,
  taxes: 3,
  sellingExpenses: 11,
  adminExpenses: 14,
  /** Part of the line above. */
  researchExpenses: 17,
  financialExpenses: 18,
  investmentIncome: 20,
  nonOperatingIncome: 22,
  nonOperatingExpenses: 24,
  /** Before income tax. */
  totalProfit: 30,
  netProfit: 32,
}
