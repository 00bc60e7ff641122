import type { Account } from './api.ts'

export interface AccountTaxHint {
  level: 'warning' | 'info'
  text: string
}

/** What to mind when an account is used, by the code that it has in the chart of larger companies. */
export const AccountTaxHints: Readonly<Record<string, AccountTaxHint>> = {
  2211: {
    level: 'warning',
    text: '向个人股东分红须代扣20%个人所得税，先代扣后转账，并于次月15日前完成个税扣缴申报。',
  },
  6603: {
    level: 'info',
    text: '向关联方借款利息：需注意债资比限制（一般企业2:1），超出部分不得税前扣除；同时须符合独立交易原则。',
  },
  660201: {
    level: 'warning',
    text: '业务招待费税前扣除：实际发生额的60%，且不超过当年销售收入5‰；超出部分汇算清缴时需纳税调增。',
  },
  660202: {
    level: 'info',
    text: '广告费及业务宣传费税前扣除上限为当年销售收入15%（部分行业30%），超限部分可结转以后年度扣除。',
  },
  660301: { level: 'info', text: '职工福利费税前扣除上限为工资薪金总额14%，超出部分汇算清缴时需纳税调增。' },
  660302: { level: 'info', text: '工会经费税前扣除上限为工资薪金总额2%，需取得工会收据方可扣除。' },
  660303: {
    level: 'info',
    text: '职工教育经费税前扣除上限为工资薪金总额8%（高新技术企业）或2.5%（一般企业）。',
  },
  660601: {
    level: 'info',
    text: '公益性捐赠税前扣除上限为年利润总额12%，超出部分可结转以后三年扣除；需取得公益组织捐赠票据。',
  },
}

/** Charts differ in their codes, so the name tells which hint fits. It is looked for in "上级科目/科目". */
const fittingNames: readonly [code: keyof typeof AccountTaxHints, name: RegExp][] = [
  ['2211', /应付(利润|股利)/],
  ['6603', /利息(支出|费用)|财务费用$/],
  ['660201', /业务招待费/],
  ['660202', /广告|业务宣传/],
  ['660301', /职工福利费/],
  ['660302', /工会经费/],
  ['660303', /职工教育经费/],
  ['660601', /捐赠支出|公益性捐赠/],
]

type Named = Pick<Account, 'id' | 'name' | 'parent_id'>

const pathOf = ({ name, parent_id }: Named, chart: readonly Named[]): string => {
  const parent = parent_id ? chart.find(({ id }) => id === parent_id) : undefined
  return parent ? `${pathOf(parent, chart)}/${name}` : name
}

export function accountTaxHintFor(account: Named, chart: readonly Named[]): AccountTaxHint | undefined {
  const path = pathOf(account, chart)
  const fitting = fittingNames.find(([, name]) => name.test(path))
  return fitting && AccountTaxHints[fitting[0]]
}
