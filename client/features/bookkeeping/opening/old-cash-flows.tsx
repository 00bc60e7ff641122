/*
 * Asks for the cash flows of the year before the books began and checks them against the change in
 * cash. The check reads the lines and shows a bar while none is filled in or the sum is off; the
 * dialog edits the same lines and shows the remaining difference as they are typed. Both use
 * restOf, so bar and dialog judge alike. Saving refreshes the family that the check reads, which
 * lets the bar vanish once all agrees.
 */
import { Fragment, useState } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { useWrite } from '#client/core/query/use-write.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { WarningBar } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { AmountField } from '#client/ui/form-fields.tsx'
import { type OpeningCashFlows, openingBalancesApi } from '#domain/ledgers/api.ts'
import { OldCashFlows } from '#domain/ledgers/opening-inputs.ts'
import { formatAmount, parseAmount, sumOf, toCents, toDecimal } from '#domain/money.ts'

/**
 * Shared by reading and saving: if the two differed, the bar would keep showing old figures.
 */
const family = 'opening_cash_flows'

/** What accounts can't tell of the time before the books, so that a statement of the whole year would lack it. */
export function OldCashFlowsCheck({ isAsked, onClose }: { isAsked: boolean; onClose: () => void }) {
  const { canEdit } = usePermissions()
  const [isOpen, setOpen] = useState(false)
  const { data } = useRead(family, openingBalancesApi.cashFlows)
  const currency = useBookCurrency()
  // Covers both the time before the data is there and books for which there are no such days.
  if (!data?.days) return null
  // The dialog may be open through the button here or through isAsked, so both have to be told, or
  // it would stay.
  const close = () => {
    setOpen(false)
    onClose()
  }
  // A single amount other than zero is enough; lines that are all zero count as not filled in.
  const isTold = data.lines.some(({ amount }) => toCents(amount) !== 0n)
  const rest = restOf(
    data,
    data.lines.map(({ amount }) => amount),
  )
  return (
    <>
      {(!isTold || rest !== 0n) && (
        <WarningBar
          title={
            isTold ? `年初至今的现金流量与货币资金相差 ${formatAmount(rest, currency)}` : '请补录年初至今的现金流量'
          }
          text="填写原账套现金流量表的本年累计金额后，现金流量表才有全年各项。"
        >
          {canEdit && (
            <Button type="button" size="sm" variant="outline" onClick={() => setOpen(true)}>
              填写
            </Button>
          )}
        </WarningBar>
      )}
      {(isOpen || isAsked) && <OldCashFlowsDialog flows={data} onClose={close} />}
    </>
  )
}

/** By how much the lines miss what cash there was; nothing where nobody has told that. */
const restOf = ({ growth, lines }: OpeningCashFlows, amounts: readonly (string | number)[]): bigint =>
  growth === null
    ? 0n
    : toCents(growth) -
      sumOf(
        lines.map(({ is_paid: isPaid }, place) => {
          // A blank or unreadable amount counts as zero, so the difference can be shown while
          // somebody is still typing.
          const amount = parseAmount(String(amounts[place] ?? '')) ?? 0n
          // Amounts paid are entered as positive numbers and subtracted here. With a growth of
          // 100, 150 received and 30 paid, the rest is 100 - (150 - 30) = -20.
          return isPaid ? -amount : amount
        }),
      )

function OldCashFlowsDialog({ flows, onClose }: { flows: OpeningCashFlows; onClose: () => void }) {
  const currency = useBookCurrency()
  const { lines, days } = flows
  // The statement is refreshed too, because these amounts feed its yearly figures.
  const saving = useWrite(openingBalancesApi.saveCashFlows, {
    action: '保存年初至今的现金流量',
    done: '年初至今的现金流量已保存',
    refreshes: [family, 'cash_flow_statement'],
  })
  // A zero starts as an empty field, so that the placeholder shows and nothing has to be deleted
  // before typing.
  const start = {
    lines: lines.map(({ line_no, amount }) => ({ line_no, amount: toCents(amount) === 0n ? '' : amount })),
  }
  // The amounts as they were loaded, zeros included, go along with the save beside the new ones,
  // so the service is told what the edit was based on.
  const seen = { lines: lines.map(({ line_no, amount }) => ({ line_no, amount })) }
  return (
    <FormDialog
      title="年初至今的现金流量"
      description={`原账套 ${days?.start} 至 ${days?.end} 的现金流量表，按本年累计金额填写。`}
      schema={OldCashFlows}
      start={start}
      isShared
      save={(body) =>
        saving.mutateAsync({
          body: { lines: body.lines.map((line) => ({ ...line, amount: toDecimal(line.amount) })), seen },
        })
      }
      action="保存"
      onClose={onClose}
      className="sm:max-w-3xl"
    >
      {({ control, watch }) => {
        // Uses the amounts in the fields, matched to the lines by position, so the form must keep
        // the order of the lines.
        const rest = restOf(
          flows,
          watch('lines').map(({ amount }) => amount),
        )
        return (
          <>
            {lines.map(({ line_no: no, item_name: name, section }, place) => (
              <Fragment key={no}>
                {lines[place - 1]?.section !== section && (
                  <h3 className="col-span-full font-medium text-sm">{section}</h3>
                )}
                <AmountField control={control} name={`lines.${place}.amount`} label={name} placeholder="0.00" />
              </Fragment>
            ))}
            <p role="status" className="col-span-full text-muted-foreground text-sm">
              {flows.growth === null
                ? '录入各科目的本年累计后，会与货币资金的变动核对。'
                : rest === 0n
                  ? '与货币资金的变动一致。'
                  : `与货币资金的变动相差 ${formatAmount(rest, currency)}，一致后才会用于报表。`}
            </p>
          </>
        )
      }}
    </FormDialog>
  )
}
