export { helpCentre } from './centre.ts'
export { forgetOldSearches, helpCentreRoutes } from './routes.ts'
export { helpTools } from './tools.ts'
