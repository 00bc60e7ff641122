import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { ElsewhereNotice } from './elsewhere-notice.tsx'
import { PayrollWorkbench } from './payroll-workbench.tsx'

/** Staff, wages and the income tax withheld from them; companies from elsewhere have other rules and no such records. */
export default function PayrollPage() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  const { label, supportsMainlandPayrollTax } = JurisdictionConfig[jurisdictionOf(company)]
  return (
    <PageContainer>
      {supportsMainlandPayrollTax ? (
        <PayrollWorkbench key={company.id} company={company} />
      ) : (
        <ElsewhereNotice place={label} forms="薪酬个税表单" fields="工资、代扣个税和专项扣除字段" />
      )}
    </PageContainer>
  )
}
