export { PageAssistant } from './page-assistant.tsx'
