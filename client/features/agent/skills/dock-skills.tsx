import type { PageDescriptor } from '#domain/agent/page/page-context.ts'
import { cancelActiveRun } from '../conversations/send.ts'
import { selectSkillForNextRun } from '../page/surroundings.ts'
import { draftIn, setAgentState, useAgentState } from '../state/state.ts'
import { SkillSuggestions } from './skill-suggestions.tsx'
import { stopRunSkill } from './skills.ts'

async function stopRun(runId: string, skillId: string): Promise<void> {
  // The answer ends in any case, whether or not it could be told to do without the skill.
  await stopRunSkill(runId, skillId).catch(() => undefined)
  await cancelActiveRun().catch((error: Error) => setAgentState({ error }))
}

/** For what is being typed; between two questions also what the present one is answered by. */
export function DockSkills({ page }: { page: PageDescriptor | null }) {
  const goal = useAgentState((state) => draftIn(state).text)
  const chosen = useAgentState((state) => state.contextProfile.skills[0])
  const activeSkill = useAgentState((state) => state.activeSkill)
  const runId = useAgentState((state) => state.activeRunId)
  const atWork = chosen || goal.trim() ? null : activeSkill
  return (
    <SkillSuggestions
      request={{ goal, ...(page && { page_context: { routeKey: page.routeKey, selection: page.selection ?? [] } }) }}
      selectedSkillId={(chosen ?? atWork)?.id}
      isRunActive={atWork !== null}
      onSelect={({ id, version }) => selectSkillForNextRun({ id, version })}
      onClear={() => (atWork && runId ? void stopRun(runId, atWork.id) : selectSkillForNextRun(null))}
    />
  )
}
