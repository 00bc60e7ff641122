export { addDefaultAccounts } from './accounts.ts'
export { accountRoutes, journalEntryRoutes } from './routes.ts'
