import { useState } from 'react'
import { useWrite } from '#client/core/query/use-write.ts'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { periodFamilies } from '#client/features/period/index.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { yearOf } from '#domain/dates.ts'
import { describeFailure, isRefusal } from '#domain/failures.ts'
import { periodEndApi } from '#domain/period-end/api.ts'

/** A refusal names everything that is still to do, which takes longer to read than a message stays. */
function useYearEndClosing() {
  const [refusal, setRefusal] = useState('')
  const { mutate, isPending } = useWrite(periodEndApi.closeYear, {
    action: '年度结转',
    done: ({ message }) => message || '年度结转成功',
    tellFailure: (error) => {
      if (isRefusal(error)) setRefusal(describeFailure(error, { action: '年度结转' }).text)
      return isRefusal(error)
    },
    refreshes: periodFamilies,
  })
  return { mutate, isPending, refusal, forget: () => setRefusal('') }
}

export function YearEndCard({ workspaceId }: { workspaceId: string }) {
  const thisYear = yearOf(useToday())
  const { may } = usePermissions()
  const [chosen, setChosen] = useState<number>()
  const [isAsking, setAsking] = useState(false)
  const closing = useYearEndClosing()
  const year = chosen ?? thisYear - 1
  const years = [0, 1, 2, 3, 4, 5].map((back) => ({ value: String(thisYear - back), label: `${thisYear - back}年` }))
  return (
    <Card role="region" aria-label="年度结转">
      <CardBar title="年度结转" note="将本年利润结转至利润分配，并锁定本年度会计期间">
        <Choice
          label="选择结转年度"
          className="w-28"
          value={String(year)}
          options={years}
          disabled={closing.isPending}
          onChange={(year) => {
            setChosen(Number(year))
            closing.forget()
          }}
        />
        <Button
          type="button"
          variant="outline"
          disabled={closing.isPending || !may(periodEndApi.closeYear)}
          onClick={() => setAsking(true)}
        >
          {closing.isPending && <LoadingIndicator label="正在执行年度结转" />}
          {closing.isPending ? '执行中...' : '执行年度结转'}
        </Button>
      </CardBar>
      <div className="grid gap-3 px-table-cell-x py-2.5 text-xs">
        <div className="grid gap-x-6 gap-y-3 md:grid-cols-2">
          <section className="grid content-start gap-1">
            <h3 className="font-medium">年度结转前置条件：</h3>
            <ul className="list-disc pl-5 text-muted-foreground">
              <li>所有月份已完成结账</li>
              <li>试算平衡检查通过</li>
              <li>无未审核凭证</li>
            </ul>
          </section>
          <section className="grid content-start gap-1">
            <h3 className="font-medium">结转操作步骤：</h3>
            <ol className="list-decimal pl-5 text-muted-foreground">
              <li>检查前置条件（所有月份已结账、试算平衡）</li>
              <li>将本年利润（3103）结转至利润分配-未分配利润（3104）</li>
              <li>锁定{year}年所有会计期间</li>
              <li>创建{year + 1}年会计期间（如不存在）</li>
            </ol>
          </section>
        </div>
        {closing.refusal && (
          <Alert variant="destructive">
            <AlertDescription>{closing.refusal}</AlertDescription>
          </Alert>
        )}
      </div>
      {isAsking && (
        <ConfirmDialog
          title="确认年度结转"
          action="确认执行"
          onClose={() => setAsking(false)}
          onConfirm={() => {
            closing.forget()
            closing.mutate({ body: { p_workspace_id: workspaceId, p_year: year } })
          }}
        >
          <div className="grid gap-2">
            <p>
              您即将执行 <strong>{year}年</strong> 的年度结转操作。
            </p>
            <p className="text-destructive">此操作将锁定{year}年所有会计期间，锁定后将无法修改该年度的凭证和数据。</p>
            {year === thisYear && (
              <p className="text-destructive">{year}年尚未结束：锁定后，年底前发生的业务也无法再记入该年度。</p>
            )}
            <p>请确认已完成所有必要的检查和备份。</p>
          </div>
        </ConfirmDialog>
      )}
    </Card>
  )
}
