export { keepRunsGoing } from './engine.ts'
export { removeOldConversations } from './retention.ts'
export { agentRoutes } from './routes.ts'
export { type AgentTool, tool, toolboxOf } from './tool.ts'
