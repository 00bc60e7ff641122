/*
 * Lists the exchange rates against the book currency and, for users who may save them, adds a form
 * and delete buttons. The table hands its loaded rates to the form, which compares each typed rate
 * with the nearest known one before sending it. A plausible rate is saved straight away, while a
 * doubtful one is parked in state until a dialog confirms it. Both ways end by clearing the form
 * for the next rate, and saving and deleting refresh the same list.
 */
import { TrashIcon } from '@phosphor-icons/react/Trash'
import { useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useToday } from '#client/core/today.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { ConfirmDialog } from '#client/ui/confirm-dialog.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { Form } from '#client/ui/form.tsx'
import { ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { type ExchangeRate, exchangeRatesApi, quoteCurrenciesFor } from '#domain/currency/api.ts'
import { NewExchangeRate } from '#domain/currency/inputs.ts'
import { isUnlikelyAfter, nearestRate, otherWayRound } from '#domain/currency/quotes.ts'
import { ExchangeRateSources, exchangeRateSourceLabel } from '#domain/currency/sources.ts'

/**
 * The same key that the table reads its list under, so a saved or deleted rate shows up without a
 * reload.
 */
const refreshes = ['exchange-rates']

const columns: Column<ExchangeRate>[] = [
  { title: '日期', value: ({ rate_date }) => rate_date },
  { title: '币对', value: ({ base_currency, quote_currency }) => `${base_currency}/${quote_currency}` },
  { title: '汇率', value: ({ rate }) => rate, show: ({ rate }) => rate, isAmount: true },
  { title: '来源', value: ({ source }) => exchangeRateSourceLabel(source) },
  { title: '凭据', value: ({ source_reference }) => source_reference || '—', isQuiet: true },
]

export function ExchangeRateTable() {
  // The permission to save also governs the delete buttons.
  const canManage = usePermissions().may(exchangeRatesApi.save)
  const currency = useBookCurrency()
  const list = useRead('exchange-rates', exchangeRatesApi.list)
  const removal = useWrite(exchangeRatesApi.remove, { action: '删除汇率', done: '未使用的汇率已删除', refreshes })
  // Only the row whose deletion is under way is disabled; the other rows stay usable.
  const deleteButton = ({ id }: ExchangeRate) => (
    <Button
      type="button"
      variant="ghost"
      size="icon-sm"
      title="删除汇率"
      aria-label={`删除汇率 ${id}`}
      disabled={removal.isPendingOn(id)}
      onClick={() => removal.mutate({ params: { id } })}
    >
      <TrashIcon aria-hidden />
    </Button>
  )
  // While the list is loading or has failed, the form gets an empty list and so finds nothing to
  // doubt a rate by.
  return (
    <Card>
      <CardBar
        title="外币汇率"
        note={`以本位币 ${currency} 为基准管理交易日汇率；已用于凭证的汇率将保留为不可变证据。`}
      />
      {canManage && <RateForm currency={currency} known={list.data?.rates ?? []} />}
      <DataTable
        label="外币汇率"
        list={{ ...list, data: list.data?.rates }}
        what="汇率"
        failure="无法加载汇率"
        columns={columns}
        keyOf={({ id }) => id}
        actions={canManage ? deleteButton : undefined}
        empty="尚未录入汇率。"
      />
    </Card>
  )
}

interface RateFormProps {
  currency: string
  known: readonly ExchangeRate[]
}

/**
 * A rate that waits for confirmation, with the known rate it strays from; the dialog shows both.
 */
interface Doubtful {
  rate: NewExchangeRate
  last: ExchangeRate
}

/** Stays open for the next rate of the same day and source. */
function RateForm({ currency, known }: RateFormProps) {
  const today = useToday()
  const currencies = quoteCurrenciesFor(currency).map((value) => ({ value, label: value }))
  const saving = useWrite(exchangeRatesApi.save, { action: '保存汇率', done: '汇率已保存', refreshes })
  const [doubtful, setDoubtful] = useState<Doubtful | null>(null)
  // An empty reference is left out of the body instead of being sent as an empty string, because
  // spreading '' adds no key.
  const send = ({ source_reference, ...rate }: NewExchangeRate) =>
    saving.mutateAsync({ body: { ...rate, ...(source_reference && { source_reference }) } })
  // Keeps the day, the currency and the source, and empties what differs from rate to rate. It may
  // refer to the form declared below because it first runs after a save.
  const beginNext = () => form.reset({ ...form.getValues(), rate: '', source_reference: '' })
  const form = useSavedForm({
    schema: NewExchangeRate,
    start: {
      rate_date: today,
      quote_currency: currencies[0]?.value as 'CNY',
      rate: '',
      source: 'bank_statement',
      source_reference: '',
    },
    // Runs for a submitted form. Ending normally leads to onSaved and thereby to the cleared form,
    // so a rate that isn't sent must not end that way.
    save: async (rate) => {
      const last = nearestRate(known, rate.quote_currency, rate.rate_date)
      // With 0.1282 known, 0.13 passes, while 0.2 and the inverted 7.8 are held back. Without a
      // known rate for the comparison, the rate is sent unasked.
      if (last && isUnlikelyAfter(rate.rate, last.rate)) {
        setDoubtful({ rate, last })
        // Throwing keeps onSaved from running, so the typed values are still there when the user
        // goes back to correct them.
        throw new Error('not saved before it is confirmed')
      }
      await send(rate)
    },
    onSaved: beginNext,
  })
  const { control, isSaving } = form
  const [quote, rate] = form.watch(['quote_currency', 'rate'])
  // Undefined while the text isn't a valid rate, which hides the hint instead of inverting
  // half-typed input.
  const typed = NewExchangeRate.shape.rate.safeParse(rate).data
  // Turns a rate into its inverse for reading: with HKD as book currency and USD chosen, 7.8 reads
  // as 1 USD = 0.128205 HKD. A rate entered the wrong way round is easier to notice like this.
  const quoted = (rate: string) => otherWayRound({ base_currency: currency, quote_currency: quote, rate })
  // Confirming calls send directly, as going through the form again would raise the same doubt.
  // That path skips onSaved, so it has to call beginNext itself.
  return (
    <Form {...form}>
      <form noValidate onSubmit={form.submit} className="@container border-b p-3">
        <fieldset
          disabled={isSaving}
          className="grid min-w-0 items-start gap-3 @min-lg:grid-cols-2 @min-2xl:grid-cols-4"
        >
          <DayField control={control} name="rate_date" label="日期" />
          <ChoiceField control={control} name="quote_currency" label="报价币种" options={currencies} />
          <TextField
            control={control}
            name="rate"
            label="汇率"
            inputMode="decimal"
            placeholder={`1 ${currency} = ? ${quote}`}
            hint={typed && `即 ${quoted(typed)}`}
          />
          <ChoiceField control={control} name="source" label="来源" options={ExchangeRateSources} />
          <TextField
            control={control}
            name="source_reference"
            label="来源凭据（可选）"
            maxLength={200}
            placeholder="银行流水号、公告编号或服务商参考号"
            className="@min-lg:col-span-2 @min-2xl:col-span-3"
          />
          <Button type="submit" className="@min-2xl:mt-6" disabled={rate.trim() === '' || isSaving}>
            {isSaving && <LoadingIndicator label="正在保存" />}
            保存汇率
          </Button>
        </fieldset>
      </form>
      {doubtful && (
        <ConfirmDialog
          title="请核对汇率"
          cancel="返回修改"
          action="确认无误并保存"
          variant="default"
          onConfirm={() => send(doubtful.rate).then(beginNext)}
          onClose={() => setDoubtful(null)}
        >
          您填写的汇率为 {quoted(doubtful.rate.rate)}，与 {doubtful.last.rate_date} 的 {otherWayRound(doubtful.last)}{' '}
          相差超过 10%。请确认填写的是 1 {currency} 可兑换多少 {quote}。
        </ConfirmDialog>
      )}
    </Form>
  )
}
