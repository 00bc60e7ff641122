/*
 * Stacks the settings cards in one column without passing them props, so they depend on nothing
 * here.
 */
import { ContractsCard } from './contracts-card.tsx'
import { LearningCard } from './learning-card.tsx'
import { PreferencesCard } from './preferences-card.tsx'

export const ConversationSettings = () => (
  <div className="grid min-w-0 grid-cols-1 gap-3">
    <PreferencesCard />
    <LearningCard />
    <ContractsCard />
  </div>
)
