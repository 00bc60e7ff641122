/*
 * Connects what one area announces with what other areas do about it. Each call of whenever names
 * an event and then its handlers, and the closing of a period gets its checks and proofs at the
 * end. No work is done here beyond this wiring, but the order of the handlers is a rule of its
 * own: moving one within its line changes what the later ones find.
 */
import { addressForgotten } from './account/index.ts'
import { draftsRecalled } from './agent/index.ts'
import { snapshotSealed } from './audit/index.ts'
import { nameForeignMoney, remarkOnForeignMoney } from './banking/accounts/foreign-money.ts'
import { ledgerAccountLost } from './banking/accounts/ledger-account.ts'
import { invoiceRecounted } from './banking/index.ts'
import { unbookedInvoices } from './banking/invoices/close-check.ts'
import { isReconciled, unmatchedLines } from './banking/reconciliation/period-end.ts'
import { freeLostLines, freeVoucher, linkVoucher, matchVoucher, nameChangedPartners } from './banking/voucher-links.ts'
import { nameBookings } from './bookkeeping/book-drafts.ts'
import { fixedReversals } from './bookkeeping/fixed-reversals.ts'
import {
  moneyNamed,
  voucherChanged,
  voucherComesToBooks,
  voucherCreated,
  voucherDeleted,
  voucherPosted,
  voucherReversed,
  vouchersProposed,
  voucherUnposted,
} from './bookkeeping/index.ts'
import { firstVoucherDay, unpostedVouchers } from './bookkeeping/period-end.ts'
import { whenever } from './core/events.ts'
import { lockPaidClaim, paymentTakenBackBy, reopenClaim } from './expenses/reversals.ts'
import { forgetAddressOfTickets } from './help/routes.ts'
import { forgetAddressOfInquiries } from './inquiries/receive.ts'
import { forgetVoucher, learnVoucher, unlearnVoucher } from './learning/cases/cases.ts'
import { awaitSuggestion, remarkOnHabits } from './learning/habits/suggestions.ts'
import { trialBalance } from './ledgers/opening.ts'
import { isDepreciated, isVatSettled } from './ledgers/period-tasks.ts'
import { contractRemoved, contractSaved } from './legal/contracts/happenings.ts'
import { paymentsMoved, takeOnPlan } from './legal/duties/plan.ts'
import { dropReminders, movePaymentReminders, moveReminders } from './legal/reminders/contract-reminders.ts'
import { dropReviews, reviewOriginal } from './legal/review/baseline.ts'
import { incomeDrafts, isPayrollDone, withheldTax } from './payroll/filings/close-checks.ts'
import { followTick } from './payroll/filings/filing-steps.ts'
import {
  incomeTakenBack,
  incomeTakenBackBy,
  lockIncome,
  reverseOnce,
  takeBack,
  takeBackBoth,
  unlinkPayment,
} from './payroll/filings/reversals.ts'
import { workOutDrafts } from './payroll/registers/taken-back.ts'
import { workOutWages } from './payroll/wages/routes.ts'
import { takePartInClosing } from './period/index.ts'
import { earlierPeriods, periodOver } from './period/own-checks.ts'
import { balanceSides, duplicates, missingEvidence, profitTransferred } from './period-end/checks.ts'
import { changeFilings } from './tax/calendar/taxpayer-type.ts'
import { endCorrection } from './tax/corrections/archive.ts'
import { filingTicked } from './tax/index.ts'
import { incomeTaxBooked, vatRelief } from './tax/returns/booked-taxes.ts'
import { vatReturn } from './tax/returns/close-check.ts'
import { keepFiledReturn, markReturnFiled } from './tax/returns/filed.ts'
import { companyChanged } from './workspaces/index.ts'

/**
 * Who takes part in what happens, in this order. An answer belongs to the transaction of whoever announces: when it
 * refuses, nothing has happened. Areas lock their own rows in the order in which their own writes do.
 */
export function takePart(): void {
  // The event comes first and its handlers after it; a new reaction to something belongs in the
  // line of its event.
  whenever(companyChanged, changeFilings)
  whenever(addressForgotten, forgetAddressOfTickets, forgetAddressOfInquiries)

  // The three refusals are built from two lookups, one for payments and one for income, so that
  // the books can ask about reversals kept by expenses and payroll. Each is used for one event
  // below and stands first there.
  const { refuseChange, refuseUnposting, refuseReversal } = fixedReversals(paymentTakenBackBy, incomeTakenBackBy)
  whenever(moneyNamed, nameForeignMoney)
  whenever(vouchersProposed, remarkOnHabits, remarkOnForeignMoney)
  whenever(voucherCreated, linkVoucher, awaitSuggestion)
  // The refusal precedes the handler that follows up on the change, so a refused change doesn't
  // get that far.
  whenever(voucherChanged, refuseChange, nameChangedPartners)
  // Both locks are taken before takeBackBoth runs, claim first and income second. Code that needs
  // both should keep this order, as opposite orders can deadlock.
  whenever(voucherComesToBooks, lockPaidClaim, lockIncome, takeBackBoth)
  // Separate from the event above: a handler placed here runs on posting, not when the voucher
  // comes to the books.
  whenever(voucherPosted, matchVoucher, learnVoucher, reopenClaim, takeBack)
  // Three of these mirror handlers of posting: freeVoucher answers matchVoucher, unlearnVoucher
  // answers learnVoucher, and unlinkPayment belongs with takeBack. Whoever adds an effect to
  // posting should see whether it needs a counterpart here.
  whenever(voucherUnposted, refuseUnposting, freeVoucher, unlearnVoucher, unlinkPayment)
  // Here too the refusal comes first, so reverseOnce sees only reversals that passed it.
  whenever(voucherReversed, refuseReversal, reverseOnce)
  whenever(voucherDeleted, forgetVoucher)
  whenever(draftsRecalled, nameBookings)

  whenever(ledgerAccountLost, freeLostLines)
  whenever(invoiceRecounted, keepFiledReturn)
  // One tick concerns two areas: tax acts first, then payroll follows.
  whenever(filingTicked, markReturnFiled, followTick)
  // The event comes from the same payroll module as takeBack, while the drafts and the wages that
  // react to it live in modules of their own.
  whenever(incomeTakenBack, workOutDrafts, workOutWages)
  whenever(snapshotSealed, endCorrection)

  // The plan of duties is taken on before reminders are moved, and the review of the original
  // comes last.
  whenever(contractSaved, takeOnPlan, moveReminders, reviewOriginal)
  // An event of its own, so payments that move bring their reminders along without the contract
  // being saved.
  whenever(paymentsMoved, movePaymentReminders)
  whenever(contractRemoved, dropReminders, dropReviews)

  // Hands the closing of a period what it needs from other areas: the checks as an ordered list,
  // the proofs by name, and the day of the first voucher. A proof is found by its key, so renaming
  // one here without its counterpart would part the two. A new check has to be entered in the list
  // to take part.
  takePartInClosing({
    checks: [
      earlierPeriods,
      periodOver,
      unpostedVouchers,
      trialBalance,
      unbookedInvoices,
      unmatchedLines,
      vatReturn,
      vatRelief,
      incomeTaxBooked,
      incomeDrafts,
      withheldTax,
      profitTransferred,
      duplicates,
      balanceSides,
      missingEvidence,
    ],
    proofs: {
      'bank-reconciliation': isReconciled,
      'vat-settlement': isVatSettled,
      'fixed-assets': isDepreciated,
      'payroll-iit': isPayrollDone,
    },
    firstDay: firstVoucherDay,
  })
}
