/*
 * Shows one tenant in a side sheet, read by its id, and offers deletion and suspension or
 * reactivation to an operator who may suspend. The answer is checked against the wanted id before
 * title, details and footer use it, so they agree on which tenant is shown. The sheet changes
 * nothing itself: its buttons hand an action and the tenant to the caller through onAct. After an
 * action the cached answer is patched under the family this sheet reads from, which is how the
 * state and the button label follow.
 */
import type { ReactNode } from 'react'
import { useRead } from '#client/core/query/use-read.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { Button } from '#client/ui/button.tsx'
import { Fact } from '#client/ui/fact.tsx'
import { ListState } from '#client/ui/list-state.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { momentText } from '#client/ui/moment.tsx'
import { Sheet, SheetContent, SheetDescription, SheetFooter, SheetHeader, SheetTitle } from '#client/ui/sheet.tsx'
import { StateBadge } from '#client/ui/state-badge.tsx'
import { type AdminTenant, type AdminTenantRow, tenantsApi } from '#domain/admin/companies/companies.ts'
import { formatCount } from '#domain/money.ts'
import { labelIn } from '#domain/options.ts'
import { regionLabel } from '#domain/regions/index.ts'
import { companyTypeLabel, enterpriseScaleLabel } from '#domain/workspaces/options.ts'
import { tenantsFamily } from '../families.ts'
import type { TenantAction } from './use-companies.ts'

/**
 * These names are fuller than those on the workspaces page, where small_scale reads 小规模 and not
 * 小规模纳税人. A new code has to be added to both lists.
 */
const TenantTaxpayerTypeLabels = [
  { value: 'general', label: '一般纳税人' },
  { value: 'small_scale', label: '小规模纳税人' },
  { value: 'individual', label: '个体工商户' },
] as const
const taxpayerLabel = labelIn(TenantTaxpayerTypeLabels, '')

const formatTenantTime = (at: string): string => momentText(at, 'time', at)

/**
 * The spread comes after missing, so a field can bring a placeholder of its own in place of the
 * dash.
 */
const TenantDetailField = (props: Parameters<typeof Fact>[0]) => <Fact missing="—" {...props} />

/**
 * The children are placed straight into a two-column dl, so they should be fields with a name and
 * a value and not loose text.
 */
const Section = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="grid gap-3 border-t pt-4">
    <h3 className="font-semibold text-sm">{title}</h3>
    <dl className="grid grid-cols-2 gap-x-6 gap-y-3">{children}</dl>
  </section>
)

/**
 * Company type and region are tested before they are looked up, so a missing code reaches the
 * field as it is and no label is sought for it. The owner's name is a second line under the
 * address and is left out when there is none.
 */
const Details = ({ tenant }: { tenant: AdminTenant }) => (
  <>
    <Section title="基础信息">
      <TenantDetailField name="名称">{tenant.name}</TenantDetailField>
      <TenantDetailField name="法定名称">{tenant.legal_name}</TenantDetailField>
      <TenantDetailField name="统一社会信用代码" isCode>
        {tenant.unified_social_credit_code}
      </TenantDetailField>
      <TenantDetailField name="税号" isCode>
        {tenant.tax_number}
      </TenantDetailField>
      <TenantDetailField name="纳税人类型">{taxpayerLabel(tenant.taxpayer_type)}</TenantDetailField>
      <TenantDetailField name="企业规模">{enterpriseScaleLabel(tenant.enterprise_scale)}</TenantDetailField>
      <TenantDetailField name="公司类型">
        {tenant.company_type && companyTypeLabel(tenant.company_type)}
      </TenantDetailField>
      <TenantDetailField name="行业">{tenant.industry}</TenantDetailField>
      <TenantDetailField name="登记住所" isWide>
        {tenant.registered_address}
      </TenantDetailField>
      <TenantDetailField name="政策所在地">
        {tenant.policy_jurisdiction_code && regionLabel(tenant.policy_jurisdiction_code)}
      </TenantDetailField>
    </Section>
    <Section title="所有者与运营">
      <TenantDetailField name="所有者" isWide>
        {tenant.owner_email}
        {tenant.owner_name && <span className="block text-muted-foreground text-xs">{tenant.owner_name}</span>}
      </TenantDetailField>
      <TenantDetailField name="成员数">{formatCount(tenant.member_count)}</TenantDetailField>
      <TenantDetailField name="凭证数">{formatCount(tenant.entry_count)}</TenantDetailField>
      <TenantDetailField name="科目数">{formatCount(tenant.account_count)}</TenantDetailField>
      <TenantDetailField name="状态">
        {tenant.is_suspended ? <StateBadge>已停用</StateBadge> : '正常'}
      </TenantDetailField>
      <TenantDetailField name="创建时间">{formatTenantTime(tenant.created_at)}</TenantDetailField>
      <TenantDetailField name="更新时间">{formatTenantTime(tenant.updated_at)}</TenantDetailField>
    </Section>
  </>
)

/**
 * onAct is typed for a list row while the sheet holds the fuller AdminTenant, which can be passed
 * because it has what a row needs. The caller can therefore use one handler for the table and the
 * sheet.
 */
interface TenantDetailSheetProps {
  id: string
  onAct: (type: TenantAction, tenant: AdminTenantRow) => void
  onClose: () => void
}

/**
 * The sheet has no open state: it is open as long as it is mounted, and a change of that state is
 * passed on as onClose. The caller closes it by no longer rendering it.
 */
export function TenantDetailSheet({ id, onAct, onClose }: TenantDetailSheetProps) {
  const { may } = usePermissions()
  // The answer is taken apart from the rest of the query state, so that the list below can get
  // that state together with the checked tenant in place of the raw answer.
  const { data, ...asked } = useRead(tenantsFamily, tenantsApi.one, { params: { id } })
  // An answer for another id counts as no answer. If the sheet goes from tenant A to tenant B
  // while A's answer is still held, the ids differ and tenant is undefined, so neither A's details
  // nor buttons that would act on A stand in a sheet opened for B.
  const tenant = data?.tenant.id === id ? data.tenant : undefined
  return (
    <Sheet open onOpenChange={onClose}>
      <SheetContent className="pb-0 max-md:w-full sm:max-w-120">
        <SheetHeader>
          <SheetTitle>{tenant?.name ?? '租户详情'}</SheetTitle>
          <SheetDescription>
            {tenant?.legal_name && tenant.legal_name !== tenant.name
              ? tenant.legal_name
              : '查看租户基础信息、税务信息与运营统计'}
          </SheetDescription>
        </SheetHeader>
        <ListState
          list={{ ...asked, data: tenant }}
          what="租户"
          failure="加载租户详情失败"
          loading={<LoadingIndicator size="large" tone="primary" className="h-64" />}
        >
          {(found) => <Details tenant={found} />}
        </ListState>
        {tenant && may(tenantsApi.suspend) && (
          <SheetFooter className="sticky bottom-0 -mx-sheet border-t bg-popover px-sheet py-3">
            <Button
              type="button"
              variant="ghost"
              className="mr-auto -ml-3 text-destructive hover:text-destructive"
              onClick={() => onAct('delete', tenant)}
            >
              删除
            </Button>
            <Button
              type="button"
              variant="outline"
              onClick={() => onAct(tenant.is_suspended ? 'activate' : 'suspend', tenant)}
            >
              {tenant.is_suspended ? '启用' : '停用'}
            </Button>
          </SheetFooter>
        )}
      </SheetContent>
    </Sheet>
  )
}
