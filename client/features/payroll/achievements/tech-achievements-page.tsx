import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { JurisdictionConfig, jurisdictionOf } from '#domain/jurisdictions/index.ts'
import { ElsewhereNotice } from '../elsewhere-notice.tsx'
import { TechAchievementFilingsView } from './tech-achievement-filings-view.tsx'

/** Staff who are rewarded for turning technology into business pay less tax on the mainland, if the company files it. */
export default function TechAchievements() {
  const company = useWorkspace().currentWorkspace
  if (!company) return null
  const { label, usesMainlandTaxSettings } = JurisdictionConfig[jurisdictionOf(company)]
  return (
    <PageContainer>
      {usesMainlandTaxSettings ? (
        <TechAchievementFilingsView key={company.id} />
      ) : (
        <ElsewhereNotice place={label} forms="科技成果税务表单" fields="科技成果转化纳税字段" />
      )}
    </PageContainer>
  )
}
