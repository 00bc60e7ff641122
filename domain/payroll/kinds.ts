/** The registers of income on which the company withholds tax, beside monthly wages. */
export const WithheldKinds = [
  'labor_fee',
  'annual_bonus',
  'dividend',
  'royalty',
  'equity_incentive',
  'property_transfer',
  'severance',
  'pension_deduction',
  'discount_housing',
  'incidental',
  'pension_payment',
] as const
export type WithheldKind = (typeof WithheldKinds)[number]

export const EmploymentTypes = ['employee', 'insurance_agent', 'securities_broker', 'other'] as const
export type EmploymentType = (typeof EmploymentTypes)[number]

/** Before it, another law taxed income. */
export const firstTaxedMonth = '2019-01'
