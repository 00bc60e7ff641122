import { Choice, OptionalChoice } from '#client/ui/choice.tsx'
import { MonthInput } from '#client/ui/month-input.tsx'
import { addMonths, firstOfMonth, monthOf, yearOf } from '#domain/dates.ts'
import type { IncomeFilterValues } from '#domain/payroll/registers/api.ts'
import type { IncomeFilter, IncomeRegister } from '#domain/payroll/registers/register.ts'
import type { Employee } from '#domain/payroll/staff/api.ts'

/** The present month and the eleven before it. */
const recentMonths = (today: string): string[] =>
  Array.from({ length: 12 }, (_, back) => monthOf(addMonths(firstOfMonth(today), -back)))

export const recentYears = (today: string): string[] => yearsAround(today, 0, 5)

const yearsAround = (today: string, first: number, count: number) =>
  Array.from({ length: count }, (_, place) => String(yearOf(today) + first - place))

/** What a register shows before anybody has chosen. */
export const usualFilter = ({ filters, type }: IncomeRegister, today: string): IncomeFilterValues => ({
  ...(filters.includes('period') && { period: monthOf(today) }),
  ...(filters.includes('year') && { year: String(yearOf(today)) }),
  ...(filters.includes('deduction_year') && { deduction_year: String(yearOf(today)) }),
  ...(type && { type }),
})

interface IncomeFiltersProps {
  register: IncomeRegister
  filter: IncomeFilterValues
  onChange: (change: IncomeFilterValues) => void
  staff: readonly Employee[]
  today: string
}

export const IncomeFilters = ({ register: { filters }, ...props }: IncomeFiltersProps) =>
  filters.map((name) => <Filter key={name} name={name} {...props} />)

function Filter({
  name,
  filter,
  onChange,
  staff,
  today,
}: Omit<IncomeFiltersProps, 'register'> & { name: IncomeFilter }) {
  const choose = (key: keyof IncomeFilterValues) => (value: string | null) => onChange({ [key]: value || undefined })
  const toYear = (value: string) => ({ value, label: `${value}年` })
  switch (name) {
    case 'period':
      return <MonthInput label="月份" value={filter.period ?? ''} onChange={choose('period')} />
    case 'recent_period':
      return (
        <OptionalChoice
          label="筛选期间"
          className="w-32"
          placeholder="全部期间"
          value={filter.period}
          options={recentMonths(today).map((value) => ({ value, label: value }))}
          onChange={choose('period')}
        />
      )
    case 'year':
    case 'deduction_year':
      return (
        <Choice
          label="年度"
          className="w-28"
          value={filter[name]}
          options={yearsAround(today, name === 'year' ? 1 : 0, name === 'year' ? 3 : 5).map(toYear)}
          onChange={choose(name)}
        />
      )
    case 'employee_id':
      return (
        <OptionalChoice
          label="选择员工"
          className="w-40"
          placeholder="选择员工"
          value={filter.employee_id}
          options={staff.map(({ id, name: label }) => ({ value: id, label }))}
          onChange={choose('employee_id')}
        />
      )
    default:
      return null
  }
}
