/*
 * Decides whether the current company sees the related party work at all, and shows a notice in
 * its place if not. Compliance is keyed by company, member and permissions, so a change in any of
 * them discards its state, a shown token included. The permissions are sorted first, so the same
 * rights in another order keep it.
 */
import { Link } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { hasBusinessAbroad } from '#domain/tax/related-parties/labels.ts'
import { Compliance } from './compliance.tsx'

export default function RelatedPartyCompliancePage() {
  const { currentWorkspace: company, currentMember: member } = useWorkspace()
  // Nothing can be decided before a workspace is there, so nothing is drawn.
  if (!company) return null
  const jurisdiction = jurisdictionOf(company)
  // Compliance isn't mounted while this is false, so its lists aren't requested either.
  const isEnabled = hasBusinessAbroad(jurisdiction, company.capability_profile)
  // An invitation's token must not outlast the right to see it.
  const viewer = [company.id, member?.user_id, ...[...(member?.permissions ?? [])].sort()].join()
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      {isEnabled && <Compliance key={viewer} company={company} />}
      {!isEnabled && (jurisdiction === 'CN' ? <NotEnabled /> : <NotForThem />)}
    </PageContainer>
  )
}

/**
 * For companies outside the mainland, which get no way to switch the page on.
 */
const NotForThem = () => (
  <Card>
    <CardHeader>
      <CardTitle>本页不适用于当前公司</CardTitle>
      <CardDescription>业务资料与往来供中国内地、香港和澳门的公司使用，美国公司无需在此登记。</CardDescription>
    </CardHeader>
  </Card>
)

/**
 * For mainland companies, which can enable business abroad in the view settings; hence the link.
 */
const NotEnabled = () => (
  <>
    <p className="text-muted-foreground text-sm">在当前工作区中统一管理业务伙伴、交易往来与资料留存。</p>
    <Card>
      <CardHeader className="items-start">
        <CardTitle>当前内地工作区尚未启用跨境业务</CardTitle>
        <CardDescription>
          如有相关往来，可在现有工作区的视图设置中手动启用。启用后仍复用当前账务、对账、合同、资料、权限和审计记录，不会创建另一套产品或账簿。
        </CardDescription>
        <Button asChild className="mt-2">
          <Link to="/settings/workspace/view">前往视图设置</Link>
        </Button>
      </CardHeader>
    </Card>
  </>
)
