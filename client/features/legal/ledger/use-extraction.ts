/*
 * Uploads a contract's file, has the intake service read it and merges the answer into the
 * caller's form. A reading runs in a fixed order: upload, attach, propose, remember the plan, fill
 * the form, publish the findings. The plan is bound to the draft it was proposed for, and planFor
 * gives out its id only while the checked form serialises to exactly the same text. The form
 * belongs to the caller; held here are the reading flag, the findings and the plan.
 */
import { useRef, useState } from 'react'
import type { UseFormReturn } from 'react-hook-form'
import { reportError, showSuccess } from '#client/core/errors/report.ts'
import { call } from '#client/core/request/call.ts'
import { useUnsavedChanges } from '#client/shell/tabs/unsaved-changes.ts'
import type { ContractDraft } from '#domain/legal/contracts/draft.ts'
import {
  type CheckedDraft,
  type ContractForm,
  contractFormFromDraft,
  validateContractForm,
} from '#domain/legal/contracts/form.ts'
import { contractIntakeApi } from '#domain/legal/contracts/intake-api.ts'
import { uploadContractFile } from './contracts.ts'

/** What a file told, and what a person should see to. */
export interface Extraction {
  confidence: number
  missingFields: readonly string[]
  warnings: readonly string[]
  duplicateCount: number
}

interface Plan {
  id: string
  /** What it would store, to be compared with what the form says now. */
  draft: string
}

/** Reads a contract's file into the form, and leaves alone what a person has typed there. */
export function useExtraction(form: UseFormReturn<ContractForm, unknown, CheckedDraft>) {
  const [isReading, setReading] = useState(false)
  const [found, setFound] = useState<Extraction | null>(null)
  // Kept in a ref because nothing on the screen depends on it; it is consulted only on saving.
  const plan = useRef<Plan>(undefined)
  // What a person has changed is known only while something listens.
  void form.formState.dirtyFields
  // Findings on display count as unsaved changes until clear removes them, after a save or
  // together with the file.
  useUnsavedChanges(found !== null)

  function fill(draft: ContractDraft): void {
    // Values and changed fields are collected before the reset, which would otherwise replace the
    // former and forget the latter.
    const typed = form.getValues()
    // These three are no one's typing: read itself marks the attachment as changed, and the
    // draftId is carried over separately below.
    const ownFields = (Object.keys(typed) as (keyof ContractForm)[]).filter(
      (field) => !['attachment', 'extraction', 'draftId'].includes(field) && form.getFieldState(field).isDirty,
    )
    // The reset makes the draft the new baseline, so what was read does not count as typed and a
    // second file may replace it.
    form.reset({ ...contractFormFromDraft(draft), draftId: typed.draftId })
    // Marked as changed again, so that typed values which differ from this draft also outlast the
    // next file.
    for (const field of ownFields) form.setValue(field, typed[field], { shouldDirty: true })
  }

  async function read(file: File): Promise<void> {
    setReading(true)
    // Dropped before the upload, so a reading that fails cannot leave the plan of an earlier file
    // behind.
    plan.current = undefined
    try {
      const { url: fileUrl, mimeType } = await uploadContractFile(file)
      const source = { kind: 'file', fileUrl, fileName: file.name, ...(mimeType && { mimeType }) } as const
      const { kind: _, ...attachment } = source
      // Attached before the service is asked, so the file stays with the form even when the
      // reading fails afterwards.
      form.setValue('attachment', { ...attachment, uploadedAt: new Date().toISOString() }, { shouldDirty: true })
      const draftId = form.getValues('draftId')
      const body = { source, draftId, idempotencyKey: crypto.randomUUID() }
      const { action_plan: proposed, data } = await call(contractIntakeApi.propose, { body })
      // Sent through the same conversion and check as the form, and under the form's own draftId,
      // because planFor compares the texts literally and a different id alone would make them
      // unequal.
      const { draft } = validateContractForm({ ...contractFormFromDraft(data.draft), draftId })
      // A proposal that does not pass the check yields no draft, and then no plan is kept.
      if (proposed && draft) plan.current = { id: proposed.id, draft: JSON.stringify(draft) }
      fill(data.draft)
      const { missingFields, warnings, candidates } = data
      const { confidence } = data.draft.extraction
      setFound({ confidence, missingFields, warnings, duplicateCount: candidates.length })
      showSuccess('合同已上传并完成结构化识别')
    } catch (error) {
      reportError(error)
    } finally {
      setReading(false)
    }
  }

  const clear = () => {
    plan.current = undefined
    setFound(null)
  }
  return {
    isReading,
    found,
    read,
    clear,
    // Unlike clear, this leaves the findings on display, since the person goes on with the same
    // form.
    forgetPlan: () => {
      plan.current = undefined
    },
    /** Of what the service proposed, while the form says the same. */
    planFor: (draft: CheckedDraft): string | undefined =>
      plan.current?.draft === JSON.stringify(draft) ? plan.current.id : undefined,
    removeFile: () => {
      clear()
      form.setValue('attachment', undefined, { shouldDirty: true })
      form.setValue('extraction', undefined, { shouldDirty: true })
    },
  }
}
