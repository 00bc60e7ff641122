export { useMarkTransactionDuplicate, useRestoreTransactionUnmatched } from './bank-data.ts'
