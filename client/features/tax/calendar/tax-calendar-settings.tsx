/*
 * Lets a company choose which tax rules its calendar follows and how it is reminded. The outer
 * component stops without a company or outside the CN jurisdiction; the view inside loads rules
 * and configs and waits for both. The choices then join the two by rule id, drop the rules that do
 * not concern the company and sort the rest into cards. All writes come from one hook, whose
 * single busy flag locks the controls for change while any write is pending.
 */
import { ArrowLeftIcon } from '@phosphor-icons/react/ArrowLeft'
import { ArrowsClockwiseIcon } from '@phosphor-icons/react/ArrowsClockwise'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { JurisdictionFeatureNotice } from '#client/features/workspaces/index.ts'
import { Alert, AlertDescription, AlertTitle } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { type TaxCalendarConfig, type TaxCalendarRule, taxCalendarApi } from '#domain/tax/calendar/api.ts'
import { concerns, filerTypeOf } from '#domain/tax/filings.ts'
import type { Workspace } from '#domain/workspaces/record.ts'
import { TaxCalendarRuleRow } from './tax-calendar-rule-row.tsx'
import {
  useCreateTaxCalendarConfig,
  useEnableAllTaxCalendarRules,
  useRegenerateTaxCalendarTasks,
  useTaxCalendarConfigs,
  useTaxCalendarRules,
  useUpdateTaxCalendarConfig,
} from './use-tax-calendar.ts'

export default function TaxCalendarSettings() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  const jurisdiction = jurisdictionOf(company)
  if (jurisdiction !== 'CN') return <JurisdictionFeatureNotice jurisdiction={jurisdiction} />
  // The key remounts the view when the company changes, so a pending write of one company does not
  // keep the controls of another locked.
  return <TaxCalendarSettingsView key={company.id} company={company} />
}

function TaxCalendarSettingsView({ company }: { company: Workspace }) {
  const rules = useTaxCalendarRules()
  const configs = useTaxCalendarConfigs(company.id)
  // Shaped like a single query for ListState. The data is there only once both lists are, because
  // a rule shown without the configs would look switched off.
  const both = {
    data: rules.data && configs.data && { rules: rules.data, configs: configs.data },
    error: rules.error ?? configs.error,
    // Fetches both again, including the one that had succeeded.
    refetch: () => Promise.all([rules.refetch(), configs.refetch()]),
  }
  return (
    <ListState list={both} what="税务日历配置">
      {(known) => <Choices company={company} {...known} />}
    </ListState>
  )
}

interface ChoicesProps {
  company: Workspace
  rules: readonly TaxCalendarRule[]
  configs: readonly TaxCalendarConfig[]
}

/**
 * Rules are matched to these cards by category, so a new category needs an entry here; without one
 * its rules would be counted but not drawn.
 */
const cards = [
  { category: 'monthly', title: '每月常规申报', note: '每月按期申报的税种' },
  { category: 'special', title: '年度 / 特殊事项', note: '年度汇算、工商年报、特殊申报等' },
] as const

