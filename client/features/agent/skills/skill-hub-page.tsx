/*
 * Shows the skill catalogue as a page, or a refusal to a member who may not list skills. Paths
 * opened in the catalogue go to the router.
 */
import { useNavigate } from 'react-router'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { ForbiddenState } from '#client/ui/forbidden-state.tsx'
import { PageContainer } from '#client/ui/page-container.tsx'
import { agentSkillsApi } from '#domain/agent/skills/skills.ts'
import { AgentSkillCatalog } from './catalogue/agent-skill-catalog.tsx'

/**
 * Read by screen readers alone: the header that holds it is visually hidden.
 */
const intro =
  '浏览工作区收录的全部 Skill，查看每个 Skill 的状态、边界与证据，并按需启用或停用。 系统只在任务需要时加载对应指令，不会把全部规则塞进每次会话。'

export default function SkillHubPage() {
  const navigate = useNavigate()
  const { isMember, may } = usePermissions()
  // The refusal needs both conditions. While `isMember` is false the catalogue is drawn, whatever
  // the permission says.
  if (isMember && !may(agentSkillsApi.list)) return <ForbiddenState what=" Skill 市场" />
  return (
    <PageContainer className="grid grid-cols-1 gap-3">
      <header className="sr-only">
        <h2>Skill 市场</h2>
        <p>{intro}</p>
      </header>
      <AgentSkillCatalog onOpen={(path) => void navigate(path)} />
    </PageContainer>
  )
}
