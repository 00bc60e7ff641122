export { type AccountRole, accountFor, draftAccountFor, expenseNamed } from './account-roles.ts'
export { addDefaultAccounts, createAccount, openSubAccount } from './accounts.ts'
export { rememberInvoice } from './booked-invoices.ts'
export {
  moneyNamed,
  voucherChanged,
  voucherComesToBooks,
  voucherCreated,
  voucherDeleted,
  voucherPosted,
  voucherReversed,
  vouchersProposed,
  voucherUnposted,
} from './events.ts'
export type { TakenBackBy } from './fixed-reversals.ts'
export { giveBackNumber, holdNumbers, takeNumber } from './numbers.ts'
export { countUnposted } from './period-end.ts'
export { type OwnLine, postAtOnce } from './post-at-once.ts'
export { readVoucher } from './read-vouchers.ts'
export { reversalOf, reverseAtOnce } from './reversal.ts'
export { accountRoutes, voucherRoutes } from './routes.ts'
export { accountSearch, voucherSearch } from './search.ts'
export { amountsIn, clausesOf, withoutAmounts } from './spoken/figures.ts'
export { tellReviewers } from './tell-reviewers.ts'
export { bookkeepingTools } from './tools.ts'
export { checkVoucher } from './voucher-content.ts'
export { type Author, authorOf, linkPapers, storeVoucher, type Voucher, writeVoucher } from './vouchers.ts'
export { withheldTaxAccount } from './withheld-tax.ts'
