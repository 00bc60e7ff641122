/*
 * Offers a workspace without accounting periods three ways to begin: entering opening balances by
 * hand, starting from zero, or importing a file. The first two send the same request, which
 * creates the periods of the current year, and differ only in what follows a success. The third
 * opens a dialog and leaves it to the caller to react once the import has succeeded. Creating and
 * importing are checked against separate permissions, so a user may find one of them enabled and
 * the other not.
 */
import { type ReactNode, useState } from 'react'
import { Link, useNavigate } from 'react-router'
import { useToday } from '#client/core/today.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { OpeningBalanceImportDialog } from '#client/features/bookkeeping/index.ts'
import { useInitializeYearPeriods } from '#client/features/period/index.ts'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { yearOf } from '#domain/dates.ts'
import { openingBalancesApi } from '#domain/ledgers/api.ts'
import { accountingPeriodsApi } from '#domain/period/api.ts'
import type { Workspace } from '#domain/workspaces/record.ts'

/**
 * Keyed by the taxpayer type and appended to the text of the second way, as in 12 + 4 + 1 = 17. A
 * company whose type is null or isn't listed gets the sentence without a count.
 */
const counts: Readonly<Record<string, string>> = {
  general: '(17个期间:12月+4季+1年)',
  small_scale: '(5个期间:4季+1年)',
  individual: '(5个期间:4季+1年)',
}

interface PeriodSetupPromptProps {
  company: Workspace
  /**
   * Runs after a successful import only; the two creating buttons never call it.
   */
  onImported: () => void
}

/** What a company without periods can begin with. */
export function PeriodSetupPrompt({ company, onImported }: PeriodSetupPromptProps) {
  const navigate = useNavigate()
  const { may } = usePermissions()
  const year = yearOf(useToday())
  const [isImporting, setImporting] = useState(false)
  const { mutate, isPending } = useInitializeYearPeriods()
  const asked = { workspaceId: company.id, year, taxpayerType: company.taxpayer_type }
  // Shared by both creating buttons, so while one request is under way the other can't start a
  // second. The import button stays out of this and looks at its own permission.
  const isOff = isPending || !may(accountingPeriodsApi.createYear)
  const ways = [
    {
      title: '手工录入',
      text: '逐项录入期初余额并试算平衡',
      action: '开始录入',
      note: '适合有精确期初数据需要录入的企业',
      // The navigation hangs on success: if the creation fails, the user stays here and doesn't
      // land on a page for balances without periods to put them in.
      begin: () => mutate(asked, { onSuccess: () => void navigate('/opening-balances') }),
    },
    {
      title: '初始化为零',
      text: `创建${year}年度会计期间${counts[company.taxpayer_type ?? ''] ?? ''}`,
      action: '立即初始化',
      note: '适合新成立企业或从零开始建账',
      // Nothing follows here, since the reports page shows this prompt only while its list of
      // periods is empty.
      begin: () => mutate(asked),
    },
  ]
  return (
    <Card>
      <CardHeader>
        <CardTitle>开始使用财务报表</CardTitle>
        <CardDescription>您还没有初始化会计期间。请选择以下方式开始使用:</CardDescription>
      </CardHeader>
      <CardContent className="grid gap-3 @container">
        <div className="grid gap-3 @min-2xl:grid-cols-3">
          {ways.map(({ title, text, action, note, begin }) => (
            <Way key={title} title={title} text={text} note={note}>
              <Button type="button" disabled={isOff} onClick={begin}>
                {isPending && <LoadingIndicator label="正在初始化" />}
                {isPending ? '初始化中...' : action}
              </Button>
            </Way>
          ))}
          <Way title="导入财务报表" text="上传Excel/CSV格式的期初余额表" note="适合有历史数据的企业迁移账套">
            <Button
              type="button"
              variant="outline"
              disabled={!may(openingBalancesApi.import)}
              onClick={() => setImporting(true)}
            >
              选择文件导入
            </Button>
          </Way>
        </div>
        <Alert>
          <AlertDescription>
            提示: 初始化后,您可以在"智能记账"页面开始录入业务凭证,或在"期末处理"页面管理会计期间。{' '}
            <Link to="/journal-entries/new" className="text-primary underline underline-offset-4">
              现在去记账
            </Link>
          </AlertDescription>
        </Alert>
      </CardContent>
      <OpeningBalanceImportDialog
        open={isImporting}
        onOpenChange={setImporting}
        workspaceId={company.id}
        onSuccess={onImported}
      />
    </Card>
  )
}

interface WayProps {
  title: string
  text: string
  note: string
  children: ReactNode
}

/**
 * The button comes in as children and sits above the note; spreading the content keeps the buttons
 * of neighbouring cards at the bottom, however long their texts are.
 */
const Way = ({ title, text, note, children }: WayProps) => (
  <section aria-label={title} className="grid content-between gap-3 rounded-card border p-4">
    <div>
      <h3 className="font-medium">{title}</h3>
      <p className="text-muted-foreground text-sm">{text}</p>
    </div>
    <div className="grid gap-1.5">
      {children}
      <p className="text-center text-muted-foreground text-xs">{note}</p>
    </div>
  </section>
)
