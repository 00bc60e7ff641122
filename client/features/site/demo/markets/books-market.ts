/*
 * Turns one market's wording and figures into a set of six linked demo modules and the
 * configuration that presents them. A market file first passes its words and figures to
 * booksMarketModules, then gives the same words and the resulting modules to booksMarketConfig.
 * Both build page ids from the site prefix, so using different words in the two calls would leave
 * tabs pointing at pages that do not exist. Shared ratios and counts are worked out once, so that
 * modules showing the same fact agree.
 */
import { BankIcon } from '@phosphor-icons/react/Bank'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { ChartLineUpIcon } from '@phosphor-icons/react/ChartLineUp'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { FolderOpenIcon } from '@phosphor-icons/react/FolderOpen'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { type Cents, formatCount } from '#domain/money.ts'
import { action, capability, metric } from '../entries.ts'
import type { DemoModule, DemoShellConfig } from '../records.ts'
import { assistantMetrics, regionalDemoConfig, regionalDemoModule } from './regional.ts'

/**
 * Raw values only; percentages, sums and currency text are derived in booksMarketModules. Amounts
 * are in cents, everything else but the sync time is a count.
 */
export interface MarketFigures {
  /**
   * Shown both on the overview and on the bank page.
   */
  accounts: number
  cash: Cents
  revenue: Cents
  accountingProfit: Cents
  taxChecks: number
  adjustments: number
  /**
   * The part of adjustments still undecided, so it should not exceed that number. It appears
   * beside the tax checks and again beside the adjustments.
   */
  openAdjustments: number
  /** Pieces of evidence that are there, and those still missing. */
  evidence: number
  /**
   * The tax page writes this as "1 gap", a singular that suits a count of one. Together with
   * evidence it forms the total for coverage, so the two must not both be zero.
   */
  missing: number
  /**
   * Displayed as given of required: 1 and 2 become "1 / 2".
   */
  approvals: { given: number; required: number }
  exports: number
  auditEvents: number
  journalLines: number
  /**
   * Used twice on the books page, as a metric and in the review capability.
   */
  unreviewedLines: number
  /**
   * All lines, matched or not. It must be above zero, because the match rate divides by it.
   */
  bankLines: number
  unmatchedReceipts: number
  /**
   * Counted as unmatched along with the receipts. The surrounding text, "1 charge" and "Confirm a
   * bank charge", is worded for exactly one.
   */
  bankCharges: number
  /**
   * Shown as written, with "today" beside it, so it should be a time without a date.
   */
  lastSync: string
}

/** What is called differently in each market, in the form in which its sentences need it. */
export interface MarketWords {
  /**
   * Prefixes every module id, fills the context parameter in the bank and evidence addresses, and
   * decides the label of the tax tab. A further market has to be added to this union first.
   */
  site: 'hk' | 'mo'
  place: string
  code: string
  /** Before "books" and "bookkeeping". */
  short: string
  /**
   * The code as printed, such as HKD; amounts do not use it, since money adds its own symbol.
   */
  currency: string
  /**
   * Receives cents and returns finished text, symbol and rounding included, for cash, revenue and
   * accounting profit.
   */
  money: (amount: Cents) => string
  /**
   * Serves as the address of both the overview and the tax page.
   */
  workpapersPath: string
  /**
   * Follows a verb in the middle of a sentence, as in "Review profits tax", hence lower case;
   * taxLabel is the form for headings.
   */
  tax: string
  /** Before a noun: "profits-tax readiness". */
  taxly: string
  taxLabel: string
  taxMapping: string
  openWorkpaper: string
  /**
   * The close text continues "Confirm the", so it needs no article of its own. The value is shown
   * next to "12 months" and should name a full year.
   */
  year: { label: string; value: string; close: string }
  /** The one piece of evidence that is missing. */
  gap: { label: string; note: string; review: string; explain: string; resolve: string; attach: string; needed: string }
  reviewExpenses: string
  receipts: { label: string; resolve: (count: number) => string }
}

