export { openBasicAccount } from './basic-account.ts'
