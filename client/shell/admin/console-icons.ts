/*
 * Gives each entry of the console's menu its icon, looked up by path when the menu is drawn. The
 * icons are imported from a module each, so the whole icon library need not be read for these few.
 */
import type { Icon } from '@phosphor-icons/react'
import { ArticleIcon } from '@phosphor-icons/react/Article'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { BooksIcon } from '@phosphor-icons/react/Books'
import { BrowserIcon } from '@phosphor-icons/react/Browser'
import { BuildingsIcon } from '@phosphor-icons/react/Buildings'
import { CalendarCheckIcon } from '@phosphor-icons/react/CalendarCheck'
import { ChatTeardropTextIcon } from '@phosphor-icons/react/ChatTeardropText'
import { EnvelopeIcon } from '@phosphor-icons/react/Envelope'
import { GearIcon } from '@phosphor-icons/react/Gear'
import { HandshakeIcon } from '@phosphor-icons/react/Handshake'
import { KeyIcon } from '@phosphor-icons/react/Key'
import { LightbulbIcon } from '@phosphor-icons/react/Lightbulb'
import { MegaphoneIcon } from '@phosphor-icons/react/Megaphone'
import { NewspaperIcon } from '@phosphor-icons/react/Newspaper'
import { PercentIcon } from '@phosphor-icons/react/Percent'
import { PulseIcon } from '@phosphor-icons/react/Pulse'
import { QuestionIcon } from '@phosphor-icons/react/Question'
import { SealCheckIcon } from '@phosphor-icons/react/SealCheck'
import { SparkleIcon } from '@phosphor-icons/react/Sparkle'
import { SquaresFourIcon } from '@phosphor-icons/react/SquaresFour'
import { TreeStructureIcon } from '@phosphor-icons/react/TreeStructure'
import { UsersIcon } from '@phosphor-icons/react/Users'
import type { ConsoleMenuPath } from '#domain/admin/pages.ts'

/**
 * The type asks for exactly the paths of the menu: a new menu page without an icon, or an icon for
 * a path that has gone, fails the type check. This matters because the menu casts its path for the
 * lookup, and a missing entry would reach React as an undefined component, which throws. The
 * values are components and not finished elements, so the link can draw them filled when active
 * and regular otherwise. Pages below an entry need no icon here.
 */
export const consoleIcons: Record<ConsoleMenuPath, Icon> = {
  '/admin/dashboard': SquaresFourIcon,
  '/admin/tax-rules': PercentIcon,
  '/admin/tax-calendar': CalendarCheckIcon,
  '/admin/compliance-kb': BooksIcon,
  '/admin/regulation-sources': NewspaperIcon,
  '/admin/policy-submissions': LightbulbIcon,
  '/admin/appeals': ChatTeardropTextIcon,
  '/admin/workspace-verifications': SealCheckIcon,
  '/admin/tenants': TreeStructureIcon,
  '/admin/users': UsersIcon,
  '/admin/workspaces': BuildingsIcon,
  '/admin/ai-config': SparkleIcon,
  '/admin/settings': GearIcon,
  '/admin/landing-page': BrowserIcon,
  '/admin/inquiries': HandshakeIcon,
  '/admin/monitoring': PulseIcon,
  '/admin/mail': EnvelopeIcon,
  '/admin/roles': KeyIcon,
  '/admin/announcements': MegaphoneIcon,
  '/admin/guide': BookOpenIcon,
  '/admin/docs': ArticleIcon,
  '/admin/help': QuestionIcon,
}
