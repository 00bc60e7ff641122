interface NumberFact {
  kind: 'number'
}
interface YesOrNoFact {
  kind: 'boolean'
}
interface TextFact {
  kind: 'text'
  /** The texts that there can be; without them, any text will do. */
  values?: readonly string[]
}
export type TaxFact = NumberFact | YesOrNoFact | TextFact

const number = { kind: 'number' } as const
const yesOrNo = { kind: 'boolean' } as const
const text = { kind: 'text' } as const
const oneOf = <const Values extends readonly string[]>(...values: Values) => ({ kind: 'text', values }) as const

const taxpayer_type = oneOf('small_scale', 'general', 'individual')

/** What a rule's conditions can ask for: whatever its tax fills in, with amounts in yuan. */
const facts = {
  vat: {
    taxpayer_type,
    /** What a general taxpayer sells. */
    category: oneOf('goods', 'transport', 'service', 'export'),
    monthly_sales: number,
  },
  income_tax: {
    taxable_income: number,
    employees: number,
    total_assets: number,
    zone_code: oneOf('CN-GD-SZ-QH', 'CN-HI-FTP'),
    registered_in_zone: yesOrNo,
    catalog_industry_match: yesOrNo,
    /** In percent. */
    main_business_revenue_ratio: number,
    substantive_operations: yesOrNo,
  },
  /** No calculation reads these rules yet. */
  surtax: {
    taxpayer_type,
    enterprise_type: text,
    monthly_sales: number,
    total_assets: number,
    surtax_kind: text,
    location_type: text,
  },
} as const satisfies Record<string, Record<string, TaxFact>>

export type RuledTax = keyof typeof facts

type ValueOf<Fact> = Fact extends NumberFact
  ? number
  : Fact extends YesOrNoFact
    ? boolean
    : Fact extends { values: readonly (infer Value)[] }
      ? Value
      : string

/** Whatever isn't known stays out. */
export type FactsFor<Tax extends RuledTax> = {
  [Name in keyof (typeof facts)[Tax]]?: ValueOf<(typeof facts)[Tax][Name]> | undefined
}

export const taxFactsOf = (tax: RuledTax): Readonly<Record<string, TaxFact>> => facts[tax]

/** Exemptions and rates of a tax compete with each other. */
const taxes = {
  vat_rate: 'vat',
  vat_exemption: 'vat',
  income_tax_rate: 'income_tax',
  surtax_rate: 'surtax',
} as const satisfies Record<string, RuledTax>

export type TaxRuleType = keyof typeof taxes

export const taxOfRule = (type: string): RuledTax | undefined => (taxes as Readonly<Record<string, RuledTax>>)[type]
