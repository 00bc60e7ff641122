import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { InfoIcon } from '@phosphor-icons/react/Info'
import { useState } from 'react'
import { useToday } from '#client/core/today.ts'
import { useWorkspace, useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useInitializeYearPeriods } from '#client/features/period/index.ts'
import { ToneBadge } from '#client/ui/badge.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { yearOf } from '#domain/dates.ts'
import { usePeriodInitializationCheck } from '../period-check.ts'
import { useTogether } from '../together.tsx'
import { Notice, NoticeAct, NoticeLink } from './notice.tsx'
import { useDismissal } from './use-dismissal.ts'

const hints: Readonly<Record<string, string>> = {
  small_scale: '您当前为小规模纳税人，系统将创建季度期间（Q1-Q4）和年度期间。小规模纳税人按季度申报，无需月度期间。',
  general: '您当前为一般纳税人，系统将创建月度期间（1-12月）、季度期间（Q1-Q4）和年度期间。',
}

/** Offers to open the year, where its periods are missing. What comes next is told until somebody closes it. */
export function PeriodInitAlert() {
  const year = yearOf(useToday())
  const workspaceId = useWorkspaceId()
  const taxpayerType = useWorkspace().currentWorkspace?.taxpayer_type ?? null
  const { data: check, isPending } = usePeriodInitializationCheck()
  const areAllThere = useTogether(isPending)
  const opening = useInitializeYearPeriods()
  const [isDismissed, dismiss] = useDismissal()
  const [isDone, setDone] = useState(false)
  if (!areAllThere || isDismissed) return null

  if (isDone)
    return (
      <Notice tone="info" icon={CheckCircleIcon} title="初始化成功！" text={`${year} 年的会计期间已可使用。`}>
        <NoticeLink to="/opening-balances">下一步：录入期初余额</NoticeLink>
        <NoticeAct isQuiet onPress={dismiss}>
          关闭
        </NoticeAct>
      </Notice>
    )
  if (!check?.needsInitialization) return null
  const isNew = check.reason === 'workspace_new'
  const hint = taxpayerType && hints[taxpayerType]
  return (
    <Notice
      tone="info"
      icon={InfoIcon}
      title="会计期间初始化提醒"
      badges={isNew && <ToneBadge>首次使用</ToneBadge>}
      text={
        <>
          {isNew ? `欢迎使用!建议先初始化 ${year} 年的会计期间` : `尚未创建 ${year} 年的会计期间,请尽快初始化`}
          <span className="ml-3">
            推荐初始化年份: <ToneBadge className="top-0">{year}年</ToneBadge>
          </span>
        </>
      }
      more={hint && `提示：${hint}`}
      onDismiss={dismiss}
    >
      <NoticeAct
        disabled={opening.isPending}
        onPress={() => opening.mutate({ workspaceId, year, taxpayerType }, { onSuccess: () => setDone(true) })}
      >
        {opening.isPending && <LoadingIndicator />}
        初始化 {year}年
      </NoticeAct>
      <NoticeAct isQuiet onPress={dismiss}>
        稍后提醒
      </NoticeAct>
    </Notice>
  )
}
