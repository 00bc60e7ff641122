export { openBasicAccount } from './basic-account.ts'
export { bankingRoutes } from './routes.ts'
