export { countedModel } from './calls.ts'
export {
  type ChatModel,
  type ModelMessage,
  type ModelRequest,
  nameForModel,
  type ToolCall,
  type ToolDescription,
} from './chat-model.ts'
export { effectiveConfiguration, embeddingConfiguration, modelOfCompany } from './configuration.ts'
export { askModel, embedTexts, objectIn } from './model.ts'
export { forgetOldReplies, forgetReplies } from './reply-cache.ts'
export { aiRoutes } from './routes.ts'
