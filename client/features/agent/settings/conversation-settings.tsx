import { ContractsCard } from './contracts-card.tsx'
import { LearningCard } from './learning-card.tsx'
import { PreferencesCard } from './preferences-card.tsx'

/** How the assistant works for this person, and what it has learnt from the company's books. Fits wherever it is put. */
export const AgentConversationSettings = () => (
  <div className="grid min-w-0 grid-cols-1 gap-3">
    <PreferencesCard />
    <LearningCard />
    <ContractsCard />
  </div>
)
