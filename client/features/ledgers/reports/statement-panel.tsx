import { InfoIcon } from '@phosphor-icons/react/Info'
import type { ReactNode } from 'react'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Card } from '#client/ui/card.tsx'
import { type Asked, ListState } from '#client/ui/list-state.tsx'
import { LoadingSkeleton } from '#client/ui/skeleton.tsx'

export const StatementLoading = ({ name }: { name: string }) => (
  <LoadingSkeleton variant="table" count={5} label={`正在加载${name}`} />
)

const Notice = ({ children }: { children: ReactNode }) => (
  <Alert className="border">
    <InfoIcon aria-hidden className="text-muted-foreground" />
    <AlertDescription>{children}</AlertDescription>
  </Alert>
)

interface StatementPanelProps<Result> {
  name: string
  asked: Asked<Result>
  periodId: string
  hasNoPeriods: boolean
  children: (result: Extract<Result, { success: true }>) => ReactNode
}

/** A statement, or what stands in its way. */
export function StatementPanel<Result extends { success: true } | { success: false; error: string }>({
  name,
  asked,
  periodId,
  hasNoPeriods,
  children,
}: StatementPanelProps<Result>) {
  if (hasNoPeriods) return <Notice>暂无会计期间数据。请先初始化会计期间。</Notice>
  if (!periodId) return <Notice>无法加载{name}</Notice>
  const isFailed = asked.error !== null && asked.data === undefined
  const state = (
    <ListState list={asked} what={name} failure={`${name}加载失败`} loading={<StatementLoading name={name} />}>
      {(result) =>
        result.success ? (
          children(result as Extract<Result, { success: true }>)
        ) : (
          <Notice>{result.error || `无法加载${name}`}</Notice>
        )
      }
    </ListState>
  )
  return isFailed ? <Card>{state}</Card> : state
}
