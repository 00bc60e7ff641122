/*
 * Collects the facts about one related party and saves them through useAddParty, which also
 * refreshes the list of parties. FormDialog holds the values, beginning with start and governed by
 * NewRelatedParty; the fields only bind to them by name, so a name has to agree in the schema, in
 * start and in its field.
 */
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, DayField, TextField } from '#client/ui/form-fields.tsx'
import { NewRelatedParty } from '#domain/tax/related-parties/inputs.ts'
import { PartyPlaces } from '#domain/tax/related-parties/labels.ts'
import { useAddParty } from './records.ts'

/**
 * Hong Kong is chosen beforehand. The rest begins as empty strings, the two optional fields
 * included, so each input has a value from its first render.
 */
const start = {
  legal_name: '',
  registration_identifier: '',
  jurisdiction_code: 'HK',
  relationship_type: '',
  ownership_percentage: '',
  effective_from: '',
} as const

export function PartyDialog({ onClose }: { onClose: () => void }) {
  // Saving uses mutateAsync because it hands FormDialog a promise to follow.
  const adding = useAddParty()
  return (
    <FormDialog
      title="新增关联方"
      description="只记录当前主体掌握的关系事实；不会检索或显示对方工作区。"
      schema={NewRelatedParty}
      start={start}
      action="保存关系"
      save={(body) => adding.mutateAsync({ body })}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <TextField control={control} name="legal_name" label="法定名称" isRequired className="col-span-full" />
          <TextField control={control} name="registration_identifier" label="登记识别码" />
          <ChoiceField control={control} name="jurisdiction_code" label="司法辖区" isRequired options={PartyPlaces} />
          <TextField
            control={control}
            name="relationship_type"
            label="关联关系"
            isRequired
            placeholder="例如：共同控制、直接持股"
            className="col-span-full"
          />
          <TextField control={control} name="ownership_percentage" label="持股比例（可选）" inputMode="decimal" />
          <DayField control={control} name="effective_from" label="生效日期（可选）" />
        </>
      )}
    </FormDialog>
  )
}
