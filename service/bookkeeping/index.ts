export { addDefaultAccounts, openSubAccount } from './accounts.ts'
export { accountRoutes, journalEntryRoutes } from './routes.ts'
