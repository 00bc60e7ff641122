import { useQuery } from '@tanstack/react-query'
import { bookFamilies } from '#client/core/books.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { keepPrevious } from '#client/core/query/client.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { type IncomeEntry, type IncomeFilterValues, incomeContracts } from '#domain/payroll/registers/api.ts'
import type { IncomeRegister } from '#domain/payroll/registers/register.ts'
import { wageDrafts } from '../families.ts'

async function readAll(
  { kind, rows }: IncomeRegister,
  query: IncomeFilterValues,
  signal: AbortSignal,
): Promise<IncomeEntry[]> {
  const entries: IncomeEntry[] = []
  for (let page = 1; ; page++) {
    const answer = await call(incomeContracts[kind].list, { query: { ...query, page }, signal })
    entries.push(...(answer[rows] as IncomeEntry[]))
    if (!answer.has_more) return entries
  }
}

/** All entries that the register's filters leave. */
export function useIncomeEntries(register: IncomeRegister, filter: IncomeFilterValues) {
  const workspaceId = useWorkspaceId()
  return useQuery({
    queryKey: [register.path, workspaceId, filter],
    queryFn: ({ signal }) => readAll(register, filter, signal),
    enabled: workspaceId !== '',
    placeholderData: keepPrevious,
  })
}

/** What rests on a person's tax year follows every change of it. */
const familiesOf = ({ path, isInWages }: IncomeRegister) => [path, ...(isInWages ? wageDrafts : [])]

export const useCreateIncome = (register: IncomeRegister) =>
  useWrite(incomeContracts[register.kind].create, {
    action: register.texts.newTitle,
    done: register.texts.created,
    refreshes: familiesOf(register),
  })

export const useUpdateIncome = (register: IncomeRegister) =>
  useWrite(incomeContracts[register.kind].update, {
    action: '保存修改',
    done: '更新成功',
    refreshes: familiesOf(register),
  })

export const useDeleteIncome = (register: IncomeRegister) =>
  useWrite(incomeContracts[register.kind].remove, {
    action: '删除记录',
    done: `${register.texts.entry}记录已删除`,
    refreshes: familiesOf(register),
  })

export const usePostIncome = (register: IncomeRegister) =>
  useWrite(incomeContracts[register.kind].post, {
    action: '过账',
    done: register.texts.posted,
    refreshes: [...familiesOf(register), ...bookFamilies],
  })

export function useExportIncome({ kind, texts }: IncomeRegister) {
  const save = async (query: IncomeFilterValues) => {
    const answer = await call(incomeContracts[kind].export, { query })
    const when = query.period ?? query.year ?? query.deduction_year
    downloadBlob(await answer.blob(), `${[texts.exportName, when].filter(Boolean).join('_')}.xlsx`)
  }
  return useWork(save, { action: '导出申报表', done: '导出成功' })
}
