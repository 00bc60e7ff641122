/*
 * Shows two stacked cards, the scripted question and answer above the assistant's own empty state,
 * and passes no props to either one.
 */
import { AgentEmptyState } from '#client/ui/agent-empty-state.tsx'
import { DemoBadge, DemoCard, DemoHeaderCard } from '../pages/pieces.tsx'
import { DemoAgentExchange } from './agent-exchange.tsx'

export const AgentPage = () => (
  <>
    <DemoCard>
      <DemoHeaderCard title="AI 助手 · 对话示例">
        <DemoBadge>人工确认</DemoBadge>
      </DemoHeaderCard>
      <DemoAgentExchange />
    </DemoCard>
    <DemoCard>
      <AgentEmptyState />
    </DemoCard>
  </>
)
