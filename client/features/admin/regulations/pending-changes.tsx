import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import { type RegulationChangeCandidate, regulationChangesApi } from '#domain/legal/regulations/changes.ts'
import { regionLabel } from '#domain/regions/index.ts'
import { taxRulesApi } from '#domain/tax/rule-versions/api.ts'
import { AdminListPagination } from '../admin-list-pagination.tsx'
import { ChangeSheet } from './change-sheet.tsx'
import { useDismissRegulationCandidate, useRegulationCandidates } from './use-regulation-sources.ts'

export type Drafting = (kind: 'knowledge' | 'rule', change: RegulationChangeCandidate) => void

const columns: Column<RegulationChangeCandidate>[] = [
  { title: '原文', value: ({ title }) => title },
  { title: '来源', value: ({ source_name: name }) => name, isQuiet: true, width: 'w-58', isWideOnly: true },
  { title: '地区', value: ({ jurisdiction }) => regionLabel(jurisdiction), isQuiet: true, width: 'w-28' },
  {
    title: '变化',
    value: ({ diff_added_lines: added, diff_removed_lines: removed }) => `新增 ${added} 行，移除 ${removed} 行`,
    show: ({ previous_body_preview: before, diff_added_lines: added, diff_removed_lines: removed }) => (
      <span className="tabular-nums">
        <span className="text-success">新增 {added} 行</span>
        {removed > 0 && <span className="ml-2 text-destructive">移除 {removed} 行</span>}
        {before === null && (
          <ToneBadge tone="info" className="ml-2">
            首次捕获
          </ToneBadge>
        )}
      </span>
    ),
    width: 'w-52',
  },
  {
    title: '捕获于',
    value: ({ captured_at: at }) => momentText(at, 'timeOfYear'),
    isQuiet: true,
    width: 'w-28',
    isWideOnly: true,
  },
]

/** New texts of official pages, each to be made into a draft or left alone. */
export function PendingChanges({ onDraft }: { onDraft: Drafting }) {
  const { may } = usePermissions()
  const [page, setPage] = useState(1)
  const [openId, setOpenId] = useState<string>()
  const list = useRegulationCandidates('pending_review', page)
  const dismissal = useDismissRegulationCandidate()
  const { data } = list
  const queue = data?.candidates ?? []
  const open = queue.find(({ id }) => id === openId)
  const dismiss = ({ id }: RegulationChangeCandidate) => dismissal.mutate({ params: { id } })
  const mayDecide = may(regulationChangesApi.dismiss)
  return (
    <Card>
      <DataTable
        label="待审核变更"
        list={{ ...list, data: data?.candidates }}
        what="法规变更"
        columns={columns}
        keyOf={({ id }) => id}
        onOpen={({ id }) => setOpenId(id)}
        {...(mayDecide && {
          actions: (change: RegulationChangeCandidate) => (
            <RowAction
              aria-label={`忽略“${change.title}”的本次变更`}
              disabled={dismissal.isPending}
              onClick={() => dismiss(change)}
            >
              忽略
            </RowAction>
          ),
        })}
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
