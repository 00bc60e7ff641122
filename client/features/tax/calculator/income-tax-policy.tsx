/*
 * Supplies the texts of the income tax policy card: the relief steps, the general rate, how to
 * file, and the policies named as their basis. Both sectionsOf and basisOf split the same policies
 * with incomeTaxTerms and are handed to PolicyCard, which calls them with the loaded list.
 */
import type { TaxPolicy } from '#domain/tax/api.ts'
import { conditionsOfSize, incomeSteps, incomeTaxTerms } from '#domain/tax/income-terms.ts'
import { rateText } from '#domain/tax/rule-versions/labels.ts'
import { PolicyCard, type PolicyCardProps, type PolicySection } from './policy-card.tsx'

const reliefSection = (policies: readonly TaxPolicy[], widest: TaxPolicy): PolicySection => ({
  title: '小型微利企业',
  lines: incomeSteps(policies).map(({ income, text, rate }) => (
    <>
      应纳税所得额 <b>{income}</b>：{text}
      <b>{rate}</b>
    </>
  )),
  notes: ['认定条件：', ...conditionsOfSize(widest).map((condition) => `· ${condition}`)],
})

function sectionsOf(policies: readonly TaxPolicy[]): PolicySection[] {
  const { small, general } = incomeTaxTerms(policies)
  // The last relief policy supplies the size conditions for the whole section, so this depends on
  // the order of small; with no relief the section is left out.
  const widest = small.at(-1)
  return [
    ...(widest ? [reliefSection(policies, widest)] : []),
    {
      title: '一般企业',
      lines: [
        <>
          法定税率：<b>{general ? rateText(general) : '—'}</b>
        </>,
        <>
          高新技术企业：<b>15%</b>（需另行认定）
        </>,
      ],
    },
    {
      title: '申报方式',
      lines: [
        <>
          季度预缴：每季结束后 <b>15日</b>内申报
        </>,
        <>
          年度汇算：次年 <b>5月31日</b>前汇算清缴
        </>,
      ],
    },
  ]
}

/**
 * Relief comes first, then the general policy, and their documents are named in that order.
 */
function basisOf(policies: readonly TaxPolicy[]): TaxPolicy[] {
  const { small, general } = incomeTaxTerms(policies)
  return general ? [...small, general] : small
}

export const IncomeTaxPolicy = (props: Pick<PolicyCardProps, 'list' | 'shown'>) => (
  <PolicyCard title="企业所得税政策说明" height="h-90" sectionsOf={sectionsOf} basisOf={basisOf} {...props} />
)
