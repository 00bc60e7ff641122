import { lazy, Suspense } from 'react'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'

const Settings = lazy(async () => ({
  default: (await import('./conversation-settings.tsx')).ConversationSettings,
}))

/** How the assistant works for this person, and what it has learnt from the company's books. Fits wherever it is put. */
export const AgentConversationSettings = () => (
  <Suspense fallback={<LoadingIndicator size="large" tone="muted" className="py-16" />}>
    <Settings />
  </Suspense>
)
