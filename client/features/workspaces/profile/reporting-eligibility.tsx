import { frameworkLabel, type JurisdictionCode, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { assessmentLabel } from '#domain/workspaces/reporting.ts'
import type { FactName } from '../fields/company-facts.ts'
import { Fact } from '../fields/fact.tsx'
import type { ProfileSection } from './use-profile-editing.ts'

const accountable: FactName[] = [
  'reporting_profile.is_publicly_accountable',
  'reporting_profile.is_regulated_financial_entity',
]

const questions: Readonly<Record<JurisdictionCode, readonly FactName[]>> = {
  CN: [...accountable, 'reporting_profile.group_reporting_role'],
  HK: accountable,
  MO: ['reporting_profile.organized_accounting_required', 'reporting_profile.has_mandatory_full_reporting_obligation'],
  US: [],
}

/** Which accounting framework the service finds fitting, and the facts that it goes by. */
export function ReportingEligibility({ shown, isEditing }: ProfileSection) {
  const facts = shown.reporting_profile
  if (!facts) return null
  const jurisdiction = jurisdictionOf(shown)
  const framework = facts.recommended_framework
  return (
    <>
      <section
        data-testid="reporting-eligibility-summary"
        className="grid gap-1 rounded-card border bg-muted/30 p-3 text-sm sm:col-span-2"
      >
        <div className="flex flex-wrap items-baseline justify-between gap-2">
          <h4 className="font-medium text-body">会计制度适用性</h4>
          <span className="text-muted-foreground text-xs">规则版本 {facts.rule_version}</span>
        </div>
        <p>{assessmentLabel(facts.assessment_status)}</p>
        {framework && <p>建议框架：{frameworkLabel(jurisdiction, framework) ?? framework}</p>}
        {facts.assessment_reasons.map((reason) => (
          <p key={reason} className="text-muted-foreground">
            {reason}
          </p>
        ))}
        {isEditing && <p className="text-muted-foreground text-xs">保存本节后，系统会按同一工作区资料重新评估。</p>}
      </section>
      {questions[jurisdiction].map((name) => (
        <Fact key={name} name={name} />
      ))}
    </>
  )
}
