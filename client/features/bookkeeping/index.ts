export { AccountPicker } from './accounts/account-picker.tsx'
export { useAccounts } from './accounts/accounts.ts'
export { OpeningNotice } from './opening/opening-notice.tsx'
export { VoucherPeek } from './voucher-peek.tsx'
