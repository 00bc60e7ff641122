import { useQuery } from '@tanstack/react-query'
import { keepPrevious } from '#client/core/query/client.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type Employee, employees } from '#domain/payroll/staff/api.ts'
import type { EmployeeStatus } from '#domain/payroll/staff/inputs.ts'

export const employeeFamily = 'employees'

async function readAll(status: EmployeeStatus | undefined, signal: AbortSignal): Promise<Employee[]> {
  const pageAt = (page: number) => call(employees.list, { query: { status, page }, signal })
  const first = await pageAt(1)
  const staff = [first.employees]
  for (let page = 2; page <= first.pagination.total_pages; page++) staff.push((await pageAt(page)).employees)
  return staff.flat()
}

/** The whole staff, or only those who work here or have left; screens pick people from it and show their names. */
export function useEmployees(status?: EmployeeStatus) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: [employeeFamily, workspaceId, { status }],
    queryFn: ({ signal }) => readAll(status, signal),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })
}
