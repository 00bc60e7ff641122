import { useWorkspace } from '#client/core/workspace/workspace-provider.tsx'
import { FormDialog } from '#client/shell/form-dialog.tsx'
import { ChoiceField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { DataTransferForm } from '#domain/tax/data-transfers/inputs.ts'
import { PartyPlaces } from '#domain/tax/related-parties/labels.ts'
import { useRegisterTransfer } from './records.ts'

export function RegisterTransferDialog({ onClose }: { onClose: () => void }) {
  const registering = useRegisterTransfer()
  const { jurisdiction } = useWorkspace().currentWorkspace?.jurisdiction_profile ?? {}
  const origin = PartyPlaces.find(({ value }) => value === jurisdiction)?.value ?? 'CN'
  const destinations = PartyPlaces.filter(({ value }) => value !== origin)
  return (
    <FormDialog
      title="登记跨境数据传输"
      description="该台账用于独立复核和批准，不会传输附件或代替数据出境评估。"
      schema={DataTransferForm}
      start={{
        origin_jurisdiction: origin,
        destination_jurisdiction: origin === 'HK' ? 'CN' : 'HK',
        recipient_name: '',
        purpose: '',
        data_categories: '',
        legal_basis_reference: '',
        minimization_note: '',
      }}
      action="创建草稿"
      save={(body) => registering.mutateAsync({ body })}
      onClose={onClose}
    >
      {({ control }) => (
        <>
          <ChoiceField
            control={control}
            name="destination_jurisdiction"
            label="目的地"
            isRequired
            options={destinations}
          />
          <TextField control={control} name="recipient_name" label="接收方" isRequired />
          <TextField control={control} name="purpose" label="目的" isRequired className="col-span-full" />
          <TextField
            control={control}
            name="data_categories"
            label="数据类别"
            isRequired
            placeholder="以逗号分隔，例如 contract_metadata,payment_reference"
            className="col-span-full"
          />
          <TextField
            control={control}
            name="legal_basis_reference"
            label="依据记录"
            isRequired
            className="col-span-full"
          />
          <LongTextField
            control={control}
            name="minimization_note"
            label="最小化说明"
            isRequired
            className="col-span-full"
          />
        </>
      )}
    </FormDialog>
  )
}
