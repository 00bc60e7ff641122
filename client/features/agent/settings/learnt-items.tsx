/*
 * Shows one titled list of learnt items, each with its name and facts, or the text for an empty
 * list when nothing is left to show. People who can manage get a button to disable an item and one
 * to delete its content. Both send the kind and id through the hooks in learning.ts, and the list
 * itself changes only when new items are passed in.
 */
import { useState } from 'react'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { RowAction } from '#client/ui/row-action.tsx'
import type { LearningKind } from '#domain/learning/api.ts'
import { useDisableLearningItem, useRedactLearningItem } from './learning.ts'

/**
 * Counted after redacted items are dropped: of ten items with three redacted, seven are shown, and
 * of twelve live ones the first eight.
 */
const mostShown = 8

interface LearntItem {
  id: string
  name: string
  facts: string
  lifecycle_state: string
}

interface LearntItemsProps {
  kind: LearningKind
  title: string
  note: string
  empty: string
  /** What the button that deletes one is called. */
  remove: string
  canManage: boolean
  items: readonly LearntItem[]
}

export function LearntItems({ kind, title, note, empty, remove, canManage, items }: LearntItemsProps) {
  // One hook serves all rows, so the pending state is asked for by kind and id; otherwise one
  // request would block the button in each row.
  const disabling = useDisableLearningItem()
  const shown = items.filter(({ lifecycle_state }) => lifecycle_state !== 'redacted').slice(0, mostShown)
  return (
    <section aria-label={title} className="border-b last:border-b-0">
      <header className="flex flex-wrap items-baseline gap-x-3 px-table-cell-x pt-2.5 pb-1">
        <h3 className="font-medium text-sm">{title}</h3>
        <p className="text-muted-foreground text-xs">{note}</p>
      </header>
      {shown.length === 0 && <p className="px-table-cell-x pb-3 text-muted-foreground text-sm">{empty}</p>}
      <ul className="divide-y">
        {shown.map(({ id, name, facts, lifecycle_state }) => (
          <li key={id} className="flex min-h-11 items-center gap-2 py-1 pr-2 pl-table-cell-x">
            <div className="min-w-0 flex-1">
              <p className="truncate text-sm" title={name}>
                {name}
              </p>
              <p className="text-muted-foreground text-xs tabular-nums">{facts}</p>
            </div>
            {canManage && lifecycle_state !== 'disabled' && (
              <RowAction
                disabled={disabling.isPendingOn(`${kind}/${id}`)}
                onClick={() => disabling.mutate({ params: { kind, id }, body: { action: 'disable' } })}
              >
                停用
              </RowAction>
            )}
            {canManage && <LearningDeleteButton kind={kind} id={id} label={remove} />}
          </li>
        ))}
      </ul>
    </section>
  )
}

interface LearningDeleteButtonProps {
  kind: LearningKind
  id: string
  label: string
}

/**
 * Every row keeps its own question open or closed. The dialog is mounted only while asking, and
 * onConfirm returns the promise of the request, so the dialog can wait for its outcome.
 */
function LearningDeleteButton({ kind, id, label }: LearningDeleteButtonProps) {
  const [isAsking, setAsking] = useState(false)
  const { mutateAsync } = useRedactLearningItem()
  return (
    <>
      <RowAction aria-label={label} onClick={() => setAsking(true)}>
        删除内容
      </RowAction>
      {isAsking && (
        <ConfirmDialog
          title="永久删除这条学习内容？"
          action="确认删除内容"
          cancel="返回"
          onConfirm={() => mutateAsync({ params: { kind, id } })}
          onClose={() => setAsking(false)}
        >
          删除后系统会保留不含业务内容的质量统计，但不会再显示或使用这条内容；此操作不可撤销。
        </ConfirmDialog>
      )}
    </>
  )
}
