/*
 * Lists appeals by status, with the reply to each where there is one, and lets those who may
 * submit write a new one. The chosen tab decides what useAppeals reads, and further entries are
 * loaded as the end of the list is reached. The dialog is mounted only while open; closing it
 * stores or clears the draft and reads the list again, so that a new appeal shows up.
 */
import { ChatTeardropTextIcon } from '@phosphor-icons/react/ChatTeardropText'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { XCircleIcon } from '@phosphor-icons/react/XCircle'
import { useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { timeAgoLabel } from '#client/shell/notifications/time-ago.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardTitle } from '#client/ui/card.tsx'
import { EmptyState } from '#client/ui/empty-state.tsx'
import { FilterTabs } from '#client/ui/filter-tabs.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingLine } from '#client/ui/loading-indicator.tsx'
import { Moment } from '#client/ui/moment.tsx'
import { MoreBelow } from '#client/ui/more-below.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { PageIntro } from '#client/ui/page-intro.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import {
  type AlgorithmAppeal,
  type AppealStatus,
  AppealStatusLabels,
  algorithmAppealsApi,
  appealCategoryLabel,
} from '#domain/governance/appeals.ts'
import { optionsOf } from '#domain/options.ts'
import { AppealSubmitDialog, type TypedAppeal } from './appeal-submit-dialog.tsx'
import { useAppeals } from './use-appeals.ts'

/**
 * The value all is no AppealStatus but stands for no filter; it comes first and is also what the
 * page begins with.
 */
const statuses = [{ value: 'all', label: '全部' }, ...optionsOf(AppealStatusLabels)] as const

export default function AppealsPage() {
  // Decides only about submitting: without it both buttons are gone, but the list is read and
  // shown all the same.
  const mayAppeal = usePermissions().may(algorithmAppealsApi.submit)
  const [status, setStatus] = useState<AppealStatus | 'all'>('all')
  const [isOpen, setOpen] = useState(false)
  const [draft, setDraft] = useState<TypedAppeal>()
  const list = useAppeals(status)
  const open = () => setOpen(true)
  // Called without a value, it clears the draft, so the next dialog starts empty. The list is read
  // again after every closing, since the missing value does not tell whether the appeal was sent
  // or dropped.
  const close = (kept?: TypedAppeal) => {
    setDraft(kept)
    setOpen(false)
    void list.refetch()
  }
  // MoreBelow is keyed by the number of entries and by whether a read is running, so it mounts
  // anew at each step, for example from "20 false" to "20 true" to "40 false". Its earlier state
  // thus never outlasts a page of entries. In the empty state, the action is spread in only for
  // those who may appeal; otherwise the property is absent.
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <PageIntro title="算法结果申诉" text="对 AI 识别或推荐结果有疑问？提交申诉，我们会尽快处理">
        {mayAppeal && (
          <Button type="button" onClick={open}>
            <PlusIcon aria-hidden />
            提交申诉
          </Button>
        )}
      </PageIntro>
      <FilterTabs label="申诉状态" value={status} options={statuses} onChange={setStatus} />
      <ListState list={list} what="申诉" loading={<Loading />}>
        {(appeals) =>
          appeals.length > 0 ? (
            <ul aria-label="申诉" className="grid grid-cols-1 gap-3">
              {appeals.map((appeal) => (
                <li key={appeal.id}>
                  <AppealCard appeal={appeal} />
                </li>
              ))}
            </ul>
          ) : (
            <EmptyState
              icon={ChatTeardropTextIcon}
              title="暂无申诉记录"
              {...(mayAppeal && { action: { label: '提交第一个申诉', onClick: open } })}
            />
          )
        }
      </ListState>
      {list.hasMore && (
        <MoreBelow
          key={`${list.data?.length} ${list.isReading}`}
          what="申诉"
          hasFailed={list.hasFailedBelow}
          onReach={list.loadMore}
        />
      )}
      {isOpen && <AppealSubmitDialog draft={draft} onClose={close} />}
    </PageContainer>
  )
}

const Loading = () => (
  <Card className="p-card">
    <LoadingLine label="加载中..." />
  </Card>
)

/**
 * The description is cut to two lines, while a reply is shown in full. The reply depends on the
 * resolution text and not on the status, so an appeal without such text shows none, whatever its
 * status.
 */
const AppealCard = ({ appeal }: { appeal: AlgorithmAppeal }) => (
  <Card className="grid gap-2 p-4 text-sm">
    <div className="flex flex-wrap items-center gap-x-2 gap-y-1">
      <CardTitle className="min-w-0 break-words">{appeal.subject}</CardTitle>
      <StateBadge>{AppealStatusLabels[appeal.status]}</StateBadge>
      <ToneBadge>{appealCategoryLabel(appeal.appeal_type)}</ToneBadge>
      <span className="text-muted-foreground text-xs md:ml-auto">提交于 {timeAgoLabel(appeal.created_at)}</span>
    </div>
    <p className="line-clamp-2 break-words text-muted-foreground">{appeal.description}</p>
    {appeal.resolution && <Reply appeal={appeal} />}
  </Card>
)

/**
 * Expects a resolution, which AppealCard has tested. Line breaks in it are kept, and the time is
 * left out when resolved_at is empty.
 */
function Reply({ appeal: { status, resolution, resolved_at: at } }: { appeal: AlgorithmAppeal }) {
  // Only resolved gets the green check. A reply under any other status gets the red cross, so a
  // status added later would show the cross as well.
  const isResolved = status === 'resolved'
  // The capital letter matters: JSX takes a lowercase name for an HTML element, not for the
  // component held in the variable.
  const Mark = isResolved ? CheckCircleIcon : XCircleIcon
  return (
    <div className="flex gap-2 rounded-control-web bg-muted/50 p-3">
      <Mark
        aria-hidden
        weight="fill"
        className={isResolved ? 'mt-0.5 size-icon shrink-0 text-success' : 'mt-0.5 size-icon shrink-0 text-destructive'}
      />
      <div className="grid min-w-0 gap-1">
        <p className="font-medium">处理结果：</p>
        <p className="whitespace-pre-wrap break-words">{resolution}</p>
        {at && (
          <p className="text-muted-foreground text-xs">
            处理时间：
            <Moment at={at} form="time" />
          </p>
        )}
      </div>
    </div>
  )
}
