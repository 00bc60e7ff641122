/*
 * Lays out the fields on trade, settlement and fulfilment, all stored under the form's operating
 * profile. Simple fields go through Fact; lists of names, groups of checkboxes and the single
 * checkbox have helpers here that bind to the form themselves. The helpers take the form from
 * react-hook-form's context and are disabled by the company form's lock, so the section works only
 * inside both.
 */
import { useId } from 'react'
import { useController, useFormContext } from 'react-hook-form'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { BoundField } from '#client/ui/form-fields.tsx'
import { Label } from '#client/ui/label.tsx'
import { type Option, SettlementCurrencyOptions } from '#domain/options.ts'
import { CustomsSupervisionModeOptions } from '#domain/workspaces/options.ts'
import { useCompanyForm } from './company-form.tsx'
import { Fact } from './fact.tsx'
import { NameListInput } from './name-list-input.tsx'

/**
 * Stores region codes in one spelling: 'cn' and 'hk' become 'CN' and 'HK'.
 */
const upperCased = (names: string[]): string[] => names.map((name) => name.toUpperCase())

/** How a company trades and is paid. */
export const OperatingFields = () => (
  <div className="grid gap-4">
    <p className="text-muted-foreground text-sm">
      按需填写销售渠道、结算币种、贸易与履约信息，用于当前工作区的账务、对账与合规提示。
    </p>
    <div className="grid gap-4 sm:grid-cols-2">
      <Fact name="operating_profile.trade_direction" />
      <Fact name="operating_profile.channel_mode" />
      <NamesField
        name="operating_profile.platform_names"
        label="销售平台"
        placeholder="例如：云集商城、海选优品"
        className="sm:col-span-2"
      />
    </div>
    <CheckList
      name="operating_profile.customs_supervision_modes"
      legend="海关监管方式"
      options={CustomsSupervisionModeOptions}
      note="仅记录企业选择，不替代海关、税务或专业顾问确认。"
    />
    <CheckList name="operating_profile.settlement_currencies" legend="结算币种" options={SettlementCurrencyOptions} />
    <div className="grid gap-4 sm:grid-cols-2">
      <NamesField
        name="operating_profile.fulfillment_jurisdictions"
        label="履约地区"
        placeholder="例如：CN、HK、US"
        format={upperCased}
      />
      <Fact name="operating_profile.registration_reference" />
    </div>
    <ThirdPartyFulfilment />
  </div>
)

interface NamesFieldProps {
  name: string
  label: string
  placeholder: string
  /**
   * Runs on the parsed names before they are stored. It should change nothing but case:
   * NameListInput compares without regard to case, and any other change would replace the user's
   * text while typing.
   */
  format?: (names: string[]) => string[]
  className?: string
}

/**
 * The stored value must be an array, since NameListInput joins it; the label and className go on
 * to BoundField.
 */
function NamesField({ placeholder, format = (names) => names, ...field }: NamesFieldProps) {
  const { control } = useFormContext()
  const { isLocked, isReading } = useCompanyForm()
  return (
    <BoundField control={control} {...field}>
      {({ value, onChange, ...bound }) => (
        <NameListInput
          {...bound}
          disabled={isLocked}
          placeholder={isReading ? '—' : placeholder}
          value={value}
          onChange={(names) => onChange(format(names))}
        />
      )}
    </BoundField>
  )
}

interface CheckListProps {
  name: string
  legend: string
  options: readonly Option[]
  note?: string
}

/**
 * Binds a group of checkboxes to one array in the form, with one entry for each ticked option.
 */
function CheckList({ name, legend, options, note }: CheckListProps) {
  // Prefixes the option's value, so that two lists on the page sharing a value still have distinct
  // ids and each label reaches its own box.
  const id = useId()
  const { isLocked } = useCompanyForm()
  const { field } = useController({ name })
  // The form has to supply an array, even when nothing is chosen; null would fail at the includes
  // call below.
  const chosen: readonly string[] = field.value
  return (
    <fieldset className="grid gap-2">
      <legend className="mb-2 font-medium text-body">{legend}</legend>
      <div className="flex flex-wrap gap-x-5 gap-y-2.5">
        {options.map(({ value, label }) => (
          <div key={value} className="flex items-center gap-2">
            <Checkbox
              id={id + value}
              disabled={isLocked}
              checked={chosen.includes(value)}
              onCheckedChange={(checked) => {
                // The value is taken out first in either case, so ticking cannot add it twice. A
                // new one goes to the end, so the order is that of ticking: from [A, B], ticking C
                // gives [A, B, C], and clearing A then gives [B, C].
                const others = chosen.filter((other) => other !== value)
                field.onChange(checked === true ? [...others, value] : others)
              }}
            />
            <Label htmlFor={id + value} className="font-normal">
              {label}
            </Label>
          </div>
        ))}
      </div>
      {note && <p className="text-muted-foreground text-sm">{note}</p>}
    </fieldset>
  )
}

function ThirdPartyFulfilment() {
  const id = useId()
  const { isLocked } = useCompanyForm()
  // Stored as a strict boolean: the comparison with true below turns the checkbox's third state,
  // 'indeterminate', into false.
  const { field } = useController({ name: 'operating_profile.uses_third_party_fulfillment' })
  return (
    <div className="flex items-start gap-2.5">
      <Checkbox
        id={id}
        className="mt-0.5"
        disabled={isLocked}
        checked={field.value}
        onCheckedChange={(checked) => field.onChange(checked === true)}
      />
      <div>
        <Label htmlFor={id}>使用境外履约或第三方仓配</Label>
        <p className="text-muted-foreground text-sm">仅记录履约与证据背景，不管理仓库数量或货物流转。</p>
      </div>
    </div>
  )
}
