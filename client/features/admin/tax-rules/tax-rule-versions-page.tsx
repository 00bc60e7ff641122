/*
 * Shows the history of one tax rule as a list of cards, one for each version. Two reads share the
 * id from the route: the rule gives the heading its name and type, and the versions fill the list
 * through ListState. VersionCard lays out a single version and leaves its conditions to
 * Conditions.
 */
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { Link, useParams } from 'react-router'
import { ExternalLink } from '#client/shell/external-link.tsx'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import type { TaxRuleVersion } from '#domain/tax/rule-versions/api.ts'
import { conditionValueText, formatTaxRuleCalculation, TaxRuleStatusLabels } from '#domain/tax/rule-versions/labels.ts'
import { useTaxRule, useTaxRuleVersions } from './use-tax-rules.ts'

/**
 * An empty list is spelled out as "no condition", so that a rule that applies everywhere isn't
 * mistaken for one whose conditions failed to show.
 */
const Conditions = ({ conditions }: Pick<TaxRuleVersion, 'conditions'>) =>
  conditions.length === 0 ? (
    '无条件'
  ) : (
    <ul className="list-disc pl-4 font-mono text-xs leading-5">
      {conditions.map(({ field, operator, value }) => {
        // Field, operator and value are joined with single spaces, so a condition on monthly_sales
        // with lte reads "monthly_sales lte" followed by the value's text. The same string is the
        // row's key, as a condition carries no id here.
        const text = `${field} ${operator} ${conditionValueText(value)}`
        return <li key={text}>{text}</li>
      })}
    </ul>
  )

/**
 * Absent values each have their own reading: no effective_to shows as ∞, no published_at as not
 * yet published, no fixtures_passed_at as not yet verified. The end of selection and the handover
 * appear only when their dates are set, and an empty change reason gives no note. A status without
 * a label is shown with the label for retired.
 */
const VersionCard = ({ version }: { version: TaxRuleVersion }) => (
  <Card>
    <CardBar
      title={
        <span className="flex flex-wrap items-center gap-2">
          <ToneBadge>版本 {version.version_number}</ToneBadge>
          <ToneBadge tone={version.status === 'published' ? 'primary' : 'neutral'}>
            {TaxRuleStatusLabels[version.status] ?? TaxRuleStatusLabels.retired}
          </ToneBadge>
          <Moment at={version.created_at} form="time" />
        </span>
      }
      note={version.change_reason && `变更原因: ${version.change_reason}`}
    />
    <dl className="grid gap-x-6 gap-y-3 p-card sm:grid-cols-2">
      <Fact name="计算方式">
        <span className="font-mono">{formatTaxRuleCalculation(version.calculation)}</span>
      </Fact>
      <Fact name="生效期">
        {version.effective_from} → {version.effective_to ?? '∞'}
        {version.selection_end_date && (
          <span className="block text-muted-foreground text-xs">
            已由后续版本于 {version.selection_end_date} 结束运行选择
          </span>
        )}
      </Fact>
      <Fact name="匹配条件" isWide>
        <Conditions conditions={version.conditions} />
      </Fact>
      <Fact name="权威依据" isWide>
        <ExternalLink href={version.authority_url} className="text-primary hover:underline">
          {version.authority_title} · {version.authority_reference}
        </ExternalLink>
      </Fact>
      <Fact name="验证样例">{version.fixtures_passed_at ? '已通过' : '尚未验证'}</Fact>
      <Fact name="发布时间">
        {version.published_at ? <Moment at={version.published_at} form="time" /> : '尚未发布'}
      </Fact>
      {version.superseded_at && (
        <Fact name="版本交接" isWide>
          <Moment at={version.superseded_at} form="time" /> · {version.superseded_by_actor}
        </Fact>
      )}
    </dl>
  </Card>
)

export default function TaxRuleVersionsPage() {
  const { id } = useParams()
  // Needed for the heading alone. The list below doesn't wait for it, so until the rule arrives
  // the heading is simply left out while the versions may already be showing.
  const { data: rule } = useTaxRule(id)
  return (
    <PageContainer variant="narrow" className="grid grid-cols-1 gap-3">
      <div className="flex flex-wrap items-center gap-2">
        <Button asChild variant="ghost">
          <Link to="/admin/tax-rules">
            <ArrowLeftIcon aria-hidden />
            返回
          </Link>
        </Button>
        {rule && (
          <p className="min-w-0 truncate font-medium text-sm">
            {rule.name} <span className="font-normal text-muted-foreground">· {rule.rule_type}</span>
          </p>
        )}
      </div>
      <ListState
        list={useTaxRuleVersions(id)}
        what="版本历史"
        loading={<LoadingIndicator size="large" className="h-64" />}
      >
        {(versions) =>
          versions.length === 0 ? (
            <Card className="p-card text-muted-foreground text-sm">暂无历史版本。每次更新规则都会自动创建快照。</Card>
          ) : (
            <ul aria-label="版本历史" className="grid gap-3">
              {versions.map((version) => (
                <li key={version.id}>
                  <VersionCard version={version} />
                </li>
              ))}
            </ul>
          )
        }
      </ListState>
    </PageContainer>
  )
}
