/*
 * Lets a person type a contract by hand or fill it from an uploaded file, and saves it.
 * NewContractDialog owns the form and hands it to useExtraction, which writes what was read into
 * that same form and remembers a plan for it. On saving, the checked draft is held against that
 * plan, and the draft and the plan's id go to the save mutation together. ContractFile starts a
 * reading or takes the file away, and ExtractionSummary shows what the latest reading reported.
 */
import { FileTextIcon } from '@phosphor-icons/react/FileText'
import { XIcon } from '@phosphor-icons/react/X'
import { useState } from 'react'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { usePermissions } from '#client/core/workspace/permissions.ts'
import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { Badge } from '#client/ui/badge.tsx'
import { Button } from '#client/ui/button.tsx'
import { cn } from '#client/ui/cn.ts'
import {
  Dialog,
  DialogContent,
  DialogDescription,
  DialogFooter,
  DialogHeader,
  DialogTitle,
} from '#client/ui/dialog.tsx'
import { FileButton } from '#client/ui/file-button.tsx'
import { Form } from '#client/ui/form.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { ContractFileTypes, contractFileHint } from '#domain/legal/contracts/catalogues.ts'
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import { contractFormFromDraft, defaultContractForm, FilledContractForm } from '#domain/legal/contracts/form.ts'
import { wholePercent } from '#domain/money.ts'
import { ContractFormFields } from './contract-form-fields.tsx'
import { useSaveContract } from './contracts.ts'
import { type Extraction, useExtraction } from './use-extraction.ts'

interface NewContractDialogProps {
  isOpen: boolean
  /** What was read from a file of a batch, to go on with by hand. */
  draft?: ContractDraft
  /**
   * Called by the cancel button, by a dismissal of the dialog and after a successful save alike,
   * so it says nothing about whether a contract was made.
   */
  onClose: () => void
  /** The form had been saved before; there is the contract that it made. */
  onFound: (contractId: string) => void
}

/** Closed without saving, it keeps what was typed and read for the next time, so it stays on the page. */
export function NewContractDialog({ isOpen, draft, onClose, onFound }: NewContractDialogProps) {
  // Without a current workspace the name is an empty string, so the form and its fields get text
  // in either case.
  const companyName = useWorkspace().currentWorkspace?.name ?? ''
  const currency = useBookCurrency()
  // A function and not a value, because each call draws a new UUID: the form that follows a save
  // must not go on under the id of the one just saved.
  const emptyForm = () => defaultContractForm(crypto.randomUUID(), companyName, currency)
  // The initialiser runs once, at mounting, so a draft that changes later is not taken up. Whoever
  // wants to show another draft has to mount the dialog anew, as Makers does with a key.
  const [start] = useState(() => (draft ? contractFormFromDraft(draft) : emptyForm()))
  const saving = useSaveContract()
  const form = useSavedForm({
    schema: FilledContractForm,
    start,
    save: async (checked) => {
      // The extraction is declared further down, which works because this runs on submit, after
      // rendering. The two need each other: useExtraction takes the form, and saving asks it for
      // the plan. The id is undefined once the form says something else than what was proposed.
      const planId = extraction.planFor(checked)
      const { id, isNew } = await saving.mutateAsync({ draft: checked, planId }).catch((error: unknown) => {
        // A plan that was refused once may be void for good.
        extraction.forgetPlan()
        // Thrown again so that the steps below are skipped: after a failure the dialog stays open
        // and the form keeps its values, and the next attempt goes without a plan.
        throw error
      })
      // The dialog may stay mounted after closing, so findings, plan and values are emptied here;
      // otherwise the next opening would show the contract just saved. The caller hears of the id
      // only when the save led to a contract that was there already.
      extraction.clear()
      form.reset(emptyForm())
      onClose()
      if (!isNew) onFound(id)
    },
    onSaved: () => undefined,
  })
  const extraction = useExtraction(form)
  // Watched and not just read, so that the file name appears and goes as soon as the extraction
  // sets or removes the attachment.
  const attachment = form.watch('attachment')
  // Submitting has to wait for a reading as well, since the reading is about to change the form.
  // Closing is held back by saving alone.
  const isBusy = form.isSaving || extraction.isReading
  return (
    <Dialog open={isOpen} onOpenChange={() => form.isSaving || onClose()}>
      <DialogContent className="max-w-3xl">
        <DialogHeader>
          <DialogTitle>新增合同台账</DialogTitle>
          <DialogDescription>保存后自动生成合同到期、续约及收付款节点提醒。</DialogDescription>
        </DialogHeader>
        <Form {...form}>
          <form noValidate onSubmit={form.submit}>
            <fieldset disabled={form.isSaving} className="grid min-w-0 gap-5 sm:grid-cols-2">
              {extraction.found && <ExtractionSummary {...extraction.found} />}
              <ContractFormFields
                form={form}
                companyName={companyName}
                file={<ContractFile fileName={attachment?.fileName} isBusy={isBusy} extraction={extraction} />}
              />
            </fieldset>
            <DialogFooter className="mt-5">
              <Button type="button" variant="ghost" disabled={form.isSaving} onClick={onClose}>
                取消
              </Button>
              <Button type="submit" disabled={isBusy}>
                {form.isSaving && <LoadingIndicator label="正在保存" />}
                {form.isSaving ? '保存中...' : '保存合同并生成提醒'}
              </Button>
            </DialogFooter>
          </form>
        </Form>
      </DialogContent>
    </Dialog>
  )
}

