import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { formatAmount, portionOf, toCents } from '#domain/money.ts'
import type { IitFiling } from '#domain/payroll/filings/api.ts'
import { FilingStatusBadge } from './filing-status-badge.tsx'
import type { FilingStep } from './use-filing-steps.ts'

const perHead = ({ total_tax, employee_count }: IitFiling): string =>
  formatAmount(employee_count === 0 ? 0n : portionOf(toCents(total_tax), '1', String(employee_count)))

interface FilingDetailsProps {
  filing: IitFiling
  steps: readonly FilingStep[]
  onClose: () => void
}

export function FilingDetails({ filing, steps, onClose }: FilingDetailsProps) {
  const unpaid = toCents(filing.unpaid_tax)
  const take = ({ isNext, take }: FilingStep) => {
    if (isNext) onClose()
    take()
  }
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent className="max-sm:w-full">
        <SheetHeader>
          <SheetTitle>个税申报详情</SheetTitle>
          <SheetDescription>{filing.period} 所属期</SheetDescription>
        </SheetHeader>
        <dl className="grid grid-cols-2 gap-4 tabular-nums">
          <Fact name="所属期">{filing.period}</Fact>
          <Fact name="申报状态">
            <FilingStatusBadge status={filing.filing_status} />
          </Fact>
          <Fact name="人数">{filing.employee_count} 人</Fact>
          <Fact name="应发合计">{formatAmount(filing.total_gross)}</Fact>
          <Fact name="代扣个税">{formatAmount(filing.total_tax)}</Fact>
          <Fact name="人均税负">{perHead(filing)}</Fact>
          {unpaid < 0n ? (
            <Fact name="多缴税额" isWide>
              {formatAmount(-unpaid)}
              <span className="block text-muted-foreground text-xs">
                缴款后有凭证被冲销。重新过账或下次缴款时自动抵减。
              </span>
            </Fact>
          ) : (
            <Fact name="待缴税额">{formatAmount(unpaid)}</Fact>
          )}
        </dl>
        <section className="grid gap-3 border-t pt-4">
          <h3 className="font-medium text-sm">时间线</h3>
          <dl className="grid grid-cols-2 gap-4 tabular-nums">
            <Fact name="申报日期">{filing.filed_at ?? '—'}</Fact>
            <Fact name="缴款日期">{filing.paid_at ?? '—'}</Fact>
          </dl>
        </section>
        <SheetFooter className="flex-wrap">
          {steps.map((step) => (
            <Button
              key={step.label}
              type="button"
              variant={step === steps.find(({ isNext }) => isNext) ? 'default' : 'outline'}
              disabled={step.isPending}
              title={step.hint}
              onClick={() => take(step)}
            >
              {step.label}
            </Button>
          ))}
        </SheetFooter>
      </SheetContent>
    </Sheet>
  )
}
