import { downloadBlob } from '#client/core/files/download.ts'
import { useWork } from '#client/core/query/use-write.ts'
import { call } from '#client/core/request/call.ts'
import { taxAnnualReportApi } from '#domain/tax/annual/api.ts'

/** The year's income tax return with all its sheets. */
export async function saveAnnualWorkbook(fiscal_year: number, fileName: string): Promise<void> {
  const answer = await call(taxAnnualReportApi.workbook, { query: { fiscal_year } })
  downloadBlob(await answer.blob(), fileName)
}

export function useCitAnnualWorkbookDownload() {
  const work = useWork((year: number) => saveAnnualWorkbook(year, `${year}年度企业所得税年度纳税申报表.xlsx`), {
    action: '下载企业所得税年度申报表',
    done: '已下载税局官方模板格式的年度申报表',
  })
  return { download: (year: number) => work.mutate(year), isDownloading: work.isPending }
}
