/*
 * Keeps the invoice register from companies that do not use the mainland's tax settings.
 * `RegisterOnly` takes the current workspace, asks `isForeign` about it and renders either its
 * children or `ForeignCompanyNotice`, which offers a way to bookkeeping where that page exists.
 */
import type { ReactNode } from 'react'
import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { LocalTaxButton } from '#client/features/workspaces/index.ts'
import { hasPage } from '#client/shell/pages.ts'
import { Button } from '#client/ui/button.tsx'
import { Card, CardDescription, CardFooter, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { JurisdictionConfig } from '#domain/jurisdictions/index.ts'

type Company = NonNullable<ReturnType<typeof useWorkspace>['currentWorkspace']>

/** The register is for invoices of the mainland, and the service takes no others. */
export const isForeign = ({ jurisdiction_profile: { jurisdiction } }: Company): boolean =>
  !JurisdictionConfig[jurisdiction ?? 'CN'].usesMainlandTaxSettings

/** What is made of the register; companies from elsewhere read why they have none. */
export function RegisterOnly({ children }: { children: ReactNode }) {
  // While no workspace is there the children are rendered, so they must cope with having none. A
  // workspace without a jurisdiction is looked up as 'CN' in `isForeign`.
  const company = useWorkspace().currentWorkspace
  return company && isForeign(company) ? <ForeignCompanyNotice /> : children
}

export function ForeignCompanyNotice() {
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
        <LocalTaxButton />
      </CardFooter>
    </Card>
  )
}
