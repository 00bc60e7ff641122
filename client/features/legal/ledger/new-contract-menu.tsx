/*
 * Offers the ways of making a contract or a letter, and mounts the dialog that belongs to the
 * chosen one. NewContractMenu filters its entries by permission and jurisdiction and reports a
 * choice through onChoose; Makers takes such a choice as its open prop. Neither stores it, so that
 * state lies with whoever renders them. Makers also carries a draft from the batch dialog over
 * into a contract dialog of its own.
 */
import { CaretDownIcon } from '@phosphor-icons/react/CaretDown'
import { PlusIcon } from '@phosphor-icons/react/Plus'
import { useRef, useState } from 'react'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { Button } from '#client/ui/button.tsx'
import {
  DropdownMenu,
  DropdownMenuContent,
  DropdownMenuItem,
  DropdownMenuSeparator,
  DropdownMenuTrigger,
} from '#client/ui/dropdown-menu.tsx'
import { lazyPart } from '#client/ui/lazy-part.tsx'
import { useIsMobile } from '#client/ui/use-is-mobile.ts'
import { jurisdictionOf } from '#domain/jurisdictions/index.ts'
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import type { ContractRow } from '#domain/legal/contracts/records.ts'
import { letterAbout } from '#domain/legal/letters/debts.ts'
import { laborContractsApi } from '#domain/payroll/contracts/api.ts'

/**
 * These parts are imported dynamically, so a bundler can keep the code of the dialogs apart from
 * that of the menu.
 */
const NewContractDialog = lazyPart(async () => (await import('./new-contract-dialog.tsx')).NewContractDialog)
const BatchUploadDialog = lazyPart(async () => (await import('./batch-upload-dialog.tsx')).BatchUploadDialog)
const ContractWizard = lazyPart(async () => (await import('../templates/contract-wizard.tsx')).ContractWizard)
const DemandLetterWizard = lazyPart(
  async () => (await import('../letters/demand-letter-wizard.tsx')).DemandLetterWizard,
)
const LaborContractWizard = lazyPart(
  async () => (await import('#client/features/payroll/index.ts')).LaborContractWizard,
)

/** The ways in which contracts and what belongs to them come about. */
export type Maker = 'contract' | 'batch' | 'wizard' | 'letter' | 'labor'

interface NewContractMenuProps {
  onChoose: (maker: Maker) => void
  /** Where there is no room for a button of its own. */
  onExport?: () => void
}

export function NewContractMenu({ onChoose, onExport }: NewContractMenuProps) {
  const { hasPermission, may } = usePermissions()
  const { currentWorkspace: company } = useWorkspace()
  const isMobile = useIsMobile()
  const mayImport = hasPermission('contracts:import')
  // The order here is the order in the menu. The first entry is open to importers as well as
  // creators, because its dialog can also read a file; the batch is for importers alone.
  const makers: [label: string, isOffered: boolean, choose: () => void][] = [
    ['新增合同', mayImport || hasPermission('contracts:create'), () => onChoose('contract')],
    ['批量上传合同', mayImport, () => onChoose('batch')],
    ['AI 合同生成', hasPermission('contracts:view'), () => onChoose('wizard')],
    // The law that it goes by is that of the mainland.
    [
      '新建劳动合同',
      may(laborContractsApi.generate) && company !== null && jurisdictionOf(company) === 'CN',
      () => onChoose('labor'),
    ],
    ['生成催款函', hasPermission('demand_letter:manage'), () => onChoose('letter')],
  ]
  // Entries that are not permitted are left out instead of being shown disabled.
  const offered = makers.filter(([, isOffered]) => isOffered)
  // A menu with nothing in it is not drawn at all. Export alone is enough to keep it, even for
  // someone who may make nothing.
  if (offered.length === 0 && !onExport) return null
  return (
    <DropdownMenu>
      <DropdownMenuTrigger asChild>
        <Button type="button" size={isMobile ? 'icon' : 'default'} aria-label="新增">
          <PlusIcon aria-hidden />
          {!isMobile && (
            <>
              新增
              <CaretDownIcon aria-hidden className="size-3" />
            </>
          )}
        </Button>
      </DropdownMenuTrigger>
      <DropdownMenuContent align="end">
        {offered.map(([label, , choose]) => (
          <DropdownMenuItem key={label} onSelect={choose}>
            {label}
          </DropdownMenuItem>
        ))}
        {onExport && (
          <>
            <DropdownMenuSeparator />
            <DropdownMenuItem onSelect={onExport}>导出</DropdownMenuItem>
          </>
        )}
      </DropdownMenuContent>
    </DropdownMenu>
  )
}

/**
 * Party B is taken as the debtor. Where the progress has a next payment, its fields are joined
 * with the title and number of the contract; without one, the letter starts with the debtor's name
 * and the rest is left to be typed.
 */
const letterTo = ({ party_b, title, contract_number, progress }: ContractRow) =>
  progress?.next
    ? letterAbout({ ...progress.next, debtor_name: party_b, contract_title: title, contract_number })
    : { debtor_name: party_b }

interface MakersProps {
  open: Maker | null
  onOpen: (maker: Maker | null) => void
  /** Whose late payment the letter is about. */
  debt: ContractRow | null
  /** For a form that had been saved before. */
  onFound: (contractId: string) => void
}

/** What was typed or handed in stays while the page does, so a dialog that was opened once is only closed. */
export function Makers({ open, onOpen, debt, onFound }: MakersProps) {
  // A ref is enough, because the set is filled while rendering and read further down in the same
  // pass; state would call for a second render.
  const opened = useRef(new Set<Maker>())
  // The batch draft being completed by hand. Its draftId serves as the key below, so another draft
  // mounts a new dialog, whose form starts from that draft.
  const [byHand, setByHand] = useState<ContractDraft | null>(null)
  // Must come before the markup, which asks the set what to mount. Nothing is taken out again:
  // after 'contract' and then null, the contract dialog is still mounted with isOpen false.
  if (open) opened.current.add(open)
  const close = () => onOpen(null)
  // While a draft is completed by hand, open remains 'batch' and the batch dialog is merely
  // hidden, so it returns when the draft's dialog closes. The three wizards depend on open
  // directly: they unmount on closing and lose their local state.
  return (
    <>
      {opened.current.has('contract') && (
        <NewContractDialog isOpen={open === 'contract'} onClose={close} onFound={onFound} />
      )}
      {opened.current.has('batch') && (
        <BatchUploadDialog isOpen={open === 'batch' && !byHand} onClose={close} onFill={setByHand} />
      )}
      {byHand && (
        <NewContractDialog
          key={byHand.draftId}
          isOpen
          draft={byHand}
          onClose={() => setByHand(null)}
          onFound={onFound}
        />
      )}
      {open === 'wizard' && <ContractWizard dialogTitle="AI 合同生成" onClose={close} />}
      {open === 'labor' && <LaborContractWizard onClose={close} />}
      {open === 'letter' && (
        <DemandLetterWizard dialogTitle="生成催款函" {...(debt && { start: letterTo(debt) })} onClose={close} />
      )}
    </>
  )
}
