import { useNavigate } from 'react-router'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardContent, CardDescription, CardHeader, CardTitle } from '#client/ui/card.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { TechAchievementFilingsView } from './tech-achievement-filings-view.tsx'

/** Staff who are rewarded for turning technology into business pay less tax on the mainland, if the company files it. */
export default function TechAchievements() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  const { label, usesMainlandTaxSettings } = JurisdictionConfig[jurisdictionOf(company)]
  return (
    <PageContainer>
      {usesMainlandTaxSettings ? <TechAchievementFilingsView key={company.id} /> : <Elsewhere place={label} />}
    </PageContainer>
  )
}

function Elsewhere({ place }: { place: string }) {
  const navigate = useNavigate()
  return (
    <Card>
      <CardHeader>
        <CardTitle role="heading" aria-level={2}>
          当前工作区不适用中国内地科技成果税务表单
        </CardTitle>
        <CardDescription>
          当前工作区属于{place}。不会要求你填写或提交中国内地科技成果转化纳税字段；请以属地税务规则为准。
        </CardDescription>
      </CardHeader>
      <CardContent>
        <Button type="button" variant="outline" onClick={() => navigate('/tax')}>
          查看属地税务说明
        </Button>
      </CardContent>
    </Card>
  )
}
