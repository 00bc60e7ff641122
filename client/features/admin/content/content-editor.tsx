import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { EyeSlashIcon } from '@phosphor-icons/react/EyeSlash'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { type ReactNode, useState } from 'react'
import { newestOf } from '#client/shell/newest-of.ts'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { cn } from '#client/ui/cn.ts'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { FilterBar } from '#client/ui/filter-bar.tsx'
import type { Asked } from '#client/ui/list-state.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'

interface Content {
  id: string
}

interface ContentEditorProps<Item extends Content> {
  /** What the list holds: "FAQ". */
  what: string
  list: Asked<readonly Item[]>
  /** Where the list has a title of its own for a failure. */
  failure?: string
  /** The name comes first: it heads the cards of a phone. */
  columns: readonly Column<Item>[]
  nameOf: (item: Item) => string
  /** Whoever may only read sees no buttons. */
  mayWrite: boolean
  /** Says beside the button what the list is for. */
  intro?: string
  /** Narrow the list. */
  filters?: ReactNode
  /** The button that begins a new one: "新建 FAQ". */
  create: string
  /** The dialog in which one is written; without an item, a new one. */
  form: (item: Item | undefined, onClose: () => void) => ReactNode
  /** Fails only after telling the user. */
  remove: (item: Item) => Promise<unknown>
  /** Where the question before a deletion has words of its own. */
  removal?: { title?: string; question?: ReactNode; action?: string; busy?: string }
  empty?: string
}

/** A list of what operators write for others: each is written in a dialog, and deleted after a question. */
export function ContentEditor<Item extends Content>({
  what,
  list,
  failure,
  columns,
  nameOf,
  mayWrite,
  intro,
  filters,
  create,
  form,
  remove,
  removal = {},
  empty = `暂无${what}`,
}: ContentEditorProps<Item>) {
  const [written, setWritten] = useState<Item | 'new' | null>(null)
  const [removed, setRemoved] = useState<Item | null>(null)
  const actions = (item: Item) => (
    <RowActs
      of={nameOf(item)}
      next={{ label: '编辑', run: () => setWritten(item) }}
      others={[{ label: '删除', isRemoval: true, run: () => setRemoved(item) }]}
    />
  )
  return (
    <div className="grid grid-cols-1 gap-3">
      <FilterBar
        search={intro && <p className="min-w-0 flex-1 text-muted-foreground text-sm">{intro}</p>}
        actions={mayWrite && <PageAction icon={PlusIcon} label={create} onClick={() => setWritten('new')} />}
      >
        {filters}
      </FilterBar>
      <Card>
        <DataTable
          label={what}
          list={list}
          failure={failure}
          what={what}
          columns={columns}
          keyOf={({ id }) => id}
          actions={mayWrite ? actions : undefined}
          actionsWidth="w-24"
          empty={empty}
        />
      </Card>
      {written && form(written === 'new' ? undefined : newestOf(list.data, written), () => setWritten(null))}
      {removed && (
        <ConfirmDialog
          title={removal.title ?? '确认删除'}
          action={removal.action ?? '删除'}
          {...(removal.busy && { busy: removal.busy })}
          // Whether it has worked or not, the question is over.
          onConfirm={() => remove(removed).catch(() => undefined)}
          onClose={() => setRemoved(null)}
        >
          {removal.question ?? `即将删除「${nameOf(removed)}」，此操作不可撤销。`}
        </ConfirmDialog>
      )}
    </div>
  )
}

interface Published extends Content {
  is_published: boolean
}

interface Publishing<Item> {
  publish: (item: Item) => void
  /** One at a time, whichever it is. */
  isPending: boolean
}

/** Whether readers see it. For whoever may write it is the button that turns this round. */
export function publishedColumn<Item extends Published>(
  nameOf: (item: Item) => string,
  publishing: Publishing<Item> | false,
): Column<Item> {
  const textOf = ({ is_published: isPublished }: Published) => (isPublished ? '已发布' : '已隐藏')
  return {
    title: '状态',
    value: textOf,
    show: (item) => {
      const StateIcon = item.is_published ? CheckCircleIcon : EyeSlashIcon
      return (
        <Button
          type="button"
          variant="ghost"
          size="sm"
          className={cn(
            '-ml-2 px-2 font-normal disabled:opacity-100 mouse:h-6',
            item.is_published ? 'text-success' : 'text-muted-foreground',
          )}
          aria-label={`${textOf(item)}：${nameOf(item)}`}
          disabled={!publishing || publishing.isPending}
          onClick={publishing ? () => publishing.publish(item) : undefined}
        >
          <StateIcon aria-hidden />
          {textOf(item)}
        </Button>
      )
    },
    width: 'w-24',
  }
}
