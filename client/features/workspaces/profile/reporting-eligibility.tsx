import { useId } from 'react'
import { Choice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { frameworkLabel, type JurisdictionCode, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import type { Option } from '#domain/options.ts'
import { assessmentLabel, type ReportingFacts } from '#domain/workspaces/reporting.ts'
import type { ProfileSection } from './use-profile-editing.ts'

const unknown = { value: 'unknown', label: '待确认' }
const no = { value: 'no', label: '否' }
const yes = { value: 'yes', label: '是' }

type YesOrNo = Exclude<keyof ReportingFacts, 'group_reporting_role'>

interface Question {
  fact: YesOrNo
  label: string
  options: readonly Option[]
}

const accountable: Question[] = [
  { fact: 'is_publicly_accountable', label: '是否属于公众责任主体', options: [unknown, no, yes] },
  { fact: 'is_regulated_financial_entity', label: '是否属于受规管金融或保险主体', options: [unknown, no, yes] },
]

const questions: Readonly<Record<JurisdictionCode, readonly Question[]>> = {
  CN: accountable,
  HK: accountable,
  MO: [
    { fact: 'organized_accounting_required', label: '是否依法须设置有组织会计', options: [unknown, yes, no] },
    {
      fact: 'has_mandatory_full_reporting_obligation',
      label: '是否属于依法强制采用完整准则的主体',
      options: [unknown, no, yes],
    },
  ],
  US: [],
}

const roles = [
  unknown,
  { value: 'none', label: '不属于企业集团母／子公司' },
  { value: 'parent', label: '母公司' },
  { value: 'subsidiary', label: '子公司' },
]

const answerOf = (fact: boolean | null): string => (fact === null ? 'unknown' : fact ? 'yes' : 'no')
const factOf = (answer: string): boolean | null => (answer === 'unknown' ? null : answer === 'yes')

/** Which accounting framework the service finds fitting, and the facts that it goes by. */
export function ReportingEligibility({ shown, isEditing, isLocked, change }: ProfileSection) {
  const id = useId()
  const facts = shown.reporting_profile
  if (!facts) return null
  const jurisdiction = jurisdictionOf(shown)
  const framework = facts.recommended_framework
  const tell = (changed: Partial<ReportingFacts>) => change({ reporting_profile: { ...facts, ...changed } })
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
      {questions[jurisdiction].map(({ fact, label, options }) => (
        <Field key={fact} label={label} htmlFor={id + fact}>
          <Choice
            id={id + fact}
            disabled={isLocked}
            value={answerOf(facts[fact])}
            options={options}
            onChange={(answer) => tell({ [fact]: factOf(answer) })}
          />
        </Field>
      ))}
      {jurisdiction === 'CN' && (
        <Field label="企业集团报告角色" htmlFor={`${id}role`}>
          <Choice
            id={`${id}role`}
            disabled={isLocked}
            value={facts.group_reporting_role ?? 'unknown'}
            options={roles}
            onChange={(role) =>
              tell({
                group_reporting_role: role === 'unknown' ? null : (role as ReportingFacts['group_reporting_role']),
              })
            }
          />
        </Field>
      )}
    </>
  )
}
