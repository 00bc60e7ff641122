export { keepRunsGoing } from './engine.ts'
export { removeOldConversations } from './retention.ts'
export { agentRoutes } from './routes.ts'
export { type AgentTool, type Lacking, type Proposal, tool, toolboxOf, type Working } from './tool.ts'