/** Pages of a company that keeps its books in its own currency and prepares one yearly tax. */
export function booksMarketModules(words: MarketWords, figures: MarketFigures): DemoModule[] {
  const { site, place, code, currency, money, tax, taxLabel, year, gap } = words
  // Ids of the pages that actions lead to, unpacked in the same order as the list; swapping a name
  // on one side alone would misdirect the buttons. The tax id is called taxes because tax already
  // holds the wording, and evidence here is an id, not the count in figures. The overview is
  // missing because no action leads to it. These ids must match the ones given to the modules
  // below.
  const [books, bank, taxes, evidence, ai] = ['books', 'bank', 'tax', 'evidence', 'ai'].map((page) => `${site}-${page}`)
  // Receipts without a payer plus charges to confirm: 4 + 1 = 5 open lines.
  const unmatched = figures.unmatchedReceipts + figures.bankCharges
  // Rounds to one decimal, then goes through Number to drop a trailing zero, so 96.0 becomes 96%.
  // A total of zero would print NaN%.
  const percent = (part: number, all: number) => `${Number(((part / all) * 100).toFixed(1))}%`
  // With 200 lines and 5 unmatched, 195 / 200 gives 97.5%.
  const matchRate = percent(figures.bankLines - unmatched, figures.bankLines)
  // The total is what is there plus what is missing: 63 / 64 is 98.4375, shown as 98.4%. The books
  // and tax pages both use this text.
  const coverage = percent(figures.evidence, figures.evidence + figures.missing)
  const approvals = `${figures.approvals.given} / ${figures.approvals.required}`
  // Made once for the overview and the tax page, so both report the same number.
  const openAdjustments = `${figures.openAdjustments} open`
  return [
    regionalDemoModule({
      id: `${site}-overview`,
      label: 'Company overview',
      url: words.workpapersPath,
      subtitle: `${currency} operations, ${words.taxly} readiness and evidence`,
      icon: ChartLineUpIcon,
      todos: [gap.review, `Confirm the ${year.close}`],
      actions: [
        action(BookOpenIcon, `Open ${words.short} books`, books),
        action(BankIcon, 'Match bank lines', bank),
        action(PercentIcon, `Review ${tax}`, taxes),
        action(SparkleIcon, 'Ask AI assistant', ai),
      ],
      metrics: [
        metric(WalletIcon, 'Cash position', money(figures.cash), `${figures.accounts} accounts`),
        metric(ChartLineUpIcon, 'Revenue', money(figures.revenue), 'year to date'),
        metric(PercentIcon, 'Tax checks', figures.taxChecks, openAdjustments),
        metric(FolderOpenIcon, 'Evidence gaps', figures.missing, gap.note),
      ],
      capabilities: [
        capability('Jurisdiction', code, place, 'workspace bound'),
        capability('Books', currency, 'Accrual', 'local ledger'),
        capability(taxLabel, 'Draft', 'Workpaper', 'source linked'),
        capability('Audit', 'On', 'Traceable', 'role controlled'),
      ],
    }),
    regionalDemoModule({
      id: `${site}-ai`,
      label: 'AI assistant',
      url: '/agent',
      subtitle: `${place} context, with permissions enforced by the service`,
      icon: SparkleIcon,
      todos: [gap.explain, `Prepare a ${words.taxly} review plan`],
      actions: [
        action(SparkleIcon, `Ask about ${words.short} books`),
        action(CheckCircleIcon, 'Create review plan'),
        action(PercentIcon, `Open ${tax}`, taxes),
        action(FolderOpenIcon, 'Review evidence', evidence),
      ],
      metrics: assistantMetrics(code, `${place} only`),
      capabilities: [
        capability('Context', 'API', 'Allow-list', 'never read from the page itself'),
        capability('Tax policy', code, 'Enforced', 'by the service'),
        capability('Write actions', 'Confirm', 'Person confirms', 'no automatic submission'),
        capability('Run history', 'Audit', 'Exportable', 'linked to the identity'),
      ],
    }),
    regionalDemoModule({
      id: `${site}-books`,
      label: `${words.short} bookkeeping`,
      url: '/ledger',
      subtitle: `${currency} general ledger and journals linked to their sources`,
      icon: BookOpenIcon,
      todos: [words.reviewExpenses, 'Close the July journal batch'],
      actions: [
        action(BookOpenIcon, 'General ledger'),
        action(CheckCircleIcon, 'Journal review'),
        action(BankIcon, 'Bank matching', bank),
        action(PercentIcon, words.taxMapping, taxes),
      ],
      metrics: [
        metric(BookOpenIcon, 'Journal lines', formatCount(figures.journalLines), 'this year'),
        metric(WarningIcon, 'Unreviewed', figures.unreviewedLines, 'expense lines'),
        metric(WalletIcon, 'Currency', currency, 'functional'),
        metric(ScalesIcon, 'Balance', 'Passed', 'debits equal credits'),
      ],
      capabilities: [
        capability('Ledger', currency, 'Current', 'general ledger'),
        capability('Source links', 'Linked', coverage, 'evidence coverage'),
        capability('Review state', 'Review', `${figures.unreviewedLines} open lines`, 'manual check'),
        capability('Period', 'Unlocked', 'July 2026', 'close pending'),
      ],
    }),
    regionalDemoModule({
      id: `${site}-bank`,
      label: 'Bank reconciliation',
      url: `/reconciliation?context=${site}`,
      subtitle: `Match ${currency} statements to journals and evidence`,
      icon: BankIcon,
      todos: [words.receipts.resolve(figures.unmatchedReceipts), 'Confirm a bank charge'],
      actions: [
        action(UploadSimpleIcon, 'Import statement'),
        action(CheckCircleIcon, 'Review matches'),
        action(BookOpenIcon, `Open ${words.short} books`, books),
        action(FolderOpenIcon, 'Export reconciliation'),
      ],
      metrics: [
        metric(CheckCircleIcon, 'Match rate', matchRate, 'automatic'),
        metric(WarningIcon, 'Unmatched', unmatched, 'bank lines'),
        metric(BankIcon, 'Accounts', figures.accounts, currency),
        metric(ClockCounterClockwiseIcon, 'Last sync', figures.lastSync, 'today'),
      ],
      capabilities: [
        capability(words.receipts.label, 'Review', `${figures.unmatchedReceipts} open`, 'payer missing'),
        capability('Bank fees', 'Confirm', `${figures.bankCharges} charge`, 'journal candidate'),
        capability('Statements', 'Hash', 'Imported', 'hash retained'),
        capability('Reconciliation', 'Draft', 'July 2026', 'not locked'),
      ],
    }),
    regionalDemoModule({
      id: `${site}-tax`,
      label: taxLabel,
      url: words.workpapersPath,
      subtitle: `${taxLabel} workpapers with review evidence`,
      icon: PercentIcon,
      todos: [gap.resolve, 'Confirm a tax-adjustment treatment'],
      actions: [
        action(PercentIcon, words.openWorkpaper),
        action(CheckCircleIcon, 'Review adjustments'),
        action(FolderOpenIcon, 'Check evidence', evidence),
        action(ScalesIcon, 'Prepare sign-off'),
      ],
      metrics: [
        metric(ChartLineUpIcon, 'Accounting profit', money(figures.accountingProfit), 'draft'),
        metric(PercentIcon, 'Adjustments', figures.adjustments, openAdjustments),
        metric(FolderOpenIcon, 'Evidence coverage', coverage, 'sources linked'),
        metric(CheckCircleIcon, 'Review status', 'Draft', 'not filed'),
      ],
      capabilities: [
        capability(year.label, 'Confirmed', year.value, '12 months'),
        capability(gap.label, 'Review', `${figures.missing} gap`, gap.needed),
        capability('Tax adjustments', 'Draft', `${figures.adjustments} items`, 'human review'),
        capability('Sign-off', 'Pending', 'Not submitted', 'evidence only'),
      ],
    }),
    regionalDemoModule({
      id: `${site}-evidence`,
      label: 'Audit evidence',
      url: `/related-party-compliance?section=evidence&context=${site}`,
      subtitle: `Source, approval and run evidence of the ${place} workspace`,
      icon: FolderOpenIcon,
      todos: [gap.attach, "Complete the reviewer's sign-off"],
      actions: [
        action(UploadSimpleIcon, 'Add evidence'),
        action(FolderOpenIcon, 'Export index'),
        action(PercentIcon, `Open ${tax}`, taxes),
        action(ClockCounterClockwiseIcon, 'View audit trail'),
      ],
      metrics: [
        metric(FolderOpenIcon, 'Evidence items', figures.evidence, 'indexed'),
        metric(WarningIcon, 'Missing items', figures.missing, gap.note),
        metric(CheckCircleIcon, 'Approvals', approvals, 'given of required'),
        metric(ClockCounterClockwiseIcon, 'Audit events', figures.auditEvents, 'append only'),
      ],
      capabilities: [
        capability('Source index', 'Hash', `${figures.evidence} files`, 'fingerprinted'),
        capability('Permissions', 'RBAC', 'Role-based', 'workspace roles'),
        capability('Exports', 'Versioned', figures.exports, 'history retained'),
        capability('Run evidence', 'Audit', 'Linked', 'agent runs'),
      ],
    }),
  ]
}

/**
 * The switcher list is derived from the modules, so a new one appears there by itself, while the
 * tabs are a fixed choice of five that leaves out the bank page. The tax tab uses the full tax
 * label for hk and plain "Tax" otherwise. The modules must come from booksMarketModules with the
 * same site, or the tab ids will not match.
 */
export const booksMarketConfig = (words: MarketWords, modules: readonly DemoModule[]): DemoShellConfig => {
  const { site, place, code, taxLabel } = words
  return regionalDemoConfig({
    site,
    modules,
    place,
    code,
    workspaceLabel: `${place} workspace`,
    sources: `${place} sources`,
    workflow: `These shortcuts reflect this ${place} company's workflow`,
    trendTitle: 'Operating trend',
    // The assistant is reached from the sidebar and the overview.
    switcherModuleIds: modules.map(({ id }) => id).filter((id) => id !== `${site}-ai`),
    tabs: [
      [`${site}-overview`, 'Overview'],
      [`${site}-ai`, 'AI'],
      [`${site}-books`, 'Books'],
      [`${site}-tax`, site === 'hk' ? taxLabel : 'Tax'],
      [`${site}-evidence`, 'Evidence'],
    ],
  })
}
