/*
 * Shows announcements a page at a time under a status filter, and gives whoever may update them
 * the means to create, switch, pin and delete. The page owns the page number, the filter, the row
 * awaiting deletion and the draft of an unpublished announcement; the dialog and the table only
 * receive these. Creating, updating and deleting all name the same two query families to refresh,
 * so the table is fed by the read and never edited by hand.
 */
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { PushPinIcon } from '@phosphor-icons/react/PushPin'
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { Card } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { FilterBar, FilterChoice } from '#client/ui/filter-bar.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { PageAction } from '#client/ui/page-action.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { Switch } from '#client/ui/switch.tsx'
import {
  AnnouncementTargetLabels,
  AnnouncementTypeLabels,
  NewAnnouncement,
  platformAnnouncementsApi,
} from '#domain/admin/content/announcements.ts'
import type { Announcement } from '#domain/notifications/api.ts'
import { labelOf, optionsOf } from '#domain/options.ts'
import { ListFoot } from '../admin-list-pagination.tsx'
import { createdColumn } from '../created-column.ts'
import { failedAs } from '../failed-as.ts'
import { useListPage } from '../use-list-page.ts'

const family = 'admin-announcements'
/** The writer is among those who are told. */
const refreshes = [family, 'announcements']

/**
 * The value all_status exists only in the client: the query leaves the status out when it is
 * chosen. The other two values are sent as they stand.
 */
const statuses = [
  { value: 'all_status', label: '全部' },
  { value: 'active', label: '生效中' },
  { value: 'expired', label: '已过期' },
] as const
type Status = (typeof statuses)[number]['value']

/**
 * Kept as literals, so that type and target fit the narrow types of the form rather than widening
 * to string.
 */
const blank = { title: '', content: '', type: 'info', target: 'all' } as const
/**
 * The four fields that a draft carries between two openings of the dialog.
 */
type Typed = Pick<Announcement, 'title' | 'content' | 'type' | 'target'>

interface CreateProps {
  draft: Typed | undefined
  /** Given what was typed where it is to stand there at the next opening. */
  onClose: (kept?: Typed) => void
}

/**
 * Leaves by two ways that must stay apart. onKeep passes on what was typed, which becomes the next
 * draft; onClose is wrapped so that no argument slips through, and the draft is dropped. Handing
 * onClose over bare could turn whatever the dialog passes into a draft.
 */
function CreateAnnouncementDialog({ draft, onClose }: CreateProps) {
  const create = useWrite(platformAnnouncementsApi.create, {
    action: '发布公告',
    done: '公告已创建',
    tellFailure: failedAs('创建失败'),
    refreshes,
  })
  return (
    <FormDialog
      title="新建公告"
      schema={NewAnnouncement}
      start={blank}
      draft={draft}
      save={(body) => create.mutateAsync({ body })}
      action="发布"
      isReady={({ title, content }) => title !== '' && content !== ''}
      onKeep={onClose}
      onClose={() => onClose()}
    >
      {({ control }) => (
        <>
          <TextField control={control} name="title" label="标题" className="col-span-full" />
          <LongTextField control={control} name="content" label="内容" rows={4} className="col-span-full" />
          <ChoiceField control={control} name="type" label="类型" options={optionsOf(AnnouncementTypeLabels)} />
          <ChoiceField control={control} name="target" label="目标" options={optionsOf(AnnouncementTargetLabels)} />
        </>
      )}
    </FormDialog>
  )
}

/**
 * Takes false in place of a handler for whoever may only read: the switch then still shows the
 * state but is disabled and has no handler.
 */
const columnsFor = (setActive: ((row: Announcement) => void) | false): Column<Announcement>[] => [
  {
    title: '标题',
    value: ({ title }) => title,
    show: ({ title, is_pinned: isPinned }) => (
      <span className="flex items-center gap-1.5 font-medium">
        {isPinned && <PushPinIcon aria-label="已置顶" className="shrink-0 text-warning" />}
        <span className="truncate">{title}</span>
      </span>
    ),
  },
  { title: '类型', value: ({ type }) => labelOf(AnnouncementTypeLabels, type), width: 'w-20' },
  {
    title: '目标',
    // A target without a label of its own is shown under the label for admins instead of leaving
    // the cell empty.
    value: ({ target }) => AnnouncementTargetLabels[target] ?? AnnouncementTargetLabels.admins,
    width: 'w-32',
  },
  {
    title: '状态',
    // Goes by the flag alone and looks at no date, so an announcement that was switched off by
    // hand also reads 已过期.
    value: ({ is_active: isActive }) => (isActive ? '生效中' : '已过期'),
    show: (row) => (
      <Switch
        aria-label={`生效：${row.title}`}
        checked={row.is_active}
        disabled={!setActive}
        onCheckedChange={setActive ? () => setActive(row) : undefined}
      />
    ),
    width: 'w-20',
  },
  createdColumn,
]

