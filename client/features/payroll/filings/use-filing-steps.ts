import { usePermissions } from '#client/core/workspace/permissions.ts'
import { type IitFiling, type IitFilingValidation, iitFilingsApi } from '#domain/payroll/filings/api.ts'
import {
  type FilingWorkbook,
  hasTaxToPay,
  useFilingDownload,
  useMarkIitFilingFiled,
  useValidateIitFiling,
} from './iit-filings.ts'

export interface FilingStep {
  label: string
  hint?: string
  isPending: boolean
  /** It brings the filing on; the others only look at it. */
  isNext: boolean
  take: () => void
}

interface Opens {
  onChecked: (found: IitFilingValidation) => void
  onPay: (filing: IitFiling) => void
}

/** What can be done with a filing as it stands, by whoever looks at it. */
export function useFilingSteps({ onChecked, onPay }: Opens): (filing: IitFiling) => FilingStep[] {
  const { may } = usePermissions()
  const download = useFilingDownload()
  const checking = useValidateIitFiling(onChecked)
  const marking = useMarkIitFilingFiled()
  return (filing) => {
    const { id, filing_status: status } = filing
    const workbook = (which: FilingWorkbook, texts: Pick<FilingStep, 'label' | 'hint'>): FilingStep => ({
      ...texts,
      isNext: false,
      isPending: download.isPendingOn(`${id} ${which}`),
      take: () => download.mutate({ filing, which }),
    })
    const isPending = status === 'pending'
    const steps: (FilingStep | false)[] = [
      may(iitFilingsApi.exportPayroll) && workbook('wages', { label: '工资申报表', hint: '导出工资薪金申报表' }),
      may(iitFilingsApi.exportSummary) && workbook('summary', { label: '汇总报告表', hint: '导出汇总报告表' }),
      isPending &&
        may(iitFilingsApi.validate) && {
          label: '验证',
          hint: '验证数据完整性',
          isNext: false,
          isPending: checking.isPendingOn(id),
          take: () => checking.mutate({ params: { id } }),
        },
      isPending &&
        may(iitFilingsApi.markFiled) && {
          label: '标记已申报',
          isNext: true,
          isPending: marking.isPendingOn(id),
          take: () => marking.mutate({ params: { id }, body: {} }),
        },
      hasTaxToPay(filing) &&
        may(iitFilingsApi.pay) && {
          label: '缴款',
          isNext: true,
          isPending: false,
          take: () => onPay(filing),
        },
    ]
    return steps.filter((step) => step !== false)
  }
}
