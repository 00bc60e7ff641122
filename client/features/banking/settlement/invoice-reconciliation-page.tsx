import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspaceId } from '#client/core/workspace/workspace-provider.tsx'
import { Card } from '#client/ui/card.tsx'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { Tabs, TabsContent, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { smartReconciliationApi } from '#domain/banking/settlement/api.ts'
import { RegisterOnly } from '../foreign-company-notice.tsx'
import { CustomerReconciliationCard } from './customer-reconciliation-card.tsx'
import { useLastPeriod } from './use-last-period.ts'

const tabs = [
  { direction: 'output', label: '销项发票对账' },
  { direction: 'input', label: '进项发票对账' },
] as const

/** Which customers haven't paid, and which suppliers wait for their money. */
export default function InvoiceReconciliationPage() {
  const company = useWorkspaceId()
  const { may } = usePermissions()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <RegisterOnly>
        {may(smartReconciliationApi.match) ? (
          <Reconciliation key={company} />
        ) : (
          <Card>
            <ForbiddenState what="发票对账" />
          </Card>
        )}
      </RegisterOnly>
    </PageContainer>
  )
}

function Reconciliation() {
  const [days, setDays] = useLastPeriod('invoice_reconciliation')
  return (
    <Tabs defaultValue="output">
      <TabsList aria-label="发票类型">
        {tabs.map(({ direction, label }) => (
          <TabsTrigger key={direction} value={direction}>
            {label}
          </TabsTrigger>
        ))}
      </TabsList>
      {tabs.map(({ direction }) => (
        <TabsContent key={direction} value={direction}>
          <CustomerReconciliationCard direction={direction} days={days} onDays={setDays} />
        </TabsContent>
      ))}
    </Tabs>
  )
}
