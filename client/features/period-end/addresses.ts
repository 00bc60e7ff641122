import { monthOf } from '#domain/dates.ts'
import type { AccountingPeriod } from '#domain/period/api.ts'

/** Pages begin with the present month, which is seldom the one to be closed. */
export function addressIn(
  route: string,
  { id, start_date, end_date }: AccountingPeriod,
  vouchers: 'all' | 'pending' = 'all',
): string {
  if (route === '/reports' || route === '/finance-checks') return `${route}?periodId=${id}`
  const days = `start_date=${start_date}&end_date=${end_date}`
  if (route === '/tax') return `${route}?tab=filing&${days}`
  if (route === '/payroll') return `${route}?tab=payroll&month=${monthOf(start_date)}`
  return route === '/journal-entries' ? `${route}?status=${vouchers}&${days}` : `${route}?${days}`
}
