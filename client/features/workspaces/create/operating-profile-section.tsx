/*
 * Shows an operating profile as a group of fields and reports each edit as a complete new profile.
 * It keeps no state of its own: what the controls show comes from `value`, so an edit appears once
 * the parent passes the changed profile back. `CheckList` works the same way on a smaller scale,
 * handing its new list up to the section, which merges it into the profile.
 */
import { useId } from 'react'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import type { OperatingProfile } from '#domain/jurisdictions/index.ts'
import { type Option, SettlementCurrencyOptions } from '#domain/options.ts'
import {
  CustomsSupervisionModeOptions,
  SalesChannelModeOptions,
  TradeDirectionOptions,
} from '#domain/workspaces/options.ts'
import { NameListInput } from '../fields/name-list-input.tsx'

interface OperatingProfileSectionProps {
  value: OperatingProfile
  /**
   * Receives the whole profile and not just the changed field, so a parent can store it as it
   * comes.
   */
  onChange: (profile: OperatingProfile) => void
  disabled?: boolean
}

export function OperatingProfileSection({ value, onChange, disabled = false }: OperatingProfileSectionProps) {
  // A prefix for the ids that tie labels to their controls; it keeps them unique when the section
  // is on a page twice.
  const id = useId()
  // Merges over the `value` of the current render. Two calls within one handler would start from
  // the same profile, and the second would undo the first, so fields that change together belong
  // in a single call.
  const set = (changed: Partial<OperatingProfile>) => onChange({ ...value, ...changed })
  // Some controls convert what they report. Fulfilment regions are put in capitals, so 'hk' is
  // stored as 'HK'; an emptied reference is stored as null and shown as an empty text again; and
  // the checkbox counts as ticked only when it reports exactly `true`.
  return (
    <div className="grid gap-4">
      <p className="text-muted-foreground text-sm">
        按需填写销售渠道、结算币种、贸易与履约信息，用于当前工作区的账务、对账与合规提示。
      </p>
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label="贸易方向" htmlFor={`${id}direction`}>
          <OptionalChoice
            id={`${id}direction`}
            disabled={disabled}
            value={value.trade_direction}
            options={TradeDirectionOptions}
            onChange={(trade_direction) => set({ trade_direction })}
          />
        </Field>
        <Field label="销售渠道" htmlFor={`${id}channel`}>
          <OptionalChoice
            id={`${id}channel`}
            disabled={disabled}
            value={value.channel_mode}
            options={SalesChannelModeOptions}
            onChange={(channel_mode) => set({ channel_mode })}
          />
        </Field>
        <Field label="销售平台" htmlFor={`${id}platforms`} className="sm:col-span-2">
          <NameListInput
            id={`${id}platforms`}
            disabled={disabled}
            placeholder="例如：云集商城、海选优品"
            value={value.platform_names}
            onChange={(platform_names) => set({ platform_names })}
          />
        </Field>
      </div>
      <CheckList
        legend="海关监管方式"
        disabled={disabled}
        options={CustomsSupervisionModeOptions}
        chosen={value.customs_supervision_modes}
        onChange={(customs_supervision_modes) => set({ customs_supervision_modes })}
        note="仅记录企业选择，不替代海关、税务或专业顾问确认。"
      />
      <CheckList
        legend="结算币种"
        disabled={disabled}
        options={SettlementCurrencyOptions}
        chosen={value.settlement_currencies}
        onChange={(settlement_currencies) => set({ settlement_currencies })}
      />
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label="履约地区" htmlFor={`${id}regions`}>
          <NameListInput
            id={`${id}regions`}
            disabled={disabled}
            placeholder="例如：CN、HK、US"
            value={value.fulfillment_jurisdictions}
            onChange={(names) => set({ fulfillment_jurisdictions: names.map((name) => name.toUpperCase()) })}
          />
        </Field>
        <Field label="业务备案／参考编号" htmlFor={`${id}reference`}>
          <Input
            id={`${id}reference`}
            disabled={disabled}
            placeholder="选填，不填写账号或密钥"
            value={value.registration_reference ?? ''}
            onChange={({ target }) => set({ registration_reference: target.value || null })}
          />
        </Field>
      </div>
      <div className="flex items-start gap-2.5">
        <Checkbox
          id={`${id}abroad`}
          className="mt-0.5"
          disabled={disabled}
          checked={value.uses_third_party_fulfillment}
          onCheckedChange={(checked) => set({ uses_third_party_fulfillment: checked === true })}
        />
        <div>
          <Label htmlFor={`${id}abroad`}>使用境外履约或第三方仓配</Label>
          <p className="text-muted-foreground text-sm">仅记录履约与证据背景，不管理仓库数量或货物流转。</p>
        </div>
      </div>
    </div>
  )
}

interface CheckListProps {
  legend: string
  /**
   * Each `value` must be unique in the list, as it serves as the React key and as the end of the
   * checkbox's id.
   */
  options: readonly Option[]
  /**
   * Values without a matching option get no checkbox, but they stay in the list when another one
   * is ticked or unticked.
   */
  chosen: readonly string[]
  onChange: (chosen: string[]) => void
  disabled: boolean
  note?: string
}

function CheckList({ legend, options, chosen, onChange, disabled, note }: CheckListProps) {
  // Each list has its own prefix, so two lists in one section may offer the same value without
  // their labels pointing at the wrong box.
  const id = useId()
  return (
    <fieldset className="grid gap-2">
      <legend className="mb-2 font-medium text-body">{legend}</legend>
      <div className="flex flex-wrap gap-x-5 gap-y-2.5">
        {options.map(({ value, label }) => (
          <div key={value} className="flex items-center gap-2">
            <Checkbox
              id={id + value}
              disabled={disabled}
              checked={chosen.includes(value)}
              onCheckedChange={(checked) => {
                // Removing the value first serves both directions: unticking is then done, and
                // ticking can't enter it twice.
                const others = chosen.filter((other) => other !== value)
                // The list follows the order of ticking, not that of the options: from ['a', 'b'],
                // unticking 'a' gives ['b'], and ticking it again gives ['b', 'a'].
                onChange(checked === true ? [...others, value] : others)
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
