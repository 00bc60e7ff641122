/*
 * Holds the table of legal tools and narrows it to those that the current member's permissions
 * allow. The page draws its tabs straight from the result, so label, icon, notice and body of a
 * tool are all settled here. Each body is imported dynamically and wrapped by lazyPart, so the
 * table itself does not pull in the code of the tools.
 */
import type { Icon } from '@phosphor-icons/react'
import { BookOpenIcon } from '@phosphor-icons/react/BookOpen'
import { EnvelopeIcon } from '@phosphor-icons/react/Envelope'
import { FilesIcon } from '@phosphor-icons/react/Files'
import { ShieldCheckIcon } from '@phosphor-icons/react/ShieldCheck'
import { SignatureIcon } from '@phosphor-icons/react/Signature'
import type { ComponentType } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { contractReaders } from '#domain/legal/readers.ts'
import type { PermissionCode } from '#domain/permissions.ts'

export interface LegalTool {
  /**
   * Also stands in the address as the tab, and the page opens 'contracts' by this name, so
   * renaming one breaks links and that call.
   */
  value: string
  label: string
  icon: Icon
  /** One of these is enough; without any it is for whoever gets here. */
  readers?: readonly PermissionCode[]
  /** What a reader should know of the texts in it. */
  notice?: 'template' | 'ai'
  /** Knows nothing of this page, so that phones can show it elsewhere. */
  Body: ComponentType<{ onClose: () => void }>
}

/**
 * The order counts: filtering preserves it, so it is the order of the tabs, and the first
 * permitted one is opened when the address names none that fits.
 */
const tabs: readonly LegalTool[] = [
  {
    value: 'generator',
    label: '合同生成',
    icon: SignatureIcon,
    readers: ['contracts:view'],
    notice: 'template',
    Body: lazyPart(async () => (await import('./templates/contract-wizard.tsx')).ContractWizard),
  },
  {
    value: 'review',
    label: '合同审查',
    icon: ShieldCheckIcon,
    readers: contractReaders,
    notice: 'ai',
    Body: lazyPart(async () => (await import('./review/contract-review-tab.tsx')).ContractReviewTab),
  },
  {
    value: 'contracts',
    label: '合同台账',
    icon: FilesIcon,
    readers: contractReaders,
    Body: lazyPart(async () => (await import('./ledger/contract-ledger-tab.tsx')).ContractLedgerTab),
  },
  {
    value: 'demand',
    label: '催款函',
    icon: EnvelopeIcon,
    readers: ['demand_letter:manage'],
    notice: 'template',
    Body: lazyPart(async () => (await import('./letters/demand-letter-wizard.tsx')).DemandLetterWizard),
  },
  {
    value: 'compliance',
    label: '经营合规',
    icon: BookOpenIcon,
    notice: 'ai',
    Body: lazyPart(async () => (await import('./questions/business-compliance-tab.tsx')).BusinessComplianceTab),
  },
]

/** Those that the member may use. */
export function useLegalTools(): LegalTool[] {
  const { hasPermission } = usePermissions()
  // Missing readers let everyone in, but an empty list would let in no one, as some is false for
  // it. With contracts:review alone, for example, the generator and the demand letter drop out,
  // and the compliance tab stays because it names no readers.
  return tabs.filter(({ readers }) => !readers || readers.some(hasPermission))
}