function Choices({ company, rules, configs }: ChoicesProps) {
  const { may } = usePermissions()
  const changes = useChanges(rules)
  // A rule missing from this map has no config yet and counts as off.
  const configOf = new Map(configs.map((config) => [config.rule_id, config]))
  // A rule that no longer concerns the company drops out of the cards and the count, even if its
  // config is still enabled.
  const applicable = rules.filter(({ applies_to, registered_only }) =>
    concerns({ filers: applies_to, isForRegistered: registered_only }, company),
  )
  // Counts over the applicable rules, not the configs. With 甲 and 丙 on but only 甲 and 乙 applicable
  // this gives 1 of 2, so enabling all stays possible; with none applicable, 0 equals 0 and the
  // button is disabled.
  const enabled = applicable.filter(({ id }) => configOf.get(id)?.enabled).length
  const { enableAll, renewal, isBusy } = changes
  const workspace_id = company.id
  // Buttons for enabling all and refreshing are left out when the right is missing, while the rule
  // switches stay visible but disabled, so a viewer can still read the settings.
  return (
    <div className="grid grid-cols-1 gap-3">
      <PageIntro title="税务日历配置" text="启用适用税种，系统将自动生成报税待办并提前提醒">
        <Button asChild variant="outline">
          <Link to="/tax-calendar">
            <ArrowLeftIcon aria-hidden />
            返回日历
          </Link>
        </Button>
        {may(taxCalendarApi.enableAll) && (
          <Button
            type="button"
            variant="outline"
            disabled={isBusy || enabled === applicable.length}
            onClick={() => enableAll.mutate({ body: { workspace_id } })}
          >
            全部启用
          </Button>
        )}
        {may(taxCalendarApi.regenerate) && (
          <Button type="button" disabled={isBusy} onClick={() => renewal.mutate({ body: { workspace_id } })}>
            <ArrowsClockwiseIcon aria-hidden className={cn(renewal.isPending && 'motion-safe:animate-spin')} />
            刷新任务
          </Button>
        )}
      </PageIntro>
      {filerTypeOf(company) === null && (
        <Notice title="未设置纳税人类型">
          建议先在「设置 → 基本信息」中设置纳税人类型（小规模 / 一般纳税人 / 个体工商户）， 以便系统精准推荐适用税种。
        </Notice>
      )}
      {enabled === 0 && <Notice title="开始配置">尚未启用任何税种，请在下方打开适用的税种。</Notice>}
      {cards.map(({ category, title, note }) => {
        // Filters the applicable rules, so a card can end up empty; it then keeps its title and
        // says that nothing applies.
        const shown = applicable.filter((rule) => rule.category === category)
        return (
          <Card key={category} role="region" aria-label={title}>
            <CardBar title={<h3>{title}</h3>} note={note} />
            {shown.length === 0 && <p className="p-card text-muted-foreground text-sm">暂无适用项</p>}
            <ul className="@container">
              {shown.map((rule) => (
                <TaxCalendarRuleRow
                  key={rule.id}
                  rule={rule}
                  config={configOf.get(rule.id)}
                  onSwitch={changes.switchRule}
                  onChannel={changes.switchChannel}
                  isBusy={isBusy || !may(taxCalendarApi.updateConfig)}
                />
              ))}
            </ul>
          </Card>
        )
      })}
    </div>
  )
}

const Notice = ({ title, children }: { title: string; children: React.ReactNode }) => (
  <Alert>
    <InfoIcon aria-hidden />
    <AlertTitle>{title}</AlertTitle>
    <AlertDescription>{children}</AlertDescription>
  </Alert>
)

/** Everything that can be changed here; one change at a time. */
function useChanges(rules: readonly TaxCalendarRule[]) {
  const nameOf = (id: string) => rules.find((rule) => rule.id === id)?.display_name
  const failed = '操作失败'
  const creation = useCreateTaxCalendarConfig({ done: '已启用', more: ({ rule_id }) => nameOf(rule_id), failed })
  // One mutation serves both the rule switch and the channel switch, and the presence of channels
  // in the request tells them apart. { enabled: false } gives '已停用', { channels: ['in_app'] }
  // gives '已关闭邮件提醒'. An empty channel list is still truthy and so still reads as a channel change.
  const update = useUpdateTaxCalendarConfig({
    done: (_, { body = {} }) => {
      if (body.channels) return body.channels.includes('email') ? '已开启邮件提醒' : '已关闭邮件提醒'
      return body.enabled ? '已启用' : '已停用'
    },
    // The rule's name is added only when the rule itself was switched, not for a channel.
    more: ({ rule_id }, { body = {} }) => (body.channels ? undefined : nameOf(rule_id)),
    failed,
  })
  const enableAll = useEnableAllTaxCalendarRules({
    done: '已全部启用',
    more: ({ enabled }) => `共启用 ${enabled} 个税种`,
    failed,
  })
  const renewal = useRegenerateTaxCalendarTasks({
    done: '已刷新任务',
    more: ({ inserted }) => `新增 ${inserted} 个待办`,
    failed: '刷新失败',
  })
  // The busy flag covers all four mutations together. This matters for channels, since an update
  // sends the whole list worked out from the config on screen, and two overlapping ones could undo
  // each other.
  return {
    enableAll,
    renewal,
    isBusy: [creation, update, enableAll, renewal].some(({ isPending }) => isPending),
    // An existing config is updated either way. Without one, switching on creates it from the
    // rule's id alone, and switching off sends nothing, as there is nothing to turn off.
    switchRule: (rule: TaxCalendarRule, enabled: boolean, config?: TaxCalendarConfig) => {
      if (config) update.mutate({ params: { id: config.id }, body: { enabled } })
      else if (enabled) creation.mutate({ body: { rule_id: rule.id } })
    },
    switchChannel: ({ id, channels }: TaxCalendarConfig, channel: 'email', isOn: boolean) => {
      // Taking the channel out first keeps it from appearing twice when it is switched on, and
      // leaves the other channels as they were. From ['in_app', 'email'], off sends ['in_app'] and
      // on sends ['in_app', 'email'].
      const others = channels.filter((one) => one !== channel)
      update.mutate({ params: { id }, body: { channels: isOn ? [...others, channel] : others } })
    },
  }
}
