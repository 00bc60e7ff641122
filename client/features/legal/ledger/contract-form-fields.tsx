/*
 * Lays out the fields of the contract form in sections; the form object itself, with its values
 * and checks, is owned by the caller. Plain fields are bound by name through the form's control,
 * and the parts with behaviour of their own use a Controller. Two places write into other fields:
 * choosing a partner fills in the counterparty, and switching off automatic renewal resets its
 * notice days. The row for the file is passed in ready-made.
 */
import { type ReactNode, useState } from 'react'
import { Controller, type UseFormReturn } from 'react-hook-form'
import { useRead } from '#client/core/query/use-read.ts'
import { useBookCurrency } from '#client/core/workspace/book-currency.ts'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Field, FieldError } from '#client/ui/field.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { Input } from '#client/ui/input.tsx'
import { SearchChoice } from '#client/ui/search-choice.tsx'
import { dimensionsApi, type Partner } from '#domain/dimensions/api.ts'
import { ContractStatusLabels, ContractTypeLabels, usualNoticeDays } from '#domain/legal/contracts/catalogues.ts'
import {
  type CheckedDraft,
  type ContractForm,
  contractCurrencies,
  ContractFormLabels as labels,
} from '#domain/legal/contracts/form.ts'
import { optionsOf } from '#domain/options.ts'
import { AlertDayChips } from './alert-day-chips.tsx'
import { PaymentPlanFields } from './payment-plan-fields.tsx'

export const contractTypes = optionsOf(ContractTypeLabels)
/**
 * Only these two of the contract statuses can be picked in the form; the as const keeps them
 * narrow enough to index the labels.
 */
const statuses = (['draft', 'active'] as const).map((value) => ({ value, label: ContractStatusLabels[value] }))

const partnerKinds = { customer: '客户', supplier: '供应商', both: '客户/供应商' }
/**
 * Serves twice: as the limit of the request and as the sign that the list may have been cut off.
 * Exactly 50 answers bring up the note to search more narrowly, 49 do not.
 */
const mostPartners = 50

/**
 * A partner kind not in the table above gets the combined label, so no option ever reads as
 * undefined.
 */
const toOption = ({ id, name, partner_type: kind }: Partner) => ({
  value: id,
  label: `${name} · ${partnerKinds[kind] ?? '客户/供应商'}`,
})

interface SectionProps {
  title: string
  note?: string
  children: ReactNode
}

/**
 * Spans the whole width of the surrounding grid and opens a grid of its own, so children that need
 * a full row have to span the columns themselves.
 */
const Section = ({ title, note, children }: SectionProps) => (
  <section aria-label={title} className="col-span-full grid gap-3 sm:grid-cols-2">
    <div className="col-span-full border-b pb-1.5">
      <h3 className="font-medium text-sm">{title}</h3>
      {note && <p className="text-muted-foreground text-xs">{note}</p>}
    </div>
    {children}
  </section>
)

/**
 * The fields hold a ContractForm as typed, while a successful submit yields a CheckedDraft. The
 * two differ, so values read here are still unchecked.
 */
type Form = UseFormReturn<ContractForm, unknown, CheckedDraft>

interface ContractFormFieldsProps {
  form: Form
  /** What our own side is called where the field is left empty. */
  companyName: string
  /** The row of the contract's file. */
  file: ReactNode
}

