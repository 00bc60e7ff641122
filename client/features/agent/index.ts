export { PageAssistant } from './page-assistant.tsx'
export { AgentRuntimeProvider } from './runtime-provider.tsx'
