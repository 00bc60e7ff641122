export { helpCentre } from './centre.ts'
export { inOwnWords } from './own-words.ts'
export { forgetOldSearches, helpCentreRoutes } from './routes.ts'
export { helpTools } from './tools.ts'
