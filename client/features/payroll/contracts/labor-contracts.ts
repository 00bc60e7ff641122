/*
 * Ties the labour contract endpoints to the client's read and write hooks, and filters a loaded
 * list by a search text. Generating and deleting both refresh the list, so the table follows them
 * without a reload of its own.
 */
import { CachePolicies } from '#client/core/cache/client.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { type LaborContract, laborContractsApi } from '#domain/payroll/contracts/api.ts'

/**
 * The list is read under this name and the writes refresh it by the same one; if they differed,
 * the table would keep old rows after a write.
 */
const family = 'labor-contracts'

export const useLaborContracts = () => useRead(family, laborContractsApi.list)

export const useDeleteLaborContract = () =>
  useWrite(laborContractsApi.remove, { action: '删除劳动合同', done: '劳动合同已删除', refreshes: [family] })

/**
 * It has no `done` text, as the wizard shows the findings itself.
 */
export const useValidateLaborContract = () => useWrite(laborContractsApi.validate, { action: '检查劳动合同' })

/** It stands in the register from now on. */
export const useGenerateLaborContract = () =>
  useWrite(laborContractsApi.generate, { action: '生成劳动合同', refreshes: [family] })

/** Where the work is done. */
export const useMinimumWage = (province: string, city: string) =>
  useRead(
    'min-wage',
    laborContractsApi.minimumWage,
    { query: { ...(province && { province }), ...(city && { city }) } },
    { ...CachePolicies.LONG, enabled: province + city !== '' },
  )

export const useExportLaborContract = () =>
  useWork(
    async ({ id }: LaborContract) => {
      // The answer is a file, so it is read as a blob and saved under the contract's id.
      const answer = await call(laborContractsApi.export, { params: { id } })
      downloadBlob(await answer.blob(), `labor-contract-${id}.pdf`)
    },
    { action: '导出劳动合同', done: '劳动合同已导出', recordOf: ({ id }) => id },
  )

/** Names and positions in any case; a number as it stands. */
export function contractsWith(text: string, contracts: readonly LaborContract[]): LaborContract[] {
  // Only names and positions are lowered. The id number is compared with `text` itself, so 'x'
  // misses one that ends in X; a missing number counts as no match and the position is still
  // tried.
  const lower = text.toLowerCase()
  return contracts.filter(
    ({ employee_name, id_card_no, position }) =>
      employee_name.toLowerCase().includes(lower) ||
      id_card_no?.includes(text) ||
      position.toLowerCase().includes(lower),
  )
}
