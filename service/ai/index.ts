export {
  type ChatModel,
  type ModelMessage,
  type ModelRequest,
  nameForModel,
  type ToolCall,
  type ToolDescription,
} from './asking/chat-model.ts'
export { hasModel, vectorModel, wantsModel } from './configuration.ts'
export { aiConsoleRoutes } from './console/index.ts'
export { askModel, embedTexts, modelFor, objectIn, wordsOf } from './model.ts'
export type { Answerer } from './providers/answerers.ts'
export { forgetOldReplies, forgetReplies } from './reply-cache.ts'
export { aiRoutes } from './routes.ts'
