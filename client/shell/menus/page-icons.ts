/*
 * Ties the icon names of the domain to their components, and finds the name for an address. An
 * address is first held against the menu entries that have a query, with the same matching that
 * tells whether a menu entry is active; if none fits, the path alone decides. iconOfAddress
 * answers with a name, not a component, so whoever draws the icon looks it up in pageIcons.
 */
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
import { MagnifyingGlassIcon } from '@phosphor-icons/react/MagnifyingGlass'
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
import { SidebarNavCatalogue } from '#domain/navigation.ts'
import type { PageIcon } from '#domain/page-rows.ts'
import { pageIconFor } from '#domain/pages.ts'
import { isNavItemActive } from './is-nav-item-active.ts'

/**
 * The Record asks for a component for every PageIcon: a name added to the domain without an entry
 * here fails the type check. Each icon is imported from its own path, which spares the bundler the
 * index of the whole library.
 */
export const pageIcons: Readonly<Record<PageIcon, Icon>> = {
  'arrows-left-right': ArrowsLeftRightIcon,
  bank: BankIcon,
  'book-bookmark': BookBookmarkIcon,
  'book-open': BookOpenIcon,
  'calendar-check': CalendarCheckIcon,
  'calendar-dots': CalendarDotsIcon,
  'chart-bar': ChartBarIcon,
  'chart-line-up': ChartLineUpIcon,
  'clock-counter-clockwise': ClockCounterClockwiseIcon,
  'currency-circle-dollar': CurrencyCircleDollarIcon,
  'file-text': FileTextIcon,
  fingerprint: FingerprintIcon,
  'folder-open': FolderOpenIcon,
  gear: GearIcon,
  handshake: HandshakeIcon,
  invoice: InvoiceIcon,
  'list-checks': ListChecksIcon,
  'magnifying-glass': MagnifyingGlassIcon,
  'note-pencil': NotePencilIcon,
  package: PackageIcon,
  percent: PercentIcon,
  'puzzle-piece': PuzzlePieceIcon,
  question: QuestionIcon,
  receipt: ReceiptIcon,
  scales: ScalesIcon,
  'shield-check': ShieldCheckIcon,
  sparkle: SparkleIcon,
  'tree-view': TreeViewIcon,
  'users-three': UsersThreeIcon,
  wallet: WalletIcon,
}

/** These menu entries lead to one section of a page, or to its figures of one market, and have icons of their own. */
const sections = SidebarNavCatalogue.flatMap(({ items }) => items).filter(({ url }) => url.includes('?'))

/** The icon that the menu has for an address. */
export function iconOfAddress(path: string): PageIcon {
  // '/reconciliation?context=hk' gives '/reconciliation' and 'context=hk'. Without a question mark
  // search is undefined, and isNavItemActive falls back to an empty one, which meets no entry that
  // asks for a value.
  const [pathname = '', search] = path.split('?')
  // The first fitting entry in the order of the menu wins. Its path must be the same, but the
  // address may have more in its query than the entry asks for. '/invoices/123' has no query, so
  // its icon comes from pageIconFor.
  return sections.find(({ url }) => isNavItemActive(url, pathname, search))?.icon ?? pageIconFor(pathname)
}
