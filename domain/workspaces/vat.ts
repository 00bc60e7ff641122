/** Of the rates at which general taxpayers sell. */
export type RateRule = `vat.general.rate.${13 | 9 | 6}`

export interface VatRateOption {
  readonly value: string
  readonly label: string
  readonly description: string
  readonly isRecommended?: boolean
  readonly isPreferential?: boolean
  readonly validUntil?: string
  /** What decides it, whatever it becomes. */
  readonly rule?: RateRule
  /** In the books of companies that chose it before the rule changed. */
  readonly formerValue?: string
}

type VatTaxpayer = 'general' | 'small_scale' | 'individual'

const preference = { isPreferential: true, validUntil: '2027-12-31' } as const

/**
 * What is offered to those below the threshold until the rules in force have arrived. A person in business pays the same
 * under another name.
 */
const reducedRates = (who: string): readonly VatRateOption[] => [
  { value: '0.01', label: '1%', description: `${who}优惠税率`, isRecommended: true, ...preference },
  { value: '0.03', label: '3%', description: `${who}标准税率` },
  { value: '0', label: '0%', description: '月销售额未达到10万元免税', ...preference },
]

const VatRateOptions: Readonly<Record<VatTaxpayer, readonly VatRateOption[]>> = {
  general: [
    {
      value: '0.13',
      label: '13%',
      description: '货物销售、加工修理修配服务',
      isRecommended: true,
      rule: 'vat.general.rate.13',
    },
    { value: '0.09', label: '9%', description: '交通运输、建筑、不动产租赁', rule: 'vat.general.rate.9' },
    { value: '0.06', label: '6%', description: '现代服务、金融服务、生活服务', rule: 'vat.general.rate.6' },
    { value: '0', label: '0%', description: '出口货物(零税率)' },
  ],
  small_scale: reducedRates('小规模纳税人'),
  individual: reducedRates('个体工商户'),
}

const taxpayerOf = (type: string | null | undefined): VatTaxpayer =>
  type === 'general' || type === 'individual' ? type : 'small_scale'

export const vatRatesFor = (taxpayerType: string | null | undefined): readonly VatRateOption[] =>
  VatRateOptions[taxpayerOf(taxpayerType)]

/** A company's usual rate, as a fraction: one stored for another kind of taxpayer doesn't outlive the change. */
export function effectiveVatRate(
  workspace: { taxpayer_type?: string | null; default_vat_rate?: number | null },
  offered: readonly VatRateOption[] = vatRatesFor(workspace.taxpayer_type),
): number {
  const isStored = (value: string | undefined) => value !== undefined && Number(value) === workspace.default_vat_rate
  const chosen =
    offered.find(({ value }) => isStored(value)) ?? offered.find(({ formerValue }) => isStored(formerValue))
  return Number((chosen ?? offered.find(({ isRecommended }) => isRecommended) ?? offered[0])?.value)
}

export interface TaxPolicyHint {
  title: string
  items: readonly string[]
  reference: string
}

/** Shown until the service's own policies have arrived. */
export const staticTaxPolicyHints: Readonly<Record<string, TaxPolicyHint>> = {
  small_scale: {
    title: '小规模纳税人税收优惠',
    items: ['3%征收率减按1%征收(2023.1.1 - 2027.12.31)', '月销售额未达到10万元免征增值税', '六税两费减半征收'],
    reference: '财政部 税务总局公告2026年第10号',
  },
  individual: {
    title: '个体工商户税收优惠',
    items: [
      '3%征收率减按1%征收(2023.1.1 - 2027.12.31)',
      '月销售额未达到10万元免征增值税',
      '年应纳税所得额≤200万减半征收个税',
    ],
    reference: '财政部 税务总局公告2023年第12号',
  },
  general: {
    title: '一般纳税人计税方法',
    items: ['应纳税额 = 销项税额 - 进项税额', '可抵扣进项税额', '按月申报纳税'],
    reference: '中华人民共和国增值税法',
  },
}
