/*
 * Tries out the connection as it stands in the form, before it is saved: one button sends a test
 * for the chosen task, the other asks for the balance of the account. Both take their values from
 * connectionOf, so what is stored stands in where nothing was typed. The two answers are kept
 * apart in local state and are lost when the parent gives this component another key.
 */
import { PlugsConnectedIcon } from '@phosphor-icons/react/PlugsConnected'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { type ReactNode, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { aiProvidersApi, type ConnectionTestResult } from '#domain/admin/ai/configurations.ts'
import { describeFailure } from '#domain/failures.ts'
import { useTestAIConnection, useTypedBalance } from '../use-ai-config.ts'
import { connectionOf, type Editing } from './editing.ts'
import { TestResult } from './test-result.tsx'

/** Begins anew with every other connection, of which an earlier answer says nothing. */
export function ConnectionChecks(editing: Editing) {
  const { task } = editing
  const { provider, address, key, model, authMode } = connectionOf(editing)
  const { may } = usePermissions()
  const [result, setResult] = useState<ConnectionTestResult | null>(null)
  const testing = useTestAIConnection()
  const [balance, setBalance] = useState<ReactNode>(null)
  const asking = useTypedBalance()
  // Stands below the hooks, since React needs them in the same order at every render.
  if (!may(aiProvidersApi.test)) return null

  const test = () => {
    // Answered on the spot, without a request; with the mode 'none' an empty key is let through.
    if (authMode !== 'none' && !key) return setResult({ success: false, error: '请先输入 API Key' })
    // The last answer goes first, so that it isn't taken for that of the running test.
    setResult(null)
    const body = { base_url: address, api_key: key, model, task_type: task, provider, auth_mode: authMode }
    // A request that fails is put into the same shape as a test that fails, so TestResult has one
    // kind of answer to show.
    testing.mutateAsync({ body }).then(setResult, (error: unknown) => {
      setResult({ success: false, error: describeFailure(error).text })
    })
  }
  const askBalance = () => {
    setBalance(null)
    // Either way the state holds something to render: 12.5 left becomes "余额 ¥12.50" in green, a
    // failure its plain text.
    asking.mutateAsync({ body: { base_url: address, api_key: key } }).then(
      ({ total_remain: left }) => setBalance(<span className="text-success">余额 ¥{left.toFixed(2)}</span>),
      (error: unknown) => setBalance(describeFailure(error).text),
    )
  }
  return (
    <div className="flex min-h-12 flex-wrap items-center gap-2 border-t px-table-cell-x py-2 text-sm">
      <Button type="button" variant="outline" disabled={testing.isPending} onClick={test}>
        {testing.isPending ? <LoadingIndicator label="正在测试" /> : <PlugsConnectedIcon aria-hidden />}
        连通性测试
      </Button>
      <Button type="button" variant="outline" disabled={!key || asking.isPending} onClick={askBalance}>
        {asking.isPending ? <LoadingIndicator label="正在查询" /> : <WalletIcon aria-hidden />}
        查询余额
      </Button>
      {result && <TestResult result={result} success="连接正常" />}
      {balance && (
        <span role="status" className="text-muted-foreground tabular-nums">
          {balance}
        </span>
      )}
    </div>
  )
}
