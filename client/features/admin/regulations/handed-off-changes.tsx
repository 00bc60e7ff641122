/*
 * Tabulates the changes that have been handed on, with the state of the knowledge entry and of the
 * calculation rule belonging to each. The parent page owns the query and the page number and
 * passes the list in, because it uses the same list for a tab count and for the knowledge dialog.
 * A change may lack one of the two drafts; its row menu then offers to add it, and the choice goes
 * back to the page through onDraft.
 */
import { Link } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import {
  handoffKnowledgeStatusLabel,
  type RegulationChangeCandidate,
  regulationChangesApi,
} from '#domain/legal/regulations/changes.ts'
import { labelOf } from '#domain/options.ts'
import { taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import { TaxRuleStatusLabels } from '#domain/tax/rule-versions/labels.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import type { Drafting } from './pending-changes.tsx'
import { formatRegulationTime } from './regulation-time.ts'
import type { useRegulationCandidates } from './use-regulation-sources.ts'

/**
 * Takes the first of the three that isn't null or undefined, so a change with a rule but no
 * knowledge entry goes by the name of its rule. An empty string counts as present and doesn't fall
 * through.
 */
const titleOf = (change: RegulationChangeCandidate): string =>
  change.kb_question ?? change.executable_rule_name ?? change.source_name

/**
 * The version id alone decides whether a rule exists; the key, the number and the status are read
 * only after that test. A missing status is looked up as an empty string, because labelOf is given
 * a string in any case.
 */
const ruleOf = (change: RegulationChangeCandidate): string =>
  change.executable_rule_version_id
    ? `${change.executable_rule_key} · 版本 ${change.executable_rule_version_number} · ${labelOf(TaxRuleStatusLabels, change.executable_rule_status ?? '')}`
    : '—'

const columns: Column<RegulationChangeCandidate>[] = [
  {
    title: '草稿',
    value: titleOf,
    show: (change) => <span className="font-medium">{titleOf(change)}</span>,
    // rule_converted_at is used only when converted_at is null or undefined.
    below: (change) =>
      `${change.source_name} · 最近整理 ${formatRegulationTime(change.converted_at ?? change.rule_converted_at)}`,
  },
  {
    title: '知识',
    // Plain text for the cell that show draws as a badge. Both test the entry's id first, so a
    // change without an entry gives a dash in either form, and the two must be changed together.
    value: (change) => (change.compliance_kb_item_id ? handoffKnowledgeStatusLabel(change) : '—'),
    show: (change) =>
      change.compliance_kb_item_id ? (
        <ToneBadge tone={change.kb_is_published ? 'primary' : 'neutral'}>
          {handoffKnowledgeStatusLabel(change)}
        </ToneBadge>
      ) : (
        '—'
      ),
    width: 'w-52',
  },
  { title: '计算规则', value: ruleOf, width: 'w-72', isWideOnly: true },
  {
    title: '来源捕获',
    value: ({ captured_at: at }) => momentText(at, 'timeOfYear'),
    isQuiet: true,
    width: 'w-28',
    isWideOnly: true,
  },
]

interface HandedOffChangesProps {
  /**
   * The query result as a whole and not just its rows. The table receives its other fields by
   * spreading, with data replaced by the candidates; the total and the pagination are read from
   * the original data.
   */
  list: ReturnType<typeof useRegulationCandidates>
  onPageChange: (page: number) => void
  onDraft: Drafting
}

/** What has become of the changes of which somebody made a draft. */
export function HandedOffChanges({ list, onPageChange, onDraft }: HandedOffChangesProps) {
  const { may } = usePermissions()
  const { data } = list
  // Needed for both menu entries, while the rule draft also requires taxRulesApi.create. An entry
  // becomes false once the change has the id of that kind of draft, so a change with a knowledge
  // entry and no rule is offered 补充计算规则草稿 alone.
  const mayDraft = may(regulationChangesApi.convert)
  return (
    <Card>
      <CardBar note="这里只展示采集证据的交接状态，不会自动改变用户可见的法规问答或计算规则；知识内容、审核、发布和索引统一在合规知识审核页面管理。">
        <Button asChild variant="outline" size="sm">
          <Link to="/admin/compliance-kb">进入知识审核与发布</Link>
        </Button>
      </CardBar>
      <DataTable
        label="已转交知识审核"
        list={{ ...list, data: data?.candidates }}
        what="交接记录"
        columns={columns}
        keyOf={({ id }) => id}
        actions={(change) => (
          <RowActs
            of={titleOf(change)}
            others={[
              mayDraft &&
                !change.compliance_kb_item_id && { label: '补充知识草稿', run: () => onDraft('knowledge', change) },
              mayDraft &&
                may(taxRulesApi.create) &&
                !change.executable_rule_version_id && {
                  label: '补充计算规则草稿',
                  run: () => onDraft('rule', change),
                },
            ]}
          />
        )}
        actionsWidth="w-12"
        empty="尚无已整理的法规知识草稿。"
      />
      {data && data.total > 0 && (
        <p className="border-t px-table-cell-x py-2 text-muted-foreground text-xs">
          原始证据和历史版本会继续保留；新版本正式发布时，旧版本自动退出用户检索。
        </p>
      )}
      {data && <AdminListPagination pagination={data.pagination} unit="项已转交记录" onPageChange={onPageChange} />}
    </Card>
  )
}
