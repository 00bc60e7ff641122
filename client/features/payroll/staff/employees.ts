import { useQuery } from '@tanstack/react-query'
import { payFamilies } from '#client/core/books.ts'
import { keepPrevious } from '#client/core/cache/client.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useTableImport } from '#client/core/files/use-table-import.ts'
import { forAll, tellTally } from '#client/core/query/for-all.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useToday } from '#client/core/today.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type Employee, employeesApi } from '#domain/payroll/staff/api.ts'
import { employeesIn } from '#domain/payroll/staff/file.ts'
import type { EmployeeStatus } from '#domain/payroll/staff/inputs.ts'

const family = 'employees'
const refreshes = [family, ...payFamilies, 'bank-payroll-candidates']

async function readAll(status: EmployeeStatus | undefined, signal: AbortSignal): Promise<Employee[]> {
  const pageAt = (page: number) => call(employeesApi.list, { query: { status, page }, signal })
  const first = await pageAt(1)
  const staff = [first.employees]
  for (let page = 2; page <= first.pagination.total_pages; page++) staff.push((await pageAt(page)).employees)
  return staff.flat()
}

/** The whole staff, or only those who work here or have left; screens pick people from it and show their names. */
export function useEmployees(status?: EmployeeStatus) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: [family, workspaceId, { status }],
    queryFn: ({ signal }) => readAll(status, signal),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })
}

export const useCreateEmployee = () =>
  useWrite(employeesApi.create, { action: '添加员工', done: '员工已添加', refreshes })

export const useUpdateEmployee = () =>
  useWrite(employeesApi.update, { action: '更新员工信息', done: '员工信息已更新', refreshes })

/** Lets people go, one or many; answers how many have left. */
export function useOffboardEmployees() {
  const today = useToday()
  const letGo = (id: string) =>
    call(employeesApi.update, { params: { id }, body: { status: 'terminated', leave_date: today } })
  return useWork(
    async (leaving: readonly Pick<Employee, 'id' | 'name'>[]) => {
      const [only, ...others] = leaving
      if (only && others.length === 0) {
        await letGo(only.id)
        return 1
      }
      const tally = await forAll(leaving, ({ id }) => letGo(id), {
        action: '批量办理员工离职',
        nameOf: ({ name }) => name,
        refreshes: [],
      })
      tellTally('办理离职', tally, `已为 ${leaving.length} 名员工办理离职`)
      return tally.succeeded
    },
    {
      action: '办理员工离职',
      done: (_, leaving) => (leaving.length === 1 ? '员工已办理离职' : undefined),
      refreshes,
    },
  )
}

export const useImportEmployees = () =>
  useTableImport({
    action: '导入员工',
    rowsIn: employeesIn,
    send: (rows) => call(employeesApi.import, { body: { employees: rows }, timeoutMs: 60_000 }),
    refreshes,
  })

/** For the program in which companies declare the income tax of their staff. */
export function useExportPersonnel() {
  const today = useToday()
  return useWork(
    async () => {
      const answer = await call(employeesApi.export)
      downloadBlob(await answer.blob(), `人员信息采集表_${today}.xlsx`)
    },
    { action: '导出人员信息', done: '导出成功' },
  )
}
