import { useState } from 'react'
import { Card, CardBar } from '#client/ui/card.tsx'
import { type Column, DataTable } from '#client/ui/data-table.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import { formatAmount, toCents } from '#domain/money.ts'
import type { IitFiling, IitFilingValidation } from '#domain/payroll/filings/api.ts'
import { FilingDetails } from './filing-details.tsx'
import { FilingStatusBadge } from './filing-status-badge.tsx'
import { useIitFilings } from './iit-filings.ts'
import { PayTaxDialog } from './pay-tax-dialog.tsx'
import { type FilingStep, useFilingSteps } from './use-filing-steps.ts'
import { ValidationDialog } from './validation-dialog.tsx'

const columns: Column<IitFiling>[] = [
  { title: '所属期', value: ({ period }) => period },
  { title: '人数', value: ({ employee_count }) => String(employee_count) },
  { title: '应发合计', value: ({ total_gross }) => total_gross, isAmount: true },
  { title: '代扣个税', value: ({ total_tax }) => total_tax, isAmount: true },
  { title: '待缴税额', value: ({ unpaid_tax }) => unpaid_tax, isAmount: true, isBlankAtZero: true },
  {
    title: '申报状态',
    value: ({ filing_status }) => filing_status,
    show: ({ filing_status }) => <FilingStatusBadge status={filing_status} />,
  },
  { title: '申报日期', value: ({ filed_at }) => filed_at ?? '—', isQuiet: true, isWideOnly: true },
  { title: '缴款日期', value: ({ paid_at }) => paid_at ?? '—', isQuiet: true, isWideOnly: true },
]

/** What is open over the list. Filings are looked up in it anew, so that each shows how it stands now. */
type Open = { what: 'details' | 'payment'; id: string } | { what: 'check'; found: IitFilingValidation } | null

const actOf = ({ label, isPending, take }: FilingStep) => ({ label, isDisabled: isPending, run: take })

export default function IitFilingsTab() {
  const list = useIitFilings()
  const [open, setOpen] = useState<Open>(null)
  const close = () => setOpen(null)
  const stepsOf = useFilingSteps({
    onChecked: (found) => setOpen({ what: 'check', found }),
    onPay: ({ id }) => setOpen({ what: 'payment', id }),
  })
  const shown = open && 'id' in open ? list.data?.find(({ id }) => id === open.id) : undefined
  return (
    <Card>
      <CardBar title="个税申报与缴款" />
      <DataTable
        label="个税申报"
        what="个税申报"
        list={list}
        columns={columns}
        currency="CNY"
        keyOf={({ id }) => id}
        onOpen={({ id }) => setOpen({ what: 'details', id })}
        actions={(filing) => {
          const steps = stepsOf(filing)
          const next = steps.find(({ isNext }) => isNext)
          return (
            <RowActs
              of={filing.period}
              next={next && actOf(next)}
              others={steps.filter((step) => step !== next).map(actOf)}
            />
          )
        }}
        card={(filing) => <FilingCard filing={filing} onOpen={() => setOpen({ what: 'details', id: filing.id })} />}
        cardHeight={68}
        empty="尚无申报记录。过账工资单后会自动生成。"
      />
      <p className="border-t px-table-cell-x py-2 text-muted-foreground text-xs leading-relaxed">
        按"发放月份"汇总所有个税代扣（工资薪金、劳务报酬、年终奖、股息红利等）。次月15日前需在自然人电子税务局申报，并在系统点击"缴款"自动生成凭证。遇节假日顺延。
      </p>
      {shown && open?.what === 'details' && <FilingDetails filing={shown} steps={stepsOf(shown)} onClose={close} />}
      {shown && open?.what === 'payment' && <PayTaxDialog filing={shown} onClose={close} />}
      {open?.what === 'check' && <ValidationDialog found={open.found} onClose={close} />}
    </Card>
  )
}

/** On a phone, everything that can be done stands in the details. */
const FilingCard = ({ filing, onOpen }: { filing: IitFiling; onOpen: () => void }) => (
  <button type="button" className="focus-ring grid w-full gap-1 rounded-button text-left" onClick={onOpen}>
    <span className="flex items-center justify-between gap-3">
      <span className="font-medium">{filing.period}</span>
      <FilingStatusBadge status={filing.filing_status} />
    </span>
    <span className="flex flex-wrap justify-between gap-x-3 text-muted-foreground text-xs tabular-nums">
      <span>
        {filing.employee_count} 人 · 代扣 {formatAmount(filing.total_tax)}
      </span>
      {toCents(filing.unpaid_tax) > 0n && (
        <span className="text-foreground">待缴 {formatAmount(filing.unpaid_tax)}</span>
      )}
    </span>
  </button>
)
