import { AmountText } from '#client/ui/amount-cell.tsx'
import { Fact, FactLine } from '#client/ui/fact.tsx'
import { Sheet, SheetContent, SheetDescription, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { formatAmount } from '#domain/money.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { IncomeStatusBadge } from '../income-status.tsx'

export const WageSheet = ({ record, onClose }: { record: PayrollRecord; onClose: () => void }) => (
  <Sheet open onOpenChange={(isOpen) => !isOpen && onClose()}>
    <SheetContent className="max-sm:w-full">
      <SheetHeader>
        <SheetTitle>工资单详情</SheetTitle>
        <SheetDescription>
          {record.employee_name} · {record.period}
        </SheetDescription>
      </SheetHeader>
      <dl className="grid grid-cols-2 gap-3 text-sm">
        <Fact name="员工">{record.employee_name}</Fact>
        <Fact name="状态">
          <IncomeStatusBadge status={record.status} />
        </Fact>
        <Fact name="个税所属期">{record.tax_month}</Fact>
      </dl>
      <section className="grid gap-2 rounded-card border p-card text-sm">
        <h3 className="font-medium">收入与扣除明细</h3>
        <dl className="grid gap-2">
          <Line label="应发工资" amount={record.gross_salary} />
          <Line label="社保" amount={record.social_insurance} isDeducted />
          <Line label="公积金" amount={record.housing_fund} isDeducted />
          <Line label="其他扣除" amount={record.other_deduction} isDeducted />
          <Line label="专项附加扣除" amount={record.special_deduction} isDeducted />
          <Line label="本月应纳税所得" amount={record.taxable_income} isTotal />
          <Line label="代扣个税" amount={record.income_tax} isDeducted />
          <Line label="实发工资" amount={record.net_salary} isTotal className="font-semibold text-base" />
        </dl>
      </section>
      {record.remark && (
        <dl>
          <Fact name="备注">{record.remark}</Fact>
        </dl>
      )}
    </SheetContent>
  </Sheet>
)

/** A deduction that is taken back adds to what is taxed. */
const taken = (amount: string): string =>
  amount.startsWith('-') ? `+${formatAmount(amount.slice(1))}` : `-${formatAmount(amount)}`

interface LineProps {
  label: string
  amount: string
  isDeducted?: boolean
  isTotal?: boolean
  className?: string
}

const Line = ({ label, amount, isDeducted, ...look }: LineProps) => (
  <FactLine name={label} {...look}>
    {isDeducted ? taken(amount) : <AmountText amount={formatAmount(amount)} />}
  </FactLine>
)
