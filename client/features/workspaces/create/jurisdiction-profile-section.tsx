/*
 * Edits a jurisdiction profile that its parent owns: no draft is kept here, and every change hands
 * a complete new profile to onChange. Choosing another jurisdiction replaces the profile with that
 * jurisdiction's defaults, while the other fields change one value and keep the rest. Labels and
 * options follow the profile's jurisdiction, so they change along with it.
 */
import { useId } from 'react'
import { Choice, OptionalChoice } from '#client/ui/choice.tsx'
import { Field } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import {
  defaultJurisdictionProfile,
  JurisdictionConfig,
  JurisdictionOptions,
  type JurisdictionProfile,
} from '#domain/jurisdictions/index.ts'

interface JurisdictionProfileSectionProps {
  value: JurisdictionProfile
  onChange: (profile: JurisdictionProfile) => void
  /** For a company that exists: its jurisdiction is settled. */
  locked?: boolean
  /**
   * Stops every field, whereas locked stops only the jurisdiction. The currency can't be edited in
   * either case, as it comes with the jurisdiction.
   */
  disabled?: boolean
  /**
   * When false, only the jurisdiction and the currency are shown. The hidden values stay in the
   * profile and are passed on with each change.
   */
  showOptionalDetails?: boolean
}

/**
 * Texts from '1' to '12', because the choice works with strings. The profile holds a number, so
 * the month is converted with String on the way in and Number on the way out.
 */
const months = Array.from({ length: 12 }, (_, index) => String(index + 1))

export function JurisdictionProfileSection({
  value,
  onChange,
  locked = false,
  disabled = false,
  showOptionalDetails = true,
}: JurisdictionProfileSectionProps) {
  // Prefixes every field id, so labels still find their own inputs when the section is on a page
  // twice.
  const id = useId()
  const config = JurisdictionConfig[value.jurisdiction]
  const isUs = value.jurisdiction === 'US'
  // The language goes by the profile and not by the site, so picking 'US' turns these texts to
  // English at once.
  const text = (chinese: string, english: string) => (isUs ? english : chinese)
  // Disabled is tested first: an empty field that can't be filled shows a dash and not an
  // invitation to type. Otherwise a label such as 'ABC' gives '填写ABC', or plain 'ABC' for the
  // United States.
  const placeholderFor = (label: string) => (disabled ? '—' : text(`填写${label}`, label))
  // A shallow merge for single fields. The jurisdiction mustn't be changed this way, since the
  // currency, identifiers and framework of the old one would stay behind; its choice passes a
  // whole default profile instead.
  const set = (changed: Partial<JurisdictionProfile>) => onChange({ ...value, ...changed })

  // Emptied identifiers are stored as null and not as an empty string, and null is shown as empty
  // text to keep the inputs controlled. A missing year-end month displays the config's default,
  // but the profile gets a month only once one is chosen.
  return (
    <div className="grid gap-4">
      <div className="grid gap-4 sm:grid-cols-2">
        <Field label={text('注册司法辖区', 'Registration jurisdiction')} htmlFor={`${id}jurisdiction`}>
          <Choice
            id={`${id}jurisdiction`}
            value={value.jurisdiction}
            options={JurisdictionOptions}
            disabled={locked || disabled}
            onChange={(jurisdiction) => onChange(defaultJurisdictionProfile(jurisdiction))}
          />
        </Field>
        <Field label={text('功能本位币', 'Functional currency')} htmlFor={`${id}currency`}>
          <Input id={`${id}currency`} readOnly disabled value={value.functional_currency} />
        </Field>
        {showOptionalDetails && (
          <>
            <Field label={config.legalIdentifierLabel} htmlFor={`${id}legal`}>
              <Input
                id={`${id}legal`}
                disabled={disabled}
                placeholder={placeholderFor(config.legalIdentifierLabel)}
                value={value.legal_identifier ?? ''}
                onChange={({ target }) => set({ legal_identifier: target.value || null })}
              />
            </Field>
            <Field label={config.taxIdentifierLabel} htmlFor={`${id}tax`}>
              <Input
                id={`${id}tax`}
                disabled={disabled}
                placeholder={placeholderFor(config.taxIdentifierLabel)}
                value={value.tax_identifier ?? ''}
                onChange={({ target }) => set({ tax_identifier: target.value || null })}
              />
            </Field>
            <Field label={text('财政年度结束月份', 'Fiscal year-end month')} htmlFor={`${id}month`}>
              <Choice
                id={`${id}month`}
                disabled={disabled}
                value={String(value.fiscal_year_end_month ?? config.defaultFiscalYearEndMonth)}
                options={months.map((month) => ({ value: month, label: text(`${month} 月`, `Month ${month}`) }))}
                onChange={(month) => set({ fiscal_year_end_month: Number(month) })}
              />
            </Field>
            <Field label={text('会计报告框架', 'Accounting framework')} htmlFor={`${id}framework`}>
              <OptionalChoice
                id={`${id}framework`}
                disabled={disabled}
                placeholder={text('待专业确认', 'Select later')}
                value={value.accounting_framework}
                options={config.accountingFrameworkOptions}
                onChange={(accounting_framework) => set({ accounting_framework })}
              />
            </Field>
          </>
        )}
      </div>
      <p className="text-muted-foreground text-sm">
        {locked
          ? text(
              '注册司法辖区与功能本位币已锁定；法定识别号、财政年度和报告框架仍可维护。',
              'Registration jurisdiction and functional currency are locked; identifiers, fiscal year, and framework remain editable.',
            )
          : text(
              '创建后注册司法辖区和功能本位币不可修改；这会决定账簿币种及香港／澳门专属功能。',
              'Registration jurisdiction and functional currency cannot be changed after creation. They determine the USD ledger and US tax workpaper context.',
            )}
      </p>
    </div>
  )
}
