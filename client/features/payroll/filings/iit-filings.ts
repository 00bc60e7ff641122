import { bookFamilies, calendarFamilies } from '#client/core/books.ts'
import { downloadBlob } from '#client/core/files/download.ts'
import { useRead } from '#client/core/query/use-read.ts'
import { useWork, useWrite } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { toCents } from '#domain/money.ts'
import { type IitFiling, type IitFilingValidation, iitFilingsApi } from '#domain/payroll/filings/api.ts'

export const useIitFilings = () => useRead('iit-filings', iitFilingsApi.list)

export const useMarkIitFilingFiled = () =>
  useWrite(iitFilingsApi.markFiled, {
    action: '个税申报标记',
    done: '已标记为已申报',
    refreshes: ['iit-filings', 'close-preflight', ...calendarFamilies],
  })

export const usePayIitFiling = () =>
  useWrite(iitFilingsApi.pay, {
    action: '个税缴款',
    done: ({ booked_before, entry_number }) => {
      if (booked_before) return `已记为缴清：凭证 ${booked_before} 已登记这笔缴款`
      return entry_number ? '缴款凭证已生成' : '已用以前多缴的税额抵减，无需缴款'
    },
    refreshes: [...bookFamilies, ...calendarFamilies],
  })

export const useValidateIitFiling = (onDone: (found: IitFilingValidation) => void) =>
  useWrite(iitFilingsApi.validate, { action: '个税申报验证', onDone })

const workbooks = {
  wages: { endpoint: iitFilingsApi.exportPayroll, name: '工资薪金所得申报表' },
  summary: { endpoint: iitFilingsApi.exportSummary, name: '扣缴个人所得税报告表' },
}
export type FilingWorkbook = keyof typeof workbooks

export function useFilingDownload() {
  const save = async ({ filing: { id, period }, which }: { filing: IitFiling; which: FilingWorkbook }) => {
    const { endpoint, name } = workbooks[which]
    const answer = await call(endpoint, { params: { id } })
    downloadBlob(await answer.blob(), `${name}_${period}.xlsx`)
  }
  return useWork(save, { action: '导出申报表', recordOf: ({ filing, which }) => `${filing.id} ${which}` })
}

/** What was filed anew after a payment owes only the rest. */
export const hasTaxToPay = ({ filing_status, unpaid_tax }: IitFiling): boolean =>
  filing_status !== 'paid' && toCents(unpaid_tax) > 0n
