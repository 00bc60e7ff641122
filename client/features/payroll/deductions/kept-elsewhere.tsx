import { Link } from 'react-router'
import { formatAmount, sumOf, toCents } from '#domain/money.ts'
import { deductionPlaces, EmployeeTaxDeductionTypeLabels } from '#domain/payroll/deductions/types.ts'
import { useDeductionsInForce } from './deductions.ts'

const addresses: Record<keyof typeof deductionPlaces, string> = {
  settings: '/settings/tax-deductions',
  payroll: '/payroll?tab=special-deductions',
  register: '/payroll?tab=employees',
}

interface KeptElsewhereProps {
  employeeId: string
  here: keyof typeof deductionPlaces
}

/** Of what somebody's wages deduct, the parts that were told on other screens. */
export function KeptElsewhere({ employeeId, here }: KeptElsewhereProps) {
  const parts = useDeductionsInForce().data?.deductions.filter(({ employee_id }) => employee_id === employeeId) ?? []
  const elsewhere = parts.filter(({ kept_in }) => kept_in !== here)
  if (elsewhere.length === 0) return null
  const total = sumOf(parts.map(({ monthly_amount }) => toCents(monthly_amount)))
  return (
    <p className="rounded-card bg-muted px-card py-2 text-sm">
      本月工资共扣除 {formatAmount(total)}，其中
      {elsewhere.map(({ deduction_type: type, monthly_amount, kept_in }, place) => (
        <span key={type}>
          {place > 0 && '，'}
          {type && EmployeeTaxDeductionTypeLabels[type]} {formatAmount(monthly_amount)} 登记在
          <Link to={addresses[kept_in]} className="text-primary underline underline-offset-4">
            {deductionPlaces[kept_in]}
          </Link>
        </span>
      ))}
      。
    </p>
  )
}
