/*
 * Edits a contract that already exists. The fields start from editOf(contract), useSavedForm looks
 * after submitting, leaving and the saving state, and the save sends the edit together with the
 * updated_at that the contract was read with. A finished save calls onClose. The form's leave
 * function serves two ways out: the cancel button here, and the closing of the panel around it,
 * which reaches it through the leaving ref.
 */
import { type RefObject, useImperativeHandle } from 'react'
import { Controller } from 'react-hook-form'
import type { Leaving } from '#client/shell/tabs/leave-question.tsx'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { Button } from '#client/ui/button.tsx'
import { Form } from '#client/ui/form.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, SwitchField, TextField } from '#client/ui/form-fields.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { ContractStatusLabels } from '#domain/legal/contracts/catalogues.ts'
import { EditedContract, editOf, ContractEditLabels as labels } from '#domain/legal/contracts/edit.ts'
import type { ContractDetail } from '#domain/legal/contracts/records.ts'
import { optionsOf } from '#domain/options.ts'
import { isSame } from '#domain/seen.ts'
import { AlertDayChips } from './alert-day-chips.tsx'
import { contractTypes } from './contract-form-fields.tsx'
import { useChangeContract } from './contracts.ts'
import { PaymentPlanFields } from './payment-plan-fields.tsx'

const statuses = optionsOf(ContractStatusLabels)

interface EditContractFormProps {
  contract: ContractDetail
  /** Asks before the panel around it closes. */
  leaving: RefObject<Leaving['leave'] | null>
  /**
   * Ends the editing, not the panel. It runs after a save, and on cancel it is handed to
   * form.leave instead of being called directly.
   */
  onClose: () => void
}

export function EditContractForm({ contract, leaving, onClose }: EditContractFormProps) {
  const change = useChangeContract()
  const { id, updated_at, obligations } = contract
  // Serves twice: as the values that the form begins with, and as the measure of whether the
  // payment plan has been touched.
  const start = editOf(contract)
  const form = useSavedForm({
    schema: EditedContract,
    start,
    isShared: true,
    // The plan is taken out of the edit first, since otherwise it would travel with every save.
    // The comparison uses getValues, so the form's current rows are set against the rows it
    // started with, while the body carries the plan that was passed to save. With two rows at the
    // start, changing only the title sends no payment_plan key at all, as spreading false adds
    // nothing; changing one amount sends both rows. updated_at comes from the contract and is no
    // field of the form.
    save: ({ payment_plan, ...edit }, { getValues }) =>
      change.mutateAsync({
        params: { id },
        // The plan counts as a whole, so it goes along only where somebody has touched it.
        body: { ...edit, updated_at, ...(!isSame(getValues('payment_plan'), start.payment_plan) && { payment_plan }) },
      }),
    onSaved: onClose,
  })
  // Without a list of dependencies this runs again after each render, so the panel gets the latest
  // leave. React sets the ref back to null when the form unmounts, and the sheet then closes
  // without asking.
  useImperativeHandle(leaving, () => form.leave)
  const { control, formState } = form
  // Tells whether a row of the plan must stay, which whyKept below turns into the reason shown.
  // One confirmed link is enough, and links with another status don't count. A row that was just
  // added has no obligationId, matches no duty and can therefore be removed.
  const isProved = (obligationId: string | undefined) =>
    obligations.some(
      (duty) => duty.id === obligationId && duty.evidence_links.some(({ status }) => status === 'confirmed'),
    )
  // The grid has six columns: a field takes three unless its own class, marked important, says
  // otherwise. Amount, renewal switch and notice days take two each and fill one row. When renewal
  // is off, an empty span holds the third place, so that signed_date doesn't slip up beside the
  // switch. The payment plan depends on the status of the contract as it was read, not on the one
  // chosen in the form: picking terminated leaves the plan in view until the contract itself has
  // changed. For a contract already terminated the plan isn't shown, so it stays equal to the
  // start and isn't sent.
  return (
    <Form {...form}>
      <form noValidate onSubmit={form.submit} className="grid gap-4">
        <fieldset
          disabled={form.isSaving}
          className="grid min-w-0 grid-cols-6 gap-4 *:col-span-3 max-sm:*:col-span-full"
        >
          <TextField control={control} name="title" label={labels.title} />
          <TextField control={control} name="contract_number" label={labels.contract_number} />
          <ChoiceField control={control} name="contract_type" label={labels.contract_type} options={contractTypes} />
          <ChoiceField control={control} name="status" label={labels.status} options={statuses} />
          <TextField control={control} name="party_a" label={labels.party_a} />
          <TextField control={control} name="party_b" label={labels.party_b} />
          <TextField
            control={control}
            name="counterparty_credit_code"
            label={labels.counterparty_credit_code}
            className="sm:col-span-2!"
          />
          <TextField
            control={control}
            name="counterparty_contact"
            label={labels.counterparty_contact}
            className="sm:col-span-2!"
          />
          <TextField
            control={control}
            name="counterparty_phone"
            label={labels.counterparty_phone}
            className="sm:col-span-2!"
          />
          <LongTextField
            control={control}
            name="contract_subject"
            label={labels.contract_subject}
            rows={2}
            className="col-span-full!"
          />
          <AmountField
            control={control}
            name="amount"
            label={`${labels.amount}（${contract.currency}）`}
            className="sm:col-span-2!"
          />
          <SwitchField control={control} name="auto_renewal" label={labels.auto_renewal} className="sm:col-span-2!" />
          {form.watch('auto_renewal') ? (
            <TextField
              control={control}
              name="renewal_notice_days"
              label={labels.renewal_notice_days}
              inputMode="numeric"
              className="sm:col-span-2!"
            />
          ) : (
            <span className="max-sm:hidden sm:col-span-2!" />
          )}
          <DayField control={control} name="signed_date" label={labels.signed_date} className="sm:col-span-2!" />
          <DayField control={control} name="effective_date" label={labels.effective_date} className="sm:col-span-2!" />
          <DayField control={control} name="expiry_date" label={labels.expiry_date} className="sm:col-span-2!" />
          <div className="col-span-full! grid gap-1.5">
            <span className="font-medium text-sm">{labels.alert_days}</span>
            <Controller
              control={control}
              name="alert_days"
              render={({ field }) => <AlertDayChips value={field.value} onChange={field.onChange} />}
            />
            <p className="text-muted-foreground text-xs">选择到期前多少天发送提醒通知</p>
          </div>
          {contract.status !== 'terminated' && (
            <div className="col-span-full! grid gap-1.5">
              <span className="font-medium text-sm">{labels.payment_plan}</span>
              <Controller
                control={control}
                name="payment_plan"
                render={({ field }) => (
                  <PaymentPlanFields
                    value={field.value}
                    onChange={field.onChange}
                    contractType={form.watch('contract_type')}
                    error={formState.errors.payment_plan}
                    whyKept={({ obligationId }) =>
                      isProved(obligationId) ? '该节点已关联证据，请先撤销关联再删除' : undefined
                    }
                  />
                )}
              />
            </div>
          )}
          <TextField control={control} name="remark" label={labels.remark} className="col-span-full!" />
        </fieldset>
        <div className="flex justify-end gap-2">
          <Button type="button" variant="outline" disabled={form.isSaving} onClick={() => form.leave(onClose)}>
            取消
          </Button>
          <Button type="submit" disabled={form.isSaving}>
            {form.isSaving && <LoadingIndicator label="正在保存" />}
            {form.isSaving ? '保存中...' : '保存'}
          </Button>
        </div>
      </form>
      {form.question}
    </Form>
  )
}
