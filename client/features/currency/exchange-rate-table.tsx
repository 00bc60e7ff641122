import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useMutation, useQuery } from '@tanstack/react-query'
import { type FormEvent, useId, useState } from 'react'
import { reportError, showSuccess } from '#client/core/errors/report.ts'
import { queryClient } from '#client/core/query/client.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { FieldWithHelp } from '#client/features/workspaces/index.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { DatePicker } from '#client/ui/date-picker.tsx'
import { ErrorState } from '#client/ui/error-state.tsx'
import { Input } from '#client/ui/input.tsx'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import {
  type ExchangeRate,
  type ExchangeRateSource,
  ExchangeRateSources,
  exchangeRateSourceLabel,
  exchangeRates,
  quoteCurrenciesFor,
} from '#domain/currency/api.ts'

const refresh = (workspaceId: string) => queryClient.invalidateQueries({ queryKey: ['exchange-rates', workspaceId] })

export function ExchangeRateTable({ canManage }: { canManage: boolean }) {
  const { currentWorkspace } = useWorkspace()
  const workspaceId = currentWorkspace?.id ?? ''
  const currency = currentWorkspace?.jurisdiction_profile?.functional_currency ?? 'CNY'
  const { data, isPending, isError, refetch } = useQuery({
    queryKey: ['exchange-rates', workspaceId, null],
    queryFn: ({ signal }) => call(exchangeRates.list, { query: { workspace_id: workspaceId }, signal }),
    enabled: workspaceId !== '',
  })
  const rates = data?.rates ?? []
  return (
    <Card>
      <CardHeader>
        <CardTitle>外币汇率</CardTitle>
        <CardDescription>
          以本位币 {currency} 为基准管理交易日汇率；已用于凭证的汇率将保留为不可变证据。
        </CardDescription>
      </CardHeader>
      <CardContent className="grid gap-4">
        {canManage && <RateForm workspaceId={workspaceId} currency={currency} />}
        {isError ? (
          <ErrorState variant="inline" title="无法加载汇率" onRetry={() => void refetch()} />
        ) : (
          <Table>
            <TableHeader>
              <TableRow>
                <TableHead>日期</TableHead>
                <TableHead>币对</TableHead>
                <TableHead className="text-right">汇率</TableHead>
                <TableHead>来源</TableHead>
                <TableHead>凭据</TableHead>
                {canManage && (
                  <TableHead>
                    <span className="sr-only">操作</span>
                  </TableHead>
                )}
              </TableRow>
            </TableHeader>
            <TableBody>
              {rates.length === 0 && (
                <TableRow>
                  <TableCell colSpan={6} className="py-6 text-center text-muted-foreground">
                    {isPending ? '加载中…' : '尚未录入汇率。'}
                  </TableCell>
                </TableRow>
              )}
              {rates.map((rate) => (
                <RateRow key={rate.id} rate={rate} workspaceId={workspaceId} canManage={canManage} />
              ))}
            </TableBody>
          </Table>
        )}
      </CardContent>
    </Card>
  )
}

interface RateRowProps {
  rate: ExchangeRate
  workspaceId: string
  canManage: boolean
}

function RateRow({ rate, workspaceId, canManage }: RateRowProps) {
  const { mutate, isPending } = useMutation({
    mutationFn: () =>
      call(exchangeRates.remove, { params: { id: rate.id }, headers: { 'x-workspace-id': workspaceId } }),
    onSuccess: () => {
      void refresh(workspaceId)
      showSuccess('未使用的汇率已删除')
    },
    onError: (error) => reportError(error, { action: '删除汇率' }),
  })
  return (
    <TableRow>
      <TableCell className="tabular-nums">{rate.rate_date}</TableCell>
      <TableCell>
        {rate.base_currency}/{rate.quote_currency}
      </TableCell>
      <TableCell className="text-right font-mono">{rate.rate}</TableCell>
      <TableCell>{exchangeRateSourceLabel(rate.source)}</TableCell>
      <TableCell className="max-w-48 truncate">{rate.source_reference || '—'}</TableCell>
      {canManage && (
        <TableCell className="text-right">
          <Button
            type="button"
            variant="ghost"
            size="icon-sm"
            title="删除汇率"
            aria-label={`删除汇率 ${rate.id}`}
            disabled={isPending}
            onClick={() => mutate()}
          >
            <TrashIcon aria-hidden />
          </Button>
        </TableCell>
      )}
    </TableRow>
  )
}

function RateForm({ workspaceId, currency }: { workspaceId: string; currency: string }) {
  const id = useId()
  const today = useToday()
  const currencies = quoteCurrenciesFor(currency).map((code) => ({ value: code, label: code }))
  const [day, setDay] = useState<string | null>(null)
  const [quote, setQuote] = useState(currencies[0]?.value ?? '')
  const [rate, setRate] = useState('')
  const [source, setSource] = useState<ExchangeRateSource>('bank_statement')
  const [reference, setReference] = useState('')
  const { mutate, isPending } = useMutation({
    mutationFn: () =>
      call(exchangeRates.save, {
        headers: { 'x-workspace-id': workspaceId },
        body: {
          rate_date: day ?? today,
          quote_currency: quote as 'CNY',
          rate,
          source,
          ...(reference && { source_reference: reference }),
        },
      }),
    onSuccess: () => {
      setRate('')
      setReference('')
      void refresh(workspaceId)
      showSuccess('汇率已保存')
    },
    onError: (error) => reportError(error, { action: '保存汇率' }),
  })
  const submit = (event: FormEvent) => {
    event.preventDefault()
    if (rate && !isPending) mutate()
  }
  return (
    <form onSubmit={submit} className="grid items-end gap-3 sm:grid-cols-2 lg:grid-cols-4">
      <FieldWithHelp label="日期" htmlFor={`${id}day`}>
        <DatePicker id={`${id}day`} value={day ?? today} onChange={({ target }) => setDay(target.value)} />
      </FieldWithHelp>
      <FieldWithHelp label="报价币种" htmlFor={`${id}quote`}>
        <Choice id={`${id}quote`} label="报价币种" value={quote} options={currencies} onChange={setQuote} />
      </FieldWithHelp>
      <FieldWithHelp label="汇率" htmlFor={`${id}rate`}>
        <Input
          id={`${id}rate`}
          inputMode="decimal"
          autoComplete="off"
          placeholder={`1 ${currency} = ? ${quote}`}
          value={rate}
          onChange={({ target }) => setRate(target.value)}
        />
      </FieldWithHelp>
      <FieldWithHelp label="来源" htmlFor={`${id}source`}>
        <Choice id={`${id}source`} label="汇率来源" value={source} options={ExchangeRateSources} onChange={setSource} />
      </FieldWithHelp>
      <FieldWithHelp label="来源凭据（可选）" htmlFor={`${id}reference`} className="sm:col-span-2 lg:col-span-3">
        <Input
          id={`${id}reference`}
          maxLength={200}
          placeholder="银行流水号、公告编号或服务商参考号"
          value={reference}
          onChange={({ target }) => setReference(target.value)}
        />
      </FieldWithHelp>
      <Button type="submit" disabled={!rate || isPending}>
        保存汇率
      </Button>
    </form>
  )
}
