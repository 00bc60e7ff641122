import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { hasPage } from '#client/shell/pages.ts'
import { useTabTitle } from '#client/shell/tabs/tab-context.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { businessVatInvoices } from '#domain/banking/invoices/api.ts'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'
import { InvoiceEntryForm } from './entry-form.tsx'

export default function BusinessVatInvoiceFormPage() {
  const company = useWorkspace().currentWorkspace
  const { may } = usePermissions()
  useTabTitle('录入发票')
  return (
    <PageContainer variant="narrow" className="grid grid-cols-1 gap-3">
      {!company ? (
        <p role="status" className="text-muted-foreground text-sm">
          请先选择工作区，再维护发票资料。
        </p>
      ) : !JurisdictionConfig[company.jurisdiction_profile.jurisdiction ?? 'CN'].usesMainlandTaxSettings ? (
        <ForeignCompanyNotice />
      ) : may(businessVatInvoices.create) ? (
        <InvoiceEntryForm key={company.id} />
      ) : (
        <Card>
          <ForbiddenState act="录入" what="发票" />
        </Card>
      )}
    </PageContainer>
  )
}

function ForeignCompanyNotice() {
  const navigate = useNavigate()
  return (
    <Card role="status">
      <CardHeader>
        <CardTitle>此入口用于中国内地增值税发票</CardTitle>
        <CardDescription>
          当前工作区不适用内地票号、税号和税率规则。不会要求你填写或提交不适用的税务字段。
        </CardDescription>
      </CardHeader>
      <CardFooter className="flex-wrap gap-2">
        {hasPage('/bookkeeping') && (
          <Button type="button" onClick={() => void navigate('/bookkeeping')}>
            前往记账中心
          </Button>
        )}
        {hasPage('/tax-hub') && (
          <Button type="button" variant="outline" onClick={() => void navigate('/tax-hub')}>
            查看属地税务说明
          </Button>
        )}
      </CardFooter>
    </Card>
  )
}
