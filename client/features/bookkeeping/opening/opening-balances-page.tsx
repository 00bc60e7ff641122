import { CheckIcon } from '@phosphor-icons/react/Check'
import { CoinsIcon } from '@phosphor-icons/react/Coins'
import { DownloadSimpleIcon } from '@phosphor-icons/react/DownloadSimple'
import { EraserIcon } from '@phosphor-icons/react/Eraser'
import { SwapIcon } from '@phosphor-icons/react/Swap'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { useState } from 'react'
import { useNavigate } from 'react-router'
import { reportError, showWarning } from '#client/core/errors/report.ts'
import { downloadCsv } from '#client/core/files/csv.ts'
import { readTable } from '#client/core/files/read-table.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { importAct } from '#client/ui/file-acts.ts'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { PageActions } from '#client/ui/page-actions.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Skeleton } from '#client/ui/skeleton.tsx'
import { toast } from '#client/ui/toaster.tsx'
import type { Account } from '#domain/bookkeeping/api.ts'
import { classifyError } from '#domain/failures.ts'
import {
  beginsInMidYear,
  isOtherTable,
  leafAccounts,
  openingTemplate,
  readOpeningLines,
} from '#domain/ledgers/opening.ts'
import { formatAmount } from '#domain/money.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'
import { useAccounts, useInitializeDefaultAccounts } from '../accounts/accounts.ts'
import { OpeningBalanceImportDialog } from '../opening-import/opening-balance-import-dialog.tsx'
import { OldCashFlowsCheck } from './old-cash-flows.tsx'
import { StoredImbalance, YearBeforeCheck } from './opening-balance-checks.tsx'
import { useOpeningBalanceData } from './opening-balance-data.ts'
import { OpeningBalanceTabs } from './opening-balance-tabs.tsx'
import {
  useFirstPeriod,
  useInitializeZeroOpeningBalances,
  useOpeningBalances,
  useSaveOpeningBalances,
  useValidateOpeningBalances,
} from './opening-balances.ts'

export default function OpeningBalances() {
  const accounts = useAccounts()
  const period = useFirstPeriod()
  const balances = useOpeningBalances(period.data?.id ?? '')
  // What has been read once stays on the screen, with whatever was typed over it.
  const failed = [accounts, period, balances].find(({ isError, data }) => isError && data === undefined)
  const isLoading = accounts.isPending || period.isPending || balances.isLoading
  const refetch = () => [accounts, period, balances].filter(({ isError }) => isError).map((query) => query.refetch())

  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <ListState
        list={{ data: failed || isLoading ? undefined : accounts.data, error: failed?.error ?? null, refetch }}
        what="期初余额"
        failure="期初余额加载失败"
        loading={[0, 1].map((place) => <Skeleton key={place} className="h-48" />)}
      >
        {(accounts) =>
          accounts.length === 0 ? (
            <AccountSetupRequired />
          ) : (
            <Balances accounts={accounts} period={period.data ?? null} stored={balances.data ?? []} />
          )
        }
      </ListState>
    </PageContainer>
  )
}

interface BalancesProps {
  accounts: readonly Account[]
  period: AccountingPeriod | null
  stored: Parameters<typeof useOpeningBalanceData>[0]
}

