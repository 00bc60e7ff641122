import type { TaxPolicy } from '#domain/tax/api.ts'
import { rateText } from '#domain/tax/rule-versions/labels.ts'
import { smallScaleTerms, vatPolicyFor } from '#domain/tax/vat-terms.ts'
import { PolicyCard, type PolicyCardProps, type PolicySection } from './policy-card.tsx'

const generalSales = [
  { category: 'goods', label: '货物' },
  { category: 'transport', label: '交通运输/建筑' },
  { category: 'service', label: '现代服务业' },
  { category: 'export', label: '出口（零税率）' },
] as const

function sectionsOf(policies: readonly TaxPolicy[]): PolicySection[] {
  const general = generalSales.flatMap(({ category, label }) => {
    const policy = vatPolicyFor(policies, { taxpayer_type: 'general', category })
    return policy ? [{ label, rate: rateText(policy) }] : []
  })
  return [
    {
      title: '小规模纳税人',
      lines: smallScaleTerms(policies).map(({ sales, terms: [before, figure, after] }) => (
        <>
          月销售额 <b>{sales}</b>：{before}
          <b>{figure}</b>
          {after}
        </>
      )),
      notes: ['不得抵扣进项税额'],
    },
    {
      title: '一般纳税人',
      lines: general.map(({ label, rate }) => (
        <>
          {label}：<b>{rate}</b>
        </>
      )),
      notes: ['可凭专票抵扣进项税额'],
    },
  ]
}

export const VatPolicy = (props: Pick<PolicyCardProps, 'list' | 'shown'>) => (
  <PolicyCard
    title="增值税政策说明"
    height="h-60"
    sectionsOf={sectionsOf}
    basisOf={(policies) => policies}
    {...props}
  />
)
