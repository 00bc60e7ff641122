/*
 * Lists the changes that await a decision and opens one in a sheet, where it can be dismissed or
 * made into a draft. PendingChanges keeps the page number and the id of the opened change, and
 * looks the change up in the loaded list at each render. A dismissal is sent from here, by the row
 * or by the sheet, whereas drafting is left to the parent page through onDraft. Without the right
 * to dismiss, the texts can still be read but no action is offered.
 */
import { type ReactNode, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { CardActs } from '#client/ui/row-acts.tsx'
import { type RegulationChangeCandidate, regulationChangesApi } from '#domain/legal/regulations/changes.ts'
import { regionLabel } from '#domain/regions/index.ts'
import { taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import { ChangeSheet } from './change-sheet.tsx'
import { useDismissRegulationCandidate, useRegulationCandidates } from './use-regulation-sources.ts'

/**
 * The handed-off table takes the same type, so one callback of the parent page serves both lists.
 */
export type Drafting = (kind: 'knowledge' | 'rule', change: RegulationChangeCandidate) => void

/**
 * A first capture is recognised by null and not by the counts, so an earlier text that was empty
 * gets no badge. The removed part disappears at 0, while the added part is shown even then: 3
 * added and 0 removed gives 新增 3 行 alone.
 */
const Difference = ({ change }: { change: RegulationChangeCandidate }) => {
  const { previous_body_preview: before, diff_added_lines: added, diff_removed_lines: removed } = change
  return (
    <span className="tabular-nums">
      <span className="text-success">新增 {added} 行</span>
      {removed > 0 && <span className="ml-2 text-destructive">移除 {removed} 行</span>}
      {before === null && (
        <ToneBadge tone="info" className="ml-2">
          首次捕获
        </ToneBadge>
      )}
    </span>
  )
}

const capturedAt = ({ captured_at: at }: RegulationChangeCandidate) => momentText(at, 'timeOfYear')

const columns: Column<RegulationChangeCandidate>[] = [
  { title: '原文', value: ({ title }) => title },
  { title: '来源', value: ({ source_name: name }) => name, isQuiet: true, width: 'w-58', isWideOnly: true },
  { title: '地区', value: ({ jurisdiction }) => regionLabel(jurisdiction), isQuiet: true, width: 'w-28' },
  {
    title: '变化',
    // The same change in plain text, without the badge. Unlike show it names both counts even at
    // 0, so 3 and 0 give 新增 3 行，移除 0 行.
    value: ({ diff_added_lines: added, diff_removed_lines: removed }) => `新增 ${added} 行，移除 ${removed} 行`,
    show: (change) => <Difference change={change} />,
    width: 'w-52',
  },
  {
    title: '捕获于',
    value: capturedAt,
    isQuiet: true,
    width: 'w-28',
    isWideOnly: true,
  },
]

/**
 * The row in its card form. The name of the source is left out when it equals the title, which
 * would otherwise put the same words on the card twice.
 */
const ChangeCard = ({ change, actions }: { change: RegulationChangeCandidate; actions: ReactNode }) => (
  <div className="grid grid-cols-1 gap-1">
    <div className="flex items-start gap-2">
      <span className="min-w-0 flex-1 font-medium">{change.title}</span>
      <CardActs>{actions}</CardActs>
    </div>
    <span className="text-muted-foreground text-xs">
      {change.source_name !== change.title && `${change.source_name} · `}
      {regionLabel(change.jurisdiction)} · {capturedAt(change)}
    </span>
    <span className="text-xs">
      <Difference change={change} />
    </span>
  </div>
)

/** New texts of official pages, each to be made into a draft or left alone. */
export function PendingChanges({ onDraft }: { onDraft: Drafting }) {
  const { may } = usePermissions()
  const [page, setPage] = useState(1)
  // Only the id is kept, so the sheet follows the list: after a refetch it shows the fresh object,
  // and once the change is gone from the loaded page, the lookup gives undefined and the sheet
  // disappears. The lookup also hands ChangeSheet an object taken from queue itself, which its
  // search by reference depends on.
  const [openId, setOpenId] = useState<string>()
  const list = useRegulationCandidates('pending_review', page)
  // One mutation serves all rows and the sheet, so while a dismissal is running, every dismiss
  // button is disabled and not just the one that was pressed.
  const dismissal = useDismissRegulationCandidate()
  const { data } = list
  const queue = data?.candidates ?? []
  const open = queue.find(({ id }) => id === openId)
  const dismiss = ({ id }: RegulationChangeCandidate) => dismissal.mutate({ params: { id } })
  // The right to dismiss governs all the actions here, the knowledge draft included. The rule
  // draft asks for taxRulesApi.create on top of it.
  const mayDecide = may(regulationChangesApi.dismiss)
  const actions = (change: RegulationChangeCandidate) => (
    <RowAction
      aria-label={`忽略“${change.title}”的本次变更`}
      disabled={dismissal.isPending}
      onClick={() => dismiss(change)}
    >
      忽略
    </RowAction>
  )
  // Spreading the actions conditionally leaves the prop out altogether when nothing may be
  // decided, instead of passing false to the table.
  return (
    <Card>
      <DataTable
        label="待审核变更"
        list={{ ...list, data: data?.candidates }}
        what="法规变更"
        columns={columns}
        keyOf={({ id }) => id}
        onOpen={({ id }) => setOpenId(id)}
        {...(mayDecide && { actions })}
        card={(change) => <ChangeCard change={change} actions={mayDecide && actions(change)} />}
        actionsWidth="w-18"
        empty="暂无待审核变更。来源检查成功不等于法规已经发布。"
      />
      {data && <AdminListPagination pagination={data.pagination} unit="项待审核证据" onPageChange={setPage} />}
      {open && (
        <ChangeSheet change={open} queue={queue} onOpen={(change) => setOpenId(change?.id)}>
          {mayDecide && (
            <>
              <Button
                type="button"
                variant="ghost"
                className="text-muted-foreground sm:mr-auto"
                disabled={dismissal.isPending}
                onClick={() => dismiss(open)}
              >
                忽略本次变更
              </Button>
              {may(taxRulesApi.create) && (
                <Button type="button" variant="outline" onClick={() => onDraft('rule', open)}>
                  创建计算规则草稿
                </Button>
              )}
              <Button type="button" onClick={() => onDraft('knowledge', open)}>
                整理为知识草稿
              </Button>
            </>
          )}
        </ChangeSheet>
      )}
    </Card>
  )
}
