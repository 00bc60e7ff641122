/*
 * Holds the US edition of the demo: five pages about preparing a foreign-owned company's filing,
 * and the shell around them. Numbers that several pages repeat are kept in one figures object, so
 * that the overview, intake, workpapers and evidence pages agree with each other. Each page is
 * completed by regionalDemoModule, and the finished list then feeds regionalDemoConfig, which
 * looks up sidebar and tab icons in it. Everything is evaluated once, when the module loads, so
 * the order of the constants matters: counts first, then figures, then pages, then the shell.
 */
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { CheckCircleIcon } from '@phosphor-icons/react/CheckCircle'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { FolderOpenIcon } from '@phosphor-icons/react/FolderOpen'
import { LinkSimpleIcon } from '@phosphor-icons/react/LinkSimple'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { UploadSimpleIcon } from '@phosphor-icons/react/UploadSimple'
import { WarningIcon } from '@phosphor-icons/react/Warning'
import { formatCount, wholePercent } from '#domain/money.ts'
import { action, capability, metric } from '../entries.ts'
import type { DemoModule } from '../records.ts'
import { assistantMetrics, regionalDemoConfig, regionalDemoModule } from './regional.ts'

/**
 * Stands apart from figures because an object literal can't read its own properties while it is
 * being built, and parsedFiles needs these three. The to-do about an unreadable bank page is plain
 * text, so a change of unreadable has to be repeated there by hand.
 */
const files = { uploaded: 18, ownerStatements: 2, unreadable: 1 }
/**
 * Statement lines, not files: parsed is the whole and linked the part with a source, so linked
 * must not exceed parsed or the coverage would pass 1.
 */
const lines = { parsed: 150, linked: 141 }

/**
 * Derived values follow their inputs: parsedFiles is 18 - 2 - 1 = 15, and coverage is 141 / 150 =
 * 0.94. Coverage and the two drafts are fractions of 1, which the workpapers page passes through
 * wholePercent, while sourceTotal is in cents as a bigint. The company page counts the keys of
 * drafts for its number of workpapers, so a third draft would raise that count to 3 but would
 * still need its own metric on the workpapers page.
 */
const figures = {
  files,
  parsedFiles: files.uploaded - files.ownerStatements - files.unreadable,
  lines,
  coverage: lines.linked / lines.parsed,
  sourceTotal: 84_250_00n,
  drafts: { form5472: 0.82, form1120: 0.74 },
  openChecks: 3,
  version: 3,
  deadlines: 2,
  evidence: 24,
  approvals: { given: 0, required: 2 },
  exports: 2,
  auditEvents: 63,
}

/**
 * Bigint division drops the cents without rounding: 84_250_00n becomes 84250n before it is
 * formatted, and 84_250_99n would too.
 */
const dollars = (cents: bigint) => `$${formatCount(cents / 100n)}`

/**
 * The order carries meaning: the first page is the one findDemoModule returns for an unknown id,
 * and the switcher lists the pages in this sequence. The third argument of an action is the id of
 * another page in this list; actions without it name no target. Ids are also repeated in the
 * sidebar groups of regional.ts and in the tabs below, so renaming one means changing it in all
 * these places. Labels serve as React keys within a page's grids, so they must differ there, as
 * must the to-dos.
 */
