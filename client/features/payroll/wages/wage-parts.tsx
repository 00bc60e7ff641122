import { AmountInput } from '#client/ui/amount-input.tsx'
import type { useBatchSelection } from '#client/ui/batch-selection.tsx'
import { RowActs } from '#client/ui/row-acts.tsx'
import type { Employee } from '#domain/payroll/staff/api.ts'
import type { PayrollRecord } from '#domain/payroll/wages/api.ts'
import { useTypedWage, type WageField } from './typed-wages.tsx'

/** What tables and cards of a month's wages are given. */
export interface WagesProps {
  period: string
  records: readonly PayrollRecord[]
  /** Those who have no record of the month yet. */
  unpaid: readonly Employee[]
  /** By employee, what family and home deduct in the month. */
  specialDeductions: Readonly<Record<string, string>>
  selection: ReturnType<typeof useBatchSelection<PayrollRecord>>
  mayManage: boolean
  onAction: (action: WageAction, record: PayrollRecord) => void
}
export type WageAction = 'view' | 'void' | 'remove'

export const isDraft = ({ status }: PayrollRecord): boolean => status === 'draft'

export const NotCreated = () => <span className="text-muted-foreground text-xs">未创建</span>

export const wageFields: readonly { field: WageField; label: string; placeholder: string }[] = [
  { field: 'gross_salary', label: '应发', placeholder: '应发工资' },
  { field: 'social_insurance', label: '社保', placeholder: '0' },
  { field: 'housing_fund', label: '公积金', placeholder: '0' },
]

interface WageInputProps {
  period: string
  employee: Employee
  field: WageField
  label: string
  placeholder: string
  disabled: boolean
  className?: string
}

export function WageInput({ period, employee, field, label, ...props }: WageInputProps) {
  const [text, type] = useTypedWage(period, employee.id, field)
  return (
    <AmountInput aria-label={`${employee.name} ${label}`} data-column={field} value={text} onChange={type} {...props} />
  )
}

export const DraftActions = ({ record, onAction }: { record: PayrollRecord } & Pick<WagesProps, 'onAction'>) => (
  <RowActs
    of={`${record.employee_name}的工资单`}
    others={[
      { label: '作废', run: () => onAction('void', record) },
      { label: '删除', isRemoval: true, run: () => onAction('remove', record) },
    ]}
  />
)
