export { ActionPlanCard } from './action-plan-card.tsx'
export { PageAssistant } from './page-assistant.tsx'
export {
  clearChatGoal,
  createChatGoal,
  fetchChatGoal,
  fetchSessionStats,
  sendAgentChat,
  updateChatGoal,
} from './requests.ts'
export { AgentRuntimeProvider } from './runtime-provider.tsx'
