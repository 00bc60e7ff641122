import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Card } from '#client/ui/card.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { businessVatInvoicesApi } from '#domain/banking/invoices/api.ts'
import { ForeignCompanyNotice, isForeign } from '../foreign-company-notice.tsx'
import { InvoiceEntryForm } from './entry-form.tsx'

export default function BusinessVatInvoiceFormPage() {
  const company = useWorkspace().currentWorkspace
  const { may } = usePermissions()
  return (
    <PageContainer variant="narrow" className="grid grid-cols-1 gap-3">
      {!company ? (
        <p role="status" className="text-muted-foreground text-sm">
          请先选择工作区，再维护发票资料。
        </p>
      ) : isForeign(company) ? (
        <ForeignCompanyNotice />
      ) : may(businessVatInvoicesApi.create) ? (
        <InvoiceEntryForm key={company.id} />
      ) : (
        <Card>
          <ForbiddenState act="录入" what="发票" />
        </Card>
      )}
    </PageContainer>
  )
}
