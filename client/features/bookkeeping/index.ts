export { AccountPicker } from './accounts/account-picker.tsx'
export { useAccounts } from './accounts/accounts.ts'
export { VoucherPeek } from './voucher-peek.tsx'