export function ContractFormFields({ form, companyName, file }: ContractFormFieldsProps) {
  const { control } = form
  // The currency of the books goes into the list of choices offered; it does not set the field's
  // value.
  const currency = useBookCurrency()
  // Watched, not read once, so that the payment plan is rendered anew with the right type when the
  // contract type changes.
  const type = form.watch('contractType')
  return (
    <>
      <Section title="基础信息" note="合同编号留空时由系统自动生成。">
        <TextField control={control} name="title" label={labels.title} isRequired placeholder="如：年度软件服务合同" />
        <TextField control={control} name="contractNumber" label={labels.contractNumber} placeholder="留空自动生成" />
        <ChoiceField control={control} name="contractType" label={labels.contractType} options={contractTypes} />
        <ChoiceField control={control} name="status" label={labels.status} options={statuses} />
      </Section>
      <Parties form={form} companyName={companyName} />
      <Section title="核心条款">
        <LongTextField
          control={control}
          name="contractSubject"
          label={labels.contractSubject}
          rows={2}
          className="col-span-full"
          placeholder="简要描述合同内容、商品或服务范围"
        />
        <AmountField control={control} name="amount" label={labels.amount} placeholder="0.00" />
        <ChoiceField control={control} name="currency" label={labels.currency} options={contractCurrencies(currency)} />
      </Section>
      <Term form={form} />
      <Section title={labels.paymentPlan} note="每个节点保存后会生成对应的应收或应付提醒。">
        <div className="col-span-full">
          <Controller
            control={control}
            name="paymentPlan"
            render={({ field }) => (
              <PaymentPlanFields
                value={field.value}
                onChange={field.onChange}
                contractType={type}
                error={form.formState.errors.paymentPlan}
              />
            )}
          />
        </div>
      </Section>
      <Section title="附件与备注">
        <div className="col-span-full">{file}</div>
        <LongTextField
          control={control}
          name="remark"
          label={labels.remark}
          rows={2}
          className="col-span-full"
          placeholder="其他补充说明"
        />
      </Section>
    </>
  )
}

/**
 * Counterparty fields can be typed by hand or taken over from a partner record. The form holds the
 * partner's id and the copied texts; local state holds only the search and the record last chosen.
 * Copied values stay editable afterwards, and editing them does not clear the id.
 */
function Parties({ form, companyName }: { form: Form; companyName: string }) {
  const { control } = form
  const [search, setSearch] = useState('')
  // The whole record is kept because the list follows the search: after another search the chosen
  // partner may no longer be in it, and its label would be lost.
  const [chosen, setChosen] = useState<Partner>()
  const list = useRead('partners', dimensionsApi.partners, {
    query: { is_active: 'true', search, limit: mostPartners },
  })
  // Gets undefined when the choice is cleared, or when the wanted id isn't in the current list.
  const choose = (partner: Partner | undefined) => {
    setChosen(partner)
    // Null from the record becomes an empty string, as the form's inputs work with text. Values
    // set from code count as changes by the user, and they are checked at once only after a first
    // attempt to submit; before that, no errors appear on fields nobody has touched.
    const fill = (
      name:
        | 'counterpartyPartnerId'
        | 'counterpartyName'
        | 'counterpartyCreditCode'
        | 'counterpartyContact'
        | 'counterpartyPhone',
      value: string | null,
    ) => form.setValue(name, value ?? '', { shouldDirty: true, shouldValidate: form.formState.isSubmitted })
    // The id is written in both cases, before the early return, so that clearing the choice really
    // cuts the tie to the partner.
    fill('counterpartyPartnerId', partner?.id ?? '')
    // What was taken over stays, to be gone on with by hand.
    if (!partner) return
    fill('counterpartyName', partner.name)
    // This and the fields below are overwritten even when the record lacks them. Switching from a
    // partner with a phone number to one without leaves the phone empty, so no detail of the first
    // stays with the second.
    fill('counterpartyCreditCode', partner.unified_social_credit_code)
    fill('counterpartyContact', partner.contact_person)
    fill('counterpartyPhone', partner.phone)
  }
  // A draft may come with a partner that nobody has chosen here.
  const [id, name] = form.watch(['counterpartyPartnerId', 'counterpartyName'])
  // If the form holds an id that wasn't chosen here, say from a draft with partner 7 named "A",
  // the option is made up from the form as value 7 and label "A", without the partner's kind. The
  // comparison by id also drops a chosen record that the form has since moved away from.
  const present = chosen?.id === id ? toOption(chosen) : { value: id, label: name }
  return (
    <Section title="签约方信息" note="可从客户或供应商档案一键带入，也可手工填写。">
      <Controller
        control={control}
        name="partyA"
        render={({ field, fieldState }) => (
          <Field label={labels.partyA} isRequired error={fieldState.error?.message ?? ''}>
            <Input
              {...field}
              autoComplete="off"
              onBlur={() => {
                // An empty party A is filled with our own company's name on leaving the field.
                // This goes before the form's own blur handling, so that any check on blur sees
                // the filled value and doesn't report a required field as missing. Text that was
                // typed stays as it is.
                if (!field.value) field.onChange(companyName)
                field.onBlur()
              }}
            />
          </Field>
        )}
      />
      <Field label="从档案带入">
        <SearchChoice
          what="客户或供应商"
          none="手工填写"
          value={id ? present : undefined}
          list={{ ...list, data: list.data?.map(toOption) }}
          onSearch={setSearch}
          onChange={(wanted) => choose(list.data?.find((partner) => partner.id === wanted))}
          empty="没有匹配的客户或供应商，可直接填写对方名称。"
          note={list.data?.length === mostPartners && `仅列出 ${mostPartners} 个，请输入名称、编码或信用代码查找。`}
        />
      </Field>
      <TextField
        control={control}
        name="counterpartyName"
        label={labels.counterpartyName}
        isRequired
        placeholder="合同相对方全称"
      />
      <Controller
        control={control}
        name="counterpartyCreditCode"
        render={({ field }) => (
          <Field label={labels.counterpartyCreditCode}>
            <Input
              {...field}
              maxLength={18}
              autoComplete="off"
              onChange={({ target }) => field.onChange(target.value.toUpperCase())}
            />
          </Field>
        )}
      />
      <TextField control={control} name="counterpartyContact" label={labels.counterpartyContact} />
      <TextField control={control} name="counterpartyPhone" label={labels.counterpartyPhone} />
    </Section>
  )
}

