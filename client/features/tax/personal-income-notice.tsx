import { InfoIcon } from '@phosphor-icons/react/Info'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Alert, AlertDescription } from '#client/ui/alert.tsx'
import { filerTypeOf } from '#domain/tax/filings.ts'

/** Above what is about the income tax of companies, for those whose owners are taxed instead. */
export function PersonalIncomeNotice() {
  const company = useWorkspace().currentWorkspace
  if (!company || filerTypeOf(company) !== 'individual') return null
  return (
    <Alert>
      <InfoIcon aria-hidden />
      <AlertDescription>
        个体工商户、个人独资企业和合伙企业不缴纳企业所得税，由经营者就经营所得缴纳个人所得税。税额可在“税务计算”的“个税速算”中试算。
      </AlertDescription>
    </Alert>
  )
}
