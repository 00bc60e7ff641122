export { ResultCards } from './cards/result-cards.tsx'
export { attachFiles } from './conversations/attachments.ts'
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
