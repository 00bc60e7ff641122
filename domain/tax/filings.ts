/** Who files, as rules tell them apart. */
export type FilerType = 'small_scale' | 'general' | 'individual'

/** Filings that the year's announcements give a window of their own. */
export const TaxCalendarEventKeys = {
  cit_annual: '企业所得税汇算清缴',
  iit_business_annual: '个税经营所得年度汇算清缴',
  iit_comprehensive: '个税综合年度汇算清缴',
  iit_fee_refund: '个税手续费返还',
  aic_annual: '工商年报',
  disability_fund: '残疾人就业保障金',
  real_estate_tax: '房产税（按年申报）',
  land_use_tax: '城镇土地使用税（按年申报）',
} as const
export type TaxCalendarEventKey = keyof typeof TaxCalendarEventKeys

export type FilingKey = 'vat' | 'cit_prepaid' | 'iit_business' | 'iit_withholding' | 'stamp_duty' | TaxCalendarEventKey

/** A kind of filing. */
export interface Filing {
  key: FilingKey
  name: string
  description: string
  /** VAT is due by the month from general taxpayers, by the quarter from others. */
  every: 'month' | 'quarter' | 'vat period' | 'year'
  /** Nobody named: everybody files it. */
  filers: readonly FilerType[]
  /** Without a business licence there is nothing to file. */
  isForRegistered?: boolean
  isOnByDefault: boolean
  /** Of a year, "05-31"; without one it differs by place, and waits for its window to be announced. */
  lastDay?: string
  /** A yearly filing tells of the year before, unless it is a tax on what is owned. */
  isOfSameYear?: boolean
  steps: readonly string[]
  documents: readonly string[]
}

const companies = ['small_scale', 'general'] as const
const individuals = ['individual'] as const