interface ContractFileProps {
  fileName: string | undefined
  /**
   * True while saving or reading; it locks the choice of a file, so a second reading cannot be
   * started from here during the first.
   */
  isBusy: boolean
  extraction: ReturnType<typeof useExtraction>
}

/** The file that the form is filled from, or the way to choose one. */
function ContractFile({ fileName, isBusy, extraction }: ContractFileProps) {
  // The permission governs the upload button only. A file that is attached already, for instance
  // through a batch draft, is still named and can be removed without it.
  const { hasPermission } = usePermissions()
  return (
    <div className="flex min-w-0 flex-wrap items-center gap-x-3 gap-y-2 text-sm">
      {hasPermission('contracts:import') && (
        <FileButton
          label="合同文件"
          accept={ContractFileTypes}
          disabled={isBusy}
          onFile={(file) => void extraction.read(file)}
        >
          {extraction.isReading ? '上传并识别中...' : '上传并识别合同'}
        </FileButton>
      )}
      {fileName !== undefined ? (
        <span className="flex min-w-0 items-center gap-1.5">
          <FileTextIcon aria-hidden className="size-icon shrink-0 text-muted-foreground" />
          <span className="truncate">{fileName}</span>
          <Button
            type="button"
            variant="ghost"
            size="icon-sm"
            aria-label="移除合同附件"
            onClick={extraction.removeFile}
          >
            <XIcon aria-hidden />
          </Button>
        </span>
      ) : (
        <span className="text-muted-foreground text-xs">{contractFileHint}</span>
      )}
    </div>
  )
}

const ExtractionSummary = ({ confidence, missingFields, warnings, duplicateCount }: Extraction) => {
  // Warnings do not count here: with no missing fields, no duplicates and two warnings the box
  // keeps its success colours and still lists both. One missing field or one duplicate turns it to
  // the warning colours.
  const asksForMore = missingFields.length > 0 || duplicateCount > 0
  return (
    <div
      role="status"
      className={cn(
        'col-span-full grid gap-1 rounded-card border px-3 py-2 text-sm',
        asksForMore ? 'border-warning/30 bg-warning/5' : 'border-success/30 bg-success/5',
      )}
    >
      <p className="flex items-center gap-2 font-medium">
        结构化识别完成
        <Badge variant="outline">置信度 {wholePercent(confidence)}</Badge>
      </p>
      {missingFields.length > 0 && <p>待补充：{missingFields.join('、')}</p>}
      {warnings.length > 0 && <p>请核对：{warnings.join('；')}</p>}
      {duplicateCount > 0 && (
        <p className="text-warning">发现 {duplicateCount} 份可能重复合同，保存前请核对合同编号。</p>
      )}
    </div>
  )
}
