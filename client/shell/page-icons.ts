import type { Icon } from '@phosphor-icons/react'
import { ArrowsLeftRightIcon } from '@phosphor-icons/react/ArrowsLeftRight'
import { BankIcon } from '@phosphor-icons/react/Bank'
import { BookBookmarkIcon } from '@phosphor-icons/react/BookBookmark'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { CalendarDotsIcon } from '@phosphor-icons/react/CalendarDots'
import { ChartBarIcon } from '@phosphor-icons/react/ChartBar'
import { ChartLineUpIcon } from '@phosphor-icons/react/ChartLineUp'
import { ClockCounterClockwiseIcon } from '@phosphor-icons/react/ClockCounterClockwise'
import { CurrencyCircleDollarIcon } from '@phosphor-icons/react/CurrencyCircleDollar'
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { FingerprintIcon } from '@phosphor-icons/react/Fingerprint'
import { FolderOpenIcon } from '@phosphor-icons/react/FolderOpen'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { HandshakeIcon } from '@phosphor-icons/react/Handshake'
import { InvoiceIcon } from '@phosphor-icons/react/Invoice'
import { ListChecksIcon } from '@phosphor-icons/react/ListChecks'
import { NotePencilIcon } from '@phosphor-icons/react/NotePencil'
import { PackageIcon } from '@phosphor-icons/react/Package'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { PuzzlePieceIcon } from '@phosphor-icons/react/PuzzlePiece'
import { QuestionIcon } from '@phosphor-icons/react/Question'
import { ReceiptIcon } from '@phosphor-icons/react/Receipt'
import { ScalesIcon } from '@phosphor-icons/react/Scales'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { TreeViewIcon } from '@phosphor-icons/react/TreeView'
import { UsersThreeIcon } from '@phosphor-icons/react/UsersThree'
import { WalletIcon } from '@phosphor-icons/react/Wallet'
import type { TabType } from '#domain/pages.ts'

const byMenuId: Readonly<Record<string, Icon>> = {
  dashboard: ChartLineUpIcon,
  'calendar-todos': CalendarCheckIcon,
  agent: SparkleIcon,
  skills: PuzzlePieceIcon,
  'journal-entry-new': NotePencilIcon,
  'manual-journal-entry': NotePencilIcon,
  'journal-entries': ReceiptIcon,
  accounts: TreeViewIcon,
  invoices: InvoiceIcon,
  reconciliation: BankIcon,
  'finance-checks': ListChecksIcon,
  ledger: BookOpenIcon,
  'custom-ledgers': BookBookmarkIcon,
  reports: ChartBarIcon,
  'period-end': CalendarDotsIcon,
  tax: PercentIcon,
  legal: ScalesIcon,
  payroll: UsersThreeIcon,
  'expense-claims': WalletIcon,
  'cross-border-partners': HandshakeIcon,
  'cross-border-transactions': ArrowsLeftRightIcon,
  'cross-border-settlement': CurrencyCircleDollarIcon,
  'cross-border-evidence': FolderOpenIcon,
  'hk-overview': ChartLineUpIcon,
  'hk-profits-tax-workpapers': PercentIcon,
  'hk-settlement': CurrencyCircleDollarIcon,
  'hk-evidence': FolderOpenIcon,
  'mo-overview': ChartLineUpIcon,
  'mo-complementary-tax-workpapers': PercentIcon,
  'mo-settlement': CurrencyCircleDollarIcon,
  'mo-evidence': FolderOpenIcon,
  'us-tax-home': ChartLineUpIcon,
  'us-tax-ai': SparkleIcon,
  'us-tax-intake': NotePencilIcon,
  'us-tax-submissions': FolderOpenIcon,
  'us-tax-companies': UsersThreeIcon,
  'us-tax-help': QuestionIcon,
  'us-tax-main-product': ArrowsLeftRightIcon,
  inventory: PackageIcon,
  'audit-logs': ClockCounterClockwiseIcon,
  'audit-snapshots': FingerprintIcon,
  settings: GearIcon,
  admin: ShieldCheckIcon,
  help: QuestionIcon,
}

export const iconOfMenuItem = (id: string): Icon => byMenuId[id] ?? FileTextIcon

export const TabTypeIcons: Readonly<Record<TabType, Icon>> = {
  dashboard: ChartLineUpIcon,
  agent: SparkleIcon,
  'skill-market': PuzzlePieceIcon,
  'tax-calendar': CalendarCheckIcon,
  reports: ChartBarIcon,
  bookkeeping: BookOpenIcon,
  ledger: BookOpenIcon,
  'trial-balance': PercentIcon,
  vouchers: ReceiptIcon,
  compliance: ScalesIcon,
  settings: GearIcon,
  'contract-review': InvoiceIcon,
  inventory: PackageIcon,
}
