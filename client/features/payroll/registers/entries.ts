import { useQuery } from '@tanstack/react-query'
import { bookFamilies, payFamilies } from '#client/core/books.ts'
import { keepPrevious } from '#client/core/cache/client.ts'
import { downloadQuotedCsv } from '#client/core/files/csv.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useTableImport } from '#client/core/files/use-table-import.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import {
  type IncomeEntry,
  type IncomeFilterValues,
  incomeApis,
  laborFeeStepsApi,
} from '#domain/payroll/registers/api.ts'
import { incomeRows, incomesIn } from '#domain/payroll/registers/file.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { useEmployees } from '../staff/employees.ts'
import { useLaborPersons } from './persons.ts'

async function readAll(
  { kind, rows }: IncomeRegister,
  query: IncomeFilterValues,
  signal: AbortSignal,
): Promise<IncomeEntry[]> {
  const entries: IncomeEntry[] = []
  for (let page = 1; ; page++) {
    const answer = await call(incomeApis[kind].list, { query: { ...query, page }, signal })
    entries.push(...(answer[rows] as IncomeEntry[]))
    if (!answer.has_more) return entries
  }
}

/** All entries that the register's filters leave. */
export function useIncomeEntries(register: IncomeRegister, filter: IncomeFilterValues, isWanted: boolean) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: ['withheld-income', workspaceId, register.path, filter],
    queryFn: ({ signal }) => readAll(register, filter, signal),
    enabled: workspaceId !== '' && isWanted,
    placeholderData: keepPrevious,
  })
}

export const useCreateIncome = (register: IncomeRegister) =>
  useWrite(incomeApis[register.kind].create, {
    action: register.texts.newTitle,
    done: register.texts.created,
    refreshes: payFamilies,
  })

export const useUpdateIncome = (register: IncomeRegister) =>
  useWrite(incomeApis[register.kind].update, {
    action: '保存修改',
    done: '更新成功',
    refreshes: payFamilies,
  })

export const useDeleteIncome = (register: IncomeRegister, done = register.texts.removed) =>
  useWrite(incomeApis[register.kind].remove, {
    action: '删除记录',
    done,
    refreshes: payFamilies,
  })

export const usePostIncome = (register: IncomeRegister) =>
  useWrite(incomeApis[register.kind].post, {
    action: '过账',
    done: register.texts.posted,
    refreshes: bookFamilies,
  })

export const useVoidLaborFee = () =>
  useWrite(laborFeeStepsApi.void, { action: '作废劳务报酬记录', done: '记录已作废', refreshes: payFamilies })

interface Exported {
  filter: IncomeFilterValues
  entries: readonly IncomeEntry[]
}

/** A workbook for the tax authority's program, or the file that stands in its place. */
export function useExportIncome(register: IncomeRegister) {
  const { kind, texts, file } = register
  const save = async ({ filter, entries }: Exported) => {
    const when = filter.period ?? filter.year ?? filter.deduction_year
    const name = [texts.exportName, when].filter(Boolean).join('_')
    if (file?.leavesAs === 'filing') return downloadQuotedCsv(incomeRows(register, entries), `${name}.csv`)
    const answer = await call(incomeApis[kind].export, { query: filter })
    downloadBlob(await answer.blob(), `${name}.xlsx`)
  }
  return useWork(save, { action: '导出申报表', done: '导出成功' })
}

/** Everything is checked before anything is sent, in a single request that takes all or nothing. */
export function useImportIncome(register: IncomeRegister) {
  const staff = useEmployees().data ?? []
  const persons = useLaborPersons(register.kind === 'labor_fee').data?.records ?? []
  return useTableImport({
    action: `导入${register.texts.entry}`,
    rowsIn: (file) =>
      incomesIn(register, file, { staff, persons }).map(({ line, row }) => ({ line, row: { line, entry: row } })),
    send: async (rows) => {
      const { created } = await call(incomeApis[register.kind].import, { body: { rows } })
      return { created, failures: [] }
    },
    refreshes: payFamilies,
  })
}