export const UsDemoModules: readonly DemoModule[] = [
  regionalDemoModule({
    id: 'us-company',
    label: 'Company overview',
    url: '/us-tax/intake',
    subtitle: 'Entity status, filing readiness and source evidence',
    icon: BuildingsIcon,
    todos: ["Review the foreign owner's information", 'Confirm the state annual-report date'],
    actions: [
      action(UploadSimpleIcon, 'Upload documents', 'us-intake'),
      action(SparkleIcon, 'Ask tax agent', 'us-ai'),
      action(FileTextIcon, 'Open workpapers', 'us-workpapers'),
      action(FolderOpenIcon, 'Review evidence', 'us-evidence'),
    ],
    metrics: [
      metric(BuildingsIcon, 'Entity status', 'Active', 'Wyoming LLC'),
      metric(UploadSimpleIcon, 'Documents', figures.files.uploaded, `${figures.parsedFiles} processed`),
      metric(FileTextIcon, 'Workpapers', Object.keys(figures.drafts).length, 'drafts'),
      metric(CalendarCheckIcon, 'Deadlines', figures.deadlines, 'next 90 days'),
    ],
    capabilities: [
      capability('Federal scope', 'US', '5472 + 1120', 'foreign-owned entity'),
      capability('State scope', 'Review', 'Annual report', 'deadline tracked'),
      capability('Books', 'USD', 'Cash basis', 'workspace policy'),
      capability('Evidence', 'Linked', 'Sources', 'traceable inputs'),
    ],
  }),
  regionalDemoModule({
    id: 'us-ai',
    label: 'AI tax agent',
    url: '/agent',
    subtitle: 'Answers that respect permissions, grounded in this workspace',
    icon: SparkleIcon,
    todos: ['Explain the related-party section of Form 5472', 'Prepare a filing evidence checklist'],
    actions: [
      action(SparkleIcon, 'Ask a question'),
      action(CheckCircleIcon, 'Create a plan'),
      action(FileTextIcon, 'Open workpapers', 'us-workpapers'),
      action(FolderOpenIcon, 'View sources', 'us-evidence'),
    ],
    metrics: assistantMetrics('US', 'allow-listed'),
    capabilities: [
      capability('Tax context', 'US', 'Scoped', 'bound to this workspace'),
      capability('Action plans', 'Confirm', 'Person confirms', 'no automatic filing'),
      capability('Page context', 'API', 'Allow-list', 'never read from the page itself'),
      capability('Run evidence', 'Audit', 'Exportable', 'linked to the identity'),
    ],
  }),
  regionalDemoModule({
    id: 'us-intake',
    label: 'Document intake',
    url: '/us-tax/intake#intake',
    subtitle: 'Classify source files before they enter a filing workpaper',
    icon: UploadSimpleIcon,
    todos: [`Classify ${figures.files.ownerStatements} owner statements`, 'Resolve an unreadable bank page'],
    actions: [
      action(UploadSimpleIcon, 'Add documents'),
      action(CheckCircleIcon, 'Review extraction'),
      action(BuildingsIcon, 'Match an entity'),
      action(FileTextIcon, 'Send to workpapers', 'us-workpapers'),
    ],
    metrics: [
      metric(UploadSimpleIcon, 'Uploaded', figures.files.uploaded, 'source files'),
      metric(CheckCircleIcon, 'Parsed', figures.parsedFiles, 'files'),
      metric(WarningIcon, 'Needs review', figures.files.ownerStatements, 'owner data'),
      metric(LinkSimpleIcon, 'Source links', figures.lines.linked, 'retained'),
    ],
    capabilities: [
      capability('Owner records', 'Review', `${figures.files.ownerStatements} statements`, 'under review'),
      capability('Transactions', 'USD', `${figures.lines.parsed} lines`, 'parsed from statements'),
      capability('Entity match', 'Bound', 'One entity', 'of this workspace'),
      capability('Retention', 'Policy', 'Configured', 'by the workspace'),
    ],
  }),
  regionalDemoModule({
    id: 'us-workpapers',
    label: 'Filing workpapers',
    url: '/us-tax/intake#workpapers',
    subtitle: 'Draft Form 5472 and pro forma 1120 with source links',
    icon: FileTextIcon,
    todos: ['Review the reportable transactions of Part IV', 'Confirm the tax-year closing date'],
    actions: [
      action(FileTextIcon, 'Open 5472'),
      action(FileTextIcon, 'Open 1120'),
      action(LinkSimpleIcon, 'Check sources', 'us-evidence'),
      action(CheckCircleIcon, 'Prepare review'),
    ],
    metrics: [
      metric(FileTextIcon, 'Form 5472', wholePercent(figures.drafts.form5472), 'draft complete'),
      metric(FileTextIcon, 'Pro forma 1120', wholePercent(figures.drafts.form1120), 'draft complete'),
      metric(WarningIcon, 'Open checks', figures.openChecks, 'for review'),
      metric(LinkSimpleIcon, 'Source coverage', wholePercent(figures.coverage), `${figures.lines.linked} linked lines`),
    ],
    capabilities: [
      capability('Related parties', 'Review', 'Part IV', 'inputs listed'),
      capability('Transactions', 'USD', dollars(figures.sourceTotal), 'source total'),
      capability('Signature', 'Pending', 'Not signed', 'not filed'),
      capability('Version', 'Draft', `Draft ${figures.version}`, 'history retained'),
    ],
  }),
  regionalDemoModule({
    id: 'us-evidence',
    label: 'Submission evidence',
    url: '/us-tax/intake#submissions',
    subtitle: 'Review, approval and delivery evidence kept together',
    icon: FolderOpenIcon,
    todos: ["Attach the reviewer's approval", 'Record the delivery confirmation'],
    actions: [
      action(CheckCircleIcon, 'Add approval'),
      action(UploadSimpleIcon, 'Export index'),
      action(FileTextIcon, 'Open workpapers', 'us-workpapers'),
      action(ClockCounterClockwiseIcon, 'View audit trail'),
    ],
    metrics: [
      metric(FolderOpenIcon, 'Evidence items', figures.evidence, 'indexed'),
      metric(
        CheckCircleIcon,
        'Approvals',
        `${figures.approvals.given} / ${figures.approvals.required}`,
        'given of required',
      ),
      metric(UploadSimpleIcon, 'Exports', figures.exports, 'versioned'),
      metric(ClockCounterClockwiseIcon, 'Audit events', figures.auditEvents, 'retained'),
    ],
    capabilities: [
      capability('Source index', 'Hash', `${figures.files.uploaded} files`, 'fingerprinted'),
      capability('Reviewer', 'RBAC', 'Assigned', 'by role'),
      capability('Delivery', 'Pending', 'Evidence only', 'no claim that anything was filed'),
      capability('Audit', 'Audit', 'Append-only', 'events correlated with runs'),
    ],
  }),
]

/**
 * Must come after UsDemoModules, since the call resolves the tab icons at once. The switcher takes
 * its ids from the list and so follows any page added to it, whereas the tabs are written out by
 * hand with shorter names, and the sidebar groups live in regional.ts. A new page therefore
 * reaches the switcher by itself but needs an entry in each of the other two.
 */
export const UsDemoConfig = regionalDemoConfig({
  site: 'us',
  modules: UsDemoModules,
  place: 'US',
  code: 'US',
  workspaceLabel: 'US tax workspace',
  sources: 'US tax sources',
  workflow: "These shortcuts follow this US company's filing workflow",
  trendTitle: 'Filing readiness',
  switcherModuleIds: UsDemoModules.map(({ id }) => id),
  tabs: [
    ['us-company', 'Company'],
    ['us-ai', 'AI'],
    ['us-intake', 'Intake'],
    ['us-workpapers', 'Workpapers'],
    ['us-evidence', 'Evidence'],
  ],
})
