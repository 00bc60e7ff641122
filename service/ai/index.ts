export { countedModel } from './calls.ts'
export {
  type ChatModel,
  chatModel,
  type ModelMessage,
  type ModelPiece,
  type ModelRequest,
  nameForModel,
  type ToolCall,
  type ToolDescription,
} from './chat-model.ts'
export { effectiveConfiguration, embeddingConfiguration } from './configuration.ts'
export { askModel, embedTexts } from './model.ts'
export { aiRoutes } from './routes.ts'