export const Filings: readonly Filing[] = [
  {
    key: 'vat',
    name: '增值税及附加税费申报',
    description: '一般纳税人按月、其他纳税人按季申报增值税，并同时申报城市维护建设税和教育费附加',
    every: 'vat period',
    filers: [],
    isOnByDefault: true,
    steps: ['核对本期开具和取得的发票与账面收入', '生成并确认增值税申报表', '在电子税务局提交申报并缴款'],
    documents: ['本期销项发票汇总', '本期进项抵扣清单（一般纳税人）', '未开票收入明细'],
  },
  {
    key: 'cit_prepaid',
    name: '企业所得税预缴申报',
    description: '按季度累计利润预缴企业所得税',
    every: 'quarter',
    filers: companies,
    isOnByDefault: true,
    steps: ['完成季度末结账，核对利润总额', '生成并确认季度预缴申报表', '在电子税务局提交申报并缴款'],
    documents: ['季度利润表和资产负债表', '季度平均从业人数和资产总额'],
  },
  {
    key: 'iit_business',
    name: '个人所得税经营所得预缴申报',
    description: '个体工商户、个人独资企业和合伙企业的经营者按季度预缴个人所得税',
    every: 'quarter',
    filers: individuals,
    isOnByDefault: true,
    steps: [
      '核对本年累计收入和成本费用',
      '在电子税务局或自然人电子税务局（扣缴端）填报经营所得预缴申报',
      '提交申报并缴款',
    ],
    documents: ['本年累计利润表', '经营者减除费用和专项扣除资料'],
  },
  {
    key: 'iit_withholding',
    name: '个人所得税代扣代缴申报',
    description: '为员工工资薪金等所得代扣代缴个人所得税；当月没有发放工资的，也需要零申报',
    every: 'month',
    filers: [],
    isOnByDefault: true,
    steps: [
      '核对上月实际发放的工资、奖金和劳务报酬',
      '更新员工的专项附加扣除信息',
      '在自然人电子税务局（扣缴端）提交申报并缴款',
    ],
    documents: ['上月工资发放表', '社保和住房公积金缴纳明细'],
  },
  {
    key: 'stamp_duty',
    name: '印花税申报',
    description: '按季度汇总申报合同、产权转移书据和营业账簿的印花税',
    every: 'quarter',
    filers: [],
    isOnByDefault: false,
    steps: ['汇总本季度签订的应税合同和账簿', '在电子税务局采集税源信息', '提交申报并缴款'],
    documents: ['本季度合同清单', '实收资本和资本公积变动情况'],
  },
  {
    key: 'cit_annual',
    name: TaxCalendarEventKeys.cit_annual,
    description: '上一年度企业所得税的汇总清算，多退少补',
    every: 'year',
    filers: companies,
    isOnByDefault: true,
    lastDay: '05-31',
    steps: [
      '完成上一年度结账，逐项核对纳税调整',
      '生成并确认年度纳税申报表',
      '在电子税务局提交申报，补缴税款或申请退税',
    ],
    documents: ['年度财务报表', '纳税调整事项的凭证和合同', '亏损弥补和研发费用资料'],
  },
  {
    key: 'iit_business_annual',
    name: TaxCalendarEventKeys.iit_business_annual,
    description: '经营者上一年度经营所得的汇总清算，多退少补',
    every: 'year',
    filers: individuals,
    isOnByDefault: true,
    lastDay: '03-31',
    steps: ['核对上一年度收入、成本和费用', '在自然人电子税务局填报经营所得年度汇算', '补缴税款或申请退税'],
    documents: ['年度利润表', '经营者专项附加扣除资料'],
  },
  {
    key: 'iit_comprehensive',
    name: TaxCalendarEventKeys.iit_comprehensive,
    description: '提醒员工办理上一年度综合所得汇算，或由单位代为办理',
    every: 'year',
    filers: [],
    isOnByDefault: false,
    lastDay: '06-30',
    steps: ['通知员工在个人所得税 App 中核对上一年度收入和扣除', '需要单位代办的，取得员工书面确认后集中申报'],
    documents: ['员工上一年度收入和已缴税额', '委托单位代办的书面确认'],
  },
  {
    key: 'iit_fee_refund',
    name: TaxCalendarEventKeys.iit_fee_refund,
    description: '扣缴义务人申请上一年度代扣代缴个人所得税的手续费',
    every: 'year',
    filers: [],
    isOnByDefault: false,
    steps: ['在自然人电子税务局（扣缴端）核对上一年度代扣税额', '提交手续费退付申请'],
    documents: ['上一年度代扣代缴税额明细', '单位银行账户信息'],
  },
  {
    key: 'aic_annual',
    name: TaxCalendarEventKeys.aic_annual,
    description: '向市场监督管理部门报送上一年度报告并公示',
    every: 'year',
    filers: [],
    isForRegistered: true,
    isOnByDefault: true,
    lastDay: '06-30',
    steps: ['登录国家企业信用信息公示系统', '填写上一年度经营、出资和社保信息', '提交并公示'],
    documents: ['营业执照信息', '上一年度资产负债表和利润表', '股东出资和社保缴纳信息'],
  },
  {
    key: 'disability_fund',
    name: TaxCalendarEventKeys.disability_fund,
    description: '按上一年度在职职工人数和工资总额申报；申报期由各地确定',
    every: 'year',
    filers: [],
    isOnByDefault: false,
    steps: ['统计上一年度在职职工人数和工资总额', '安排残疾人就业的，先完成人数审核', '在电子税务局提交申报并缴款'],
    documents: ['上一年度工资总额和平均人数', '残疾职工的证件和社保记录'],
  },
  {
    key: 'real_estate_tax',
    name: TaxCalendarEventKeys.real_estate_tax,
    description: '自有房产按年申报房产税；申报期由各地确定',
    every: 'year',
    filers: [],
    isOnByDefault: false,
    isOfSameYear: true,
    steps: ['核对房产原值和出租情况', '在电子税务局更新税源信息', '提交申报并缴款'],
    documents: ['房产证和购置发票', '房屋租赁合同'],
  },
  {
    key: 'land_use_tax',
    name: TaxCalendarEventKeys.land_use_tax,
    description: '占用城镇土地按年申报；申报期由各地确定',
    every: 'year',
    filers: [],
    isOnByDefault: false,
    isOfSameYear: true,
    steps: ['核对占地面积和土地等级', '在电子税务局更新税源信息', '提交申报并缴款'],
    documents: ['土地使用证或不动产权证'],
  },
]

/** The report to the registrar is due like a tax return, but is none. */
export const isTaxReturn = (key: string): boolean => key !== 'aic_annual'

export const filingOf = (key: string): Filing | undefined => Filings.find((filing) => filing.key === key)

/** What decides about a company's filings. */
export interface Filer {
  taxpayer_type?: string | null
  entity_type?: string | null
  company_type?: string | null
}

/** The income of these is taxed as their owners'. */
const ownersPay = ({ taxpayer_type, entity_type, company_type }: Filer): boolean =>
  taxpayer_type === 'individual' ||
  entity_type === 'individual_business' ||
  entity_type === 'freelancer' ||
  company_type === 'sole_proprietorship' ||
  company_type === 'partnership'

/** A 个体工商户 is stored as a small-scale taxpayer, and still files as an individual. Null while nobody has said. */
export function filerTypeOf(filer: Filer): FilerType | null {
  if (ownersPay(filer)) return 'individual'
  return companies.find((type) => type === filer.taxpayer_type) ?? null
}

/** Whether a company has to do with a filing; while its type is unknown, with all of them. */
export function concerns({ filers, isForRegistered }: Pick<Filing, 'filers' | 'isForRegistered'>, filer: Filer) {
  if (isForRegistered && filer.entity_type === 'freelancer') return false
  const type = filerTypeOf(filer)
  return type === null || filers.length === 0 || filers.includes(type)
}

/** What a company begins with. One that hasn't told its type yet files as a small company would. */
export const defaultFilings = (filer: Filer): Filing[] => {
  const likely = { ...filer, taxpayer_type: filer.taxpayer_type ?? 'small_scale' }
  return Filings.filter((filing) => filing.isOnByDefault && concerns(filing, likely))
}
