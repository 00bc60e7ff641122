export { PageAssistant } from './panel/page-assistant.tsx'
export { ActionPlanCard } from './plans/action-plan-card.tsx'
export {
  clearChatGoal,
  createChatGoal,
  fetchChatGoal,
  fetchSessionStats,
  sendAgentChat,
  updateChatGoal,
} from './requests.ts'
export { AgentRuntimeProvider } from './runtime-provider.tsx'
export { AgentConversationSettings } from './settings/settings-part.tsx'
