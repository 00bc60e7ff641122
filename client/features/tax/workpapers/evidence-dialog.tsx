/*
 * Asks for one piece of evidence and registers it for the given workpaper. `place.kind` picks the
 * schema, the roles on offer and the proposed retention day, while `place.evidence` gives the
 * wording, so one dialog serves both kinds of workpaper.
 */
import { useWrite } from '#client/core/query/use-write.ts'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { NewHkEvidence, NewMoEvidence } from '#domain/tax/workpapers/inputs.ts'
import { retentionDay, WorkpaperKinds } from '#domain/tax/workpapers/kinds.ts'
import { family, type WorkpaperPlace } from './place.ts'

/**
 * Looked up by `place.kind` with no fallback, so a further kind needs its schema here.
 */
const schemas = { hk_profits_tax: NewHkEvidence, mo_complementary_tax: NewMoEvidence }

interface EvidenceDialogProps {
  place: WorkpaperPlace
  /**
   * The end of the period is needed because the proposed retention day is worked out from it.
   */
  workpaper: { id: string; accounts_period_end: string }
  role: string
  /**
   * Told of each role as it is chosen, before anything is saved.
   */
  onRole: (role: string) => void
  onClose: () => void
}

export function EvidenceDialog({ place, workpaper, role, onRole, onClose }: EvidenceDialogProps) {
  const { description, sourceLabel, hashLabel, retentionLabel, done } = place.evidence
  // Refreshes the family that `HkReview` reads under. Below, `mutateAsync` hands its promise to
  // `FormDialog`, so the form can follow how the save ends; `mutate` would return nothing.
  const registration = useWrite(place.api.registerEvidence, { action: '登记证据索引', done, refreshes: [family] })
  // `source_type` has no field of its own, so it keeps its starting value 'manual_reference'. The
  // retention day is only proposed and can be changed.
  return (
    <FormDialog
      title="登记证据索引"
      description={description}
      schema={schemas[place.kind]}
      start={{
        evidence_role: role,
        source_type: 'manual_reference',
        source_reference: '',
        content_sha256: '',
        retention_until: retentionDay(place.kind, workpaper.accounts_period_end),
      }}
      action="保存哈希索引"
      save={(body) => registration.mutateAsync({ params: { id: workpaper.id }, body })}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField
            control={control}
            name="evidence_role"
            label="证据角色"
            isRequired
            options={WorkpaperKinds[place.kind].evidenceRoles}
            onChosen={onRole}
          />
          <DayField control={control} name="retention_until" label={retentionLabel} isRequired />
          <TextField
            control={control}
            name="source_reference"
            label={sourceLabel}
            isRequired
            className="col-span-full"
          />
          <TextField
            control={control}
            name="content_sha256"
            label={hashLabel}
            isRequired
            className="col-span-full"
            spellCheck={false}
          />
        </>
      )}
    </FormDialog>
  )
}
