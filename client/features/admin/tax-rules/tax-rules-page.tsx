/*
 * Lists the tax rules with two filters and offers the acts that can be done on each. TaxRulesPage
 * holds the filters and the two dialogs' state, and passes the same actions to the table rows and
 * to the cards. useNextStep picks the one write that moves a rule's newest version forward;
 * publishing hands its answer back to the page, which opens a dialog if knowledge entries have
 * become outdated. The small functions above the columns turn a rule into text for both layouts.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type ReactNode, useState } from 'react'
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Card } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable, figureColumn } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { CardActs, RowActs } from '#client/ui/row-acts.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { labelOf, optionsOf } from '#domain/options.ts'
import type { TaxRuleType } from '#domain/tax/facts.ts'
import { type PublishedTaxRule, type TaxRule, taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import { formatTaxRuleCalculation, TaxRuleStatusLabels, TaxRuleTypeLabels } from '#domain/tax/rule-versions/labels.ts'
import { OutdatedEntriesDialog } from './outdated-entries-dialog.tsx'
import {
  useApproveTaxRule,
  usePublishTaxRule,
  useRetireTaxRule,
  useSubmitTaxRuleReview,
  useTaxRules,
} from './use-tax-rules.ts'

/**
 * The value "all" is known to this page only; it is taken out again before the query is built.
 */
const types = [{ value: 'all', label: '所有类型' }, ...optionsOf(TaxRuleTypeLabels)] as const
/**
 * The values are strings because they go into the query as is_active just as they stand.
 */
const statuses = [
  { value: 'all', label: '全部' },
  { value: 'true', label: '活跃' },
  { value: 'false', label: '已停用' },
] as const

/**
 * Names the rules that go before and after this one. With preceded_by ['免征'] and an empty
 * followed_by the second entry is false and filtered out, which leaves "后于 免征". With neither, the
 * result is an empty string, and the empty:hidden class of the elements around it takes away the
 * blank line.
 */
const neighbours = ({ preceded_by: before, followed_by: after }: TaxRule): string =>
  [before.length > 0 && `后于 ${before.join('、')}`, after.length > 0 && `先于 ${after.join('、')}`]
    .filter((text) => text !== false)
    .join('；')

const periodOf = ({ effective_from: from, effective_to: to }: TaxRule): string => `${from} → ${to ?? '∞'}`

const Status = ({ rule: { status } }: { rule: TaxRule }) => <StateBadge>{TaxRuleStatusLabels[status]}</StateBadge>

/**
 * Tells whether the rule is in force, which is a separate matter from the status of its newest
 * version: a rule whose newest version is a draft can still be active through an earlier one.
 */
function Effect({ rule }: { rule: TaxRule }) {
  if (!rule.is_active) return <span className="text-muted-foreground">未生效</span>
  return <StateBadge>生效中</StateBadge>
}

/** What companies pay by today, where the newest version says something else. */
function otherCalculationInForce({ calculation, calculation_in_force: inForce }: TaxRule): string {
  // Take a newest version at rate 0.03 with 0.01 in force: the texts differ, so "1.00%" is
  // returned. Equal texts give an empty string, and so does a rule with nothing in force.
  const current = inForce ? formatTaxRuleCalculation(inForce) : ''
  // The printed texts are compared, not the objects, so two calculations that print alike count as
  // the same.
  return current === formatTaxRuleCalculation(calculation) ? '' : current
}

const columns: Column<TaxRule>[] = [
  {
    title: '类型',
    value: ({ rule_type: type }) => labelOf(TaxRuleTypeLabels, type),
    show: ({ rule_type: type }) => <ToneBadge>{labelOf(TaxRuleTypeLabels, type)}</ToneBadge>,
    width: 'w-26',
    isWideOnly: true,
  },
  {
    title: '名称',
    value: ({ name }) => name,
    show: ({ name }) => <span className="whitespace-normal font-medium">{name}</span>,
    // Cut off, it would leave out the very rule that goes first.
    below: (rule) => (
      <>
        <span className="block truncate">{rule.description}</span>
        <span className="block whitespace-normal pb-1.5 empty:hidden">{neighbours(rule)}</span>
      </>
    ),
  },
  {
    title: '计算',
    value: ({ calculation }) => formatTaxRuleCalculation(calculation),
    show: ({ calculation }) => (
      <span className="font-mono text-xs" title={formatTaxRuleCalculation(calculation)}>
        {formatTaxRuleCalculation(calculation)}
      </span>
    ),
    width: 'w-24',
  },
  figureColumn({ title: '优先级', value: ({ priority }) => priority, width: 'w-18', isWideOnly: true }),
  {
    title: '生效期',
    value: periodOf,
    show: (rule) => <span className="whitespace-normal">{periodOf(rule)}</span>,
    width: 'w-48 @max-3xl:w-32',
  },
  {
    title: '版本状态',
    // A status without a label gives an empty string, so that the column's value is always text.
    value: ({ status }) => TaxRuleStatusLabels[status] ?? '',
    show: (rule) => <Status rule={rule} />,
    width: 'w-20',
  },
  {
    title: '当前生效',
    value: ({ is_active: isActive }) => (isActive ? '生效中' : '未生效'),
    show: (rule) => <Effect rule={rule} />,
    below: otherCalculationInForce,
    width: 'w-22',
  },
]

