import { useNavigate } from 'react-router'
import { lazyPart } from '#client/ui/lazy-part.tsx'

const AgentSkillCatalog = lazyPart(
  async () => (await import('../skills/catalogue/agent-skill-catalog.tsx')).AgentSkillCatalog,
)

function SkillsBeside({ onLeave }: { onLeave: () => void }) {
  const navigate = useNavigate()
  function open(path: string) {
    onLeave()
    // The assistant stands here already, with a conversation that goes on.
    if (path !== '/agent') void navigate(path)
  }
  return <AgentSkillCatalog onOpen={open} />
}

/** What the box for messages shows of the skills. */
export const skillCatalog = (close: () => void) => <SkillsBeside onLeave={close} />