/**
 * Dates, renewal and reminder days. The notice days are only shown while automatic renewal is on,
 * but their value stays part of the form either way, which is why switching off has to leave a
 * valid one behind.
 */
function Term({ form }: { form: Form }) {
  const { control } = form
  // Read once for two uses: it marks the input as invalid, and the message is shown below the row,
  // as the small inline input has no room for it.
  const noticeError = form.formState.errors.renewalNoticeDays?.message
  return (
    <Section title="合同期限与提醒">
      <div className="col-span-full grid gap-3 sm:grid-cols-3">
        <DayField control={control} name="signedDate" label={labels.signedDate} />
        <DayField control={control} name="startDate" label={labels.startDate} />
        <DayField control={control} name="endDate" label={labels.endDate} />
      </div>
      <div className="col-span-full grid gap-1">
        <div className="flex min-h-control flex-wrap items-center gap-x-4 gap-y-2 text-sm">
          <Controller
            control={control}
            name="autoRenewal"
            render={({ field }) => (
              // biome-ignore lint/a11y/noLabelWithoutControl: the checkbox is inside
              <label className="flex items-center gap-2">
                <Checkbox
                  checked={field.value}
                  onCheckedChange={(isOn) => {
                    // The checkbox may also report an indeterminate state; only a plain true
                    // counts as on, so the form's value stays a boolean. If somebody typed "abc"
                    // as notice days and then unticks the box, the usual number is put back and
                    // checked right away, which also clears the old error.
                    field.onChange(isOn === true)
                    // Out of sight, a wrong number would keep the form from being saved.
                    if (isOn !== true)
                      form.setValue('renewalNoticeDays', String(usualNoticeDays), { shouldValidate: true })
                  }}
                />
                {labels.autoRenewal}
              </label>
            )}
          />
          {form.watch('autoRenewal') && (
            <Controller
              control={control}
              name="renewalNoticeDays"
              render={({ field }) => (
                // biome-ignore lint/a11y/noLabelWithoutControl: the input is inside
                <label className="flex items-center gap-2">
                  提前提醒
                  <Input {...field} inputMode="numeric" className="w-20" aria-invalid={noticeError !== undefined} />天
                </label>
              )}
            />
          )}
        </div>
        {noticeError && <FieldError>{noticeError}</FieldError>}
      </div>
      <Controller
        control={control}
        name="alertDays"
        render={({ field }) => (
          <div className="col-span-full grid gap-1.5">
            <span className="font-medium text-sm">{labels.alertDays}</span>
            <AlertDayChips value={field.value} onChange={field.onChange} />
          </div>
        )}
      />
    </Section>
  )
}