export default function AnnouncementsPage() {
  // This one permission decides over creating, switching, pinning and deleting alike.
  const mayWrite = usePermissions().may(platformAnnouncementsApi.update)
  const { page, setPage, fromStart } = useListPage()
  const [status, setStatus] = useState<Status>('all_status')
  const [isCreating, setCreating] = useState(false)
  // Lives here and not in the dialog, because the dialog is unmounted on closing and would lose
  // it.
  const [draft, setDraft] = useState<Typed>()
  const [removed, setRemoved] = useState<Announcement | null>(null)
  // Called without an argument it empties the draft, so the next opening starts from blank; called
  // with typed values it stores them.
  const closeCreating = (kept?: Typed) => {
    setDraft(kept)
    setCreating(false)
  }
  // Spreading false adds nothing: on page 2 the query is { page: 2 } for all_status and { page: 2,
  // status: 'active' } for the active ones.
  const list = useRead(family, platformAnnouncementsApi.list, {
    query: { page, ...(status !== 'all_status' && { status }) },
  })
  // Serves both the switch and the pin. It has no message for success, only one for failure.
  const update = useWrite(platformAnnouncementsApi.update, {
    action: '更新公告',
    tellFailure: failedAs('操作失败'),
    refreshes,
  })
  const remove = useWrite(platformAnnouncementsApi.remove, {
    action: '删除公告',
    done: '已删除',
    tellFailure: failedAs('删除失败'),
    refreshes,
  })
  // Sends just the field that changes, so switching a row cannot carry along an old value of its
  // pin, nor the other way round.
  const change = (id: string, body: { is_active: boolean } | { is_pinned: boolean }) =>
    update.mutate({ params: { id }, body })
  // Sends the opposite of what the row holds: a row with is_active true sends { is_active: false
  // }.
  const setActive = ({ id, is_active: isActive }: Announcement) => change(id, { is_active: !isActive })
  const actions = (row: Announcement) => (
    <RowActs
      of={row.title}
      next={{
        label: row.is_pinned ? '取消置顶' : '置顶',
        isBusy: update.isPendingOn(row.id),
        // Like the switch, goes through the shared update, which is why isBusy above asks about
        // this row's id and not about the whole page. Deletion below only sets the row to be asked
        // about; nothing is sent before the question is confirmed.
        run: () => change(row.id, { is_pinned: !row.is_pinned }),
      }}
      others={[{ label: '删除', isRemoval: true, run: () => setRemoved(row) }]}
    />
  )
  // Undefined until there is an answer, hence the guards below. The foot gets the page from local
  // state, which is spread last and so wins over a page in the answer. In the deletion question,
  // the catch lets a refused request end like a successful one, since the failure has its own
  // message in tellFailure.
  const { data } = list
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <FilterBar
        actions={mayWrite && <PageAction icon={PlusIcon} label="新建公告" onClick={() => setCreating(true)} />}
      >
        <FilterChoice
          label="状态"
          placeholder="全部"
          value={status}
          options={statuses}
          onChange={fromStart(setStatus)}
        />
      </FilterBar>
      <Card>
        <DataTable
          label="系统公告"
          what="公告"
          list={{ ...list, data: data?.announcements }}
          columns={columnsFor(mayWrite && setActive)}
          keyOf={({ id }) => id}
          actions={mayWrite ? actions : undefined}
          actionsWidth="w-28"
          empty="暂无公告"
        />
        <ListFoot list={data && { ...data, page }} onPageChange={setPage} />
      </Card>
      {isCreating && <CreateAnnouncementDialog draft={draft} onClose={closeCreating} />}
      {removed && (
        <ConfirmDialog
          title="确认删除"
          action="删除"
          onConfirm={() => remove.mutateAsync({ params: { id: removed.id } }).catch(() => undefined)}
          onClose={() => setRemoved(null)}
        >
          删除公告 "{removed.title}"？此操作不可撤销。
        </ConfirmDialog>
      )}
    </PageContainer>
  )
}