/**
 * The same facts as the table's columns, gathered into one block. It uses the same helpers as the
 * columns, so a change in wording there reaches both layouts.
 */
const RuleCard = ({ rule, actions }: { rule: TaxRule; actions: ReactNode }) => (
  <div className="grid grid-cols-1 gap-1.5">
    <div className="flex min-h-6 items-start gap-2">
      <span className="min-w-0 flex-1 font-medium">{rule.name}</span>
      <CardActs>{actions}</CardActs>
    </div>
    <span className="flex flex-wrap items-center gap-1.5">
      <ToneBadge>{labelOf(TaxRuleTypeLabels, rule.rule_type)}</ToneBadge>
      <Status rule={rule} />
      <Effect rule={rule} />
      <span className="text-muted-foreground text-xs">{otherCalculationInForce(rule)}</span>
    </span>
    <span className="text-muted-foreground text-xs">
      {formatTaxRuleCalculation(rule.calculation)} · {periodOf(rule)} · 优先级 {rule.priority}
    </span>
    <span className="text-muted-foreground text-xs empty:hidden">{neighbours(rule)}</span>
  </div>
)

/** The one step that comes next for a rule's newest version. */
function useNextStep(onPublished: (rule: PublishedTaxRule) => void) {
  // All three hooks run on every render, whichever step a rule needs, because React requires the
  // same hooks in the same order. The choice between them comes later, per rule, in the returned
  // function.
  const [submit, approve, publish] = [useSubmitTaxRuleReview(), useApproveTaxRule(), usePublishTaxRule(onPublished)]
  const steps = {
    draft: { label: '提交审核', write: submit },
    in_review: { label: '运行验证并批准', write: approve },
    approved: { label: '发布', write: publish },
  } as const
  return ({ id, status, version_number }: TaxRule) => {
    // Statuses without a further step, such as published, give false, and the row then has no next
    // step. This check must stay ahead of the lookup, as it is what makes the cast below hold.
    if (!(status in steps)) return false
    const { label, write } = steps[status as keyof typeof steps]
    // The version number goes along with the id, so the request names the very version that the
    // row showed and not just whichever is newest when it arrives.
    const run = () => write.mutate({ params: { id }, body: { version_number } })
    // Pending is asked for by id, since the same write serves all the rows.
    return { label, run, isBusy: write.isPendingOn(id) }
  }
}

export default function TaxRulesPage() {
  const { may } = usePermissions()
  const navigate = useNavigate()
  const [type, setType] = useState<TaxRuleType | 'all'>('all')
  const [status, setStatus] = useState<(typeof statuses)[number]['value']>('all')
  // The rule whose retirement is being confirmed; null means that the dialog is closed.
  const [retiring, setRetiring] = useState<TaxRule | null>(null)
  const retirement = useRetireTaxRule()
  // Holds the answer to the last publishing. The dialog below opens only if that answer lists
  // outdated entries, and closing it sets this back to null.
  const [published, setPublished] = useState<PublishedTaxRule | null>(null)
  const nextStep = useNextStep(setPublished)
  // Spreading false adds no key, so a filter left at "all" is missing from the query altogether.
  // Choosing "false" under status does send is_active, as it is a non-empty string.
  const list = useTaxRules({
    ...(type !== 'all' && { rule_type: type }),
    ...(status !== 'all' && { is_active: status }),
  })
  const mayChange = may(taxRulesApi.update)
  // The version history is open to whoever sees the list. The next step, editing and retiring need
  // the permission to update, and a rule that already has a retired_at can't be retired again.
  const actions = (rule: TaxRule) => (
    <RowActs
      of={rule.name}
      next={mayChange && nextStep(rule)}
      others={[
        { label: '版本历史', run: () => void navigate(`/admin/tax-rules/${rule.id}/versions`) },
        mayChange && { label: '编辑', run: () => void navigate(`/admin/tax-rules/${rule.id}`) },
        mayChange && !rule.retired_at && { label: '停用', run: () => setRetiring(rule), isRemoval: true },
      ]}
    />
  )
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        actions={
          may(taxRulesApi.create) && (
            <PageAction icon={PlusIcon} label="新建规则" onClick={() => void navigate('/admin/tax-rules/new')} />
          )
        }
      >
        <FilterChoice label="规则类型" value={type} options={types} onChange={setType} />
        <FilterChoice label="状态" value={status} options={statuses} onChange={setStatus} />
      </FilterBar>
      <Card>
        <DataTable
          label="税务规则"
          list={list}
          what="税务规则"
          columns={columns}
          keyOf={({ id }) => id}
          actions={actions}
          actionsWidth="w-36"
          card={(rule) => <RuleCard rule={rule} actions={actions(rule)} />}
          empty="暂无规则"
        />
      </Card>
      {published && published.outdated.entries.length > 0 && (
        <OutdatedEntriesDialog rule={published} onClose={() => setPublished(null)} />
      )}
      {retiring && (
        <ConfirmDialog
          title="停用规则?"
          action="确认停用"
          busy="处理中..."
          onConfirm={() => retirement.mutateAsync({ params: { id: retiring.id } })}
          onClose={() => setRetiring(null)}
        >
          规则「{retiring.name}
          」会停止参与后续计算，历史版本、审核记录与既有计算引用都会保留。以前期间的补报和更正也不再使用该规则。
        </ConfirmDialog>
      )}
    </PageContainer>
  )
}