function Balances({ accounts, period, stored }: BalancesProps) {
  const { canEdit } = usePermissions()
  const currency = useBookCurrency()
  const leaves = leafAccounts(accounts)
  const data = useOpeningBalanceData(stored)
  // An account that got others below it later may still hold an amount, which then has to move.
  const holders = new Set(leaves)
  const shown = accounts.filter((account) => holders.has(account) || data.holdsAmount(account.id))
  const periodId = period?.id ?? ''
  const check = useValidateOpeningBalances(periodId).data
  const hasYear = check !== undefined && beginsInMidYear(check.as_of_date)
  const saving = useSaveOpeningBalances(periodId)
  const zeroing = useInitializeZeroOpeningBalances(periodId)
  const [isAsking, setAsking] = useState(false)
  const [isImporting, setImporting] = useState(false)
  const [isTellingCash, setTellingCash] = useState(false)
  const workspaceId = useWorkspaceId()
  useUnsavedChanges(data.hasUnsavedChanges)

  const hasPeriod = (): boolean => {
    if (!period)
      showWarning('请先初始化会计期间', { description: '在“工作区设置 → 会计设置”中初始化后再录入期初余额。' })
    return period !== null
  }
  const save = () => {
    if (!hasPeriod()) return
    if (data.hasWrongAmounts) return toast('有金额格式不正确，请先更正标红的单元格', { variant: 'error' })
    const { rows, settle } = data.takeChanges()
    saving.mutateAsync(rows).then(settle, (error: unknown) => classifyError(error) === 'CONFLICT' && data.insist())
  }
  const importFile = async (file: File) => {
    try {
      const table = await readTable(file)
      if (table.rows.length < 2) return showWarning('文件格式错误：内容为空')
      if (!table.is_whole) return showWarning('文件行数过多，请拆分后再导入')
      if (isOtherTable(table.rows[0])) {
        const description = '其他软件导出的余额表，请用“从其他账套导入”。'
        return showWarning('文件不是期初余额模板', { description })
      }
      const { rows, skipped } = readOpeningLines(table.rows, leaves)
      data.importRows(rows)
      toast(`成功导入 ${rows.length} 条期初余额数据`, { variant: 'success' })
      if (skipped.length > 0) {
        const names = skipped.slice(0, 10).join('、') + (skipped.length > 10 ? ' 等' : '')
        showWarning(`${skipped.length} 行未导入`, {
          description: `行不完整、科目不存在、有下级科目或金额无效：${names}`,
          duration: 10_000,
        })
      }
    } catch (error) {
      console.error('Import error:', error)
      reportError(error)
    }
  }

  return (
    <>
      <h2 className="sr-only">期初余额设置</h2>
      {check && !check.is_balanced && (
        <StoredImbalance difference={formatAmount(check.difference.replace('-', ''), currency)} />
      )}
      {hasYear && <YearBeforeCheck accounts={accounts} data={data} openingDay={check.as_of_date} />}
      {hasYear && <OldCashFlowsCheck isAsked={isTellingCash} onClose={() => setTellingCash(false)} />}
      <OpeningBalanceTabs
        accounts={shown}
        data={data}
        isReadOnly={!canEdit}
        hasYear={hasYear}
        moment={
          hasYear ? `截至 ${check.as_of_date}` : `${period?.year}年 ${period?.month ? `${period.month}月` : ''}期初`
        }
        check={check}
        actions={
          <PageActions
            actions={[{ label: '从其他账套导入', icon: SwapIcon, run: () => setImporting(true) }]}
            rare={[
              { label: '下载模板', icon: DownloadSimpleIcon, run: () => downloadTemplate(leaves, period?.year) },
              importAct(
                { label: '导入期初余额', accept: '.csv', onFile: (file) => void importFile(file) },
                { label: '导入CSV', isDisabled: !canEdit },
              ),
              ...(hasYear
                ? [
                    {
                      label: '年初至今的现金流量',
                      icon: CoinsIcon,
                      isDisabled: !canEdit,
                      run: () => setTellingCash(true),
                    },
                  ]
                : []),
              {
                label: '全部设为零',
                icon: EraserIcon,
                isDisabled: !canEdit || zeroing.isPending,
                run: () => hasPeriod() && setAsking(true),
              },
            ]}
            main={{
              label: saving.isPending ? '保存中...' : '保存',
              icon: CheckIcon,
              isDisabled: !canEdit || !data.hasUnsavedChanges || saving.isPending,
              run: save,
            }}
          />
        }
      />
      <OpeningBalanceImportDialog open={isImporting} onOpenChange={setImporting} workspaceId={workspaceId} />
      {isAsking && (
        <ConfirmDialog
          title="确定要将所有科目的期初余额初始化为零吗?"
          action="全部设为零"
          onConfirm={() => zeroing.mutateAsync().then(data.forget)}
          onClose={() => setAsking(false)}
        >
          此操作会覆盖已有的期初余额数据。
        </ConfirmDialog>
      )}
    </>
  )
}

function downloadTemplate(accounts: readonly Account[], year: number | undefined): void {
  if (accounts.length === 0) {
    showWarning('没有可用的科目数据')
    return
  }
  downloadCsv(openingTemplate(accounts), `期初余额模板_${year ?? ''}年.csv`)
  toast('模板下载成功', { variant: 'success' })
}

function AccountSetupRequired() {
  const navigate = useNavigate()
  const initialization = useInitializeDefaultAccounts()
  return (
    <Card>
      <CardHeader>
        <CardTitle className="flex items-center gap-2">
          <WarningIcon aria-hidden className="size-5 text-warning" />
          需要先设置会计科目
        </CardTitle>
        <CardDescription>
          根据会计准则，期初余额录入需要先完成会计科目设置。
          <br />
          <strong>标准流程：</strong>设置会计科目 → 录入期初余额 → 试算平衡 → 开始记账
        </CardDescription>
      </CardHeader>
      <CardContent className="grid gap-4 text-sm">
        <div>
          <p>您可以选择：</p>
          <ul className="list-disc pl-5 text-muted-foreground">
            <li>
              <strong>快速初始化</strong>：一键创建标准会计科目（推荐新用户）
            </li>
            <li>
              <strong>手动创建</strong>：根据企业实际情况自定义科目体系
            </li>
          </ul>
        </div>
        <div className="flex flex-wrap gap-2">
          <Button type="button" disabled={initialization.isPending} onClick={() => initialization.mutate()}>
            {initialization.isPending && <LoadingIndicator label="正在初始化" />}
            一键初始化标准科目
          </Button>
          <Button type="button" variant="outline" onClick={() => void navigate('/accounts')}>
            手动管理科目
          </Button>
        </div>
      </CardContent>
    </Card>
  )
}
