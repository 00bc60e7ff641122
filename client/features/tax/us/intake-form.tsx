import type { FormEvent } from 'react'
import { Button } from '#client/ui/button.tsx'
import { Card } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { Choice } from '#client/ui/choice.tsx'
import { Field, FieldError, FieldHint } from '#client/ui/field.tsx'
import { Input } from '#client/ui/input.tsx'
import { Label } from '#client/ui/label.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Textarea } from '#client/ui/textarea.tsx'
import type { EinStatus } from '#domain/registration/us-filing.ts'
import { FailureNote, useTexts } from './parts.tsx'
import type { IntakeValues } from './read-intake.ts'
import type { IntakeText } from './texts.ts'
import type { Intake } from './use-intake.ts'

const einStatuses: readonly [EinStatus, IntakeText][] = [
  ['issued', 'issued'],
  ['applied', 'applied'],
  ['not_applied', 'notApplied'],
  ['unknown', 'unknown'],
]

type Question = 'is_foreign_wyoming_llc' | 'has_related_party_transactions' | 'has_us_source_income'

export function IntakeForm({ values, theirs, taxYear, taxYears, fault, failure, saveState, ...intake }: Intake) {
  const { change, chooseYear, submit, reset } = intake
  const texts = useTexts()
  const errorOf = (field?: keyof IntakeValues) => (fault?.field === field ? fault?.text(texts.locale) : undefined)
  const theirsIn = (field: keyof IntakeValues) =>
    field in theirs && (
      <span role="status" className="whitespace-pre-wrap text-warning">
        {texts.theirs}
        {inWords(theirs[field])}
      </span>
    )
  const inWords = (value: unknown): string => {
    if (typeof value === 'boolean') return value ? texts.yes : texts.no
    const status = einStatuses.find(([name]) => name === value)
    return status ? texts[status[1]] : String(value ?? '')
  }
  const isSaving = saveState === 'saving'
  const send = (event: FormEvent) => {
    event.preventDefault()
    submit()
  }
  const inYear = (thisYear: IntakeText, thatYear: IntakeText) =>
    taxYear === taxYears[0] ? texts[thisYear] : texts[thatYear].replace('{year}', String(taxYear))
  const box = (name: Question, label: string) => (
    <div className="grid gap-1.5">
      <div className="flex items-start gap-2">
        <Checkbox
          id={name}
          className="mt-0.5"
          aria-invalid={errorOf(name) ? true : undefined}
          checked={values[name]}
          onCheckedChange={(checked) => change({ [name]: checked === true })}
        />
        <Label htmlFor={name} className="font-normal">
          {label}
        </Label>
      </div>
      {errorOf(name) && <FieldError role="alert">{errorOf(name)}</FieldError>}
      {theirsIn(name) && <FieldHint>{theirsIn(name)}</FieldHint>}
    </div>
  )

  return (
    <Card id="intake" className="scroll-mt-4">
      <form onSubmit={send} className="grid gap-4 p-card">
        {box('is_foreign_wyoming_llc', texts.confirmation)}
        <div className="grid gap-4 sm:grid-cols-[7rem_1fr_10rem_10rem]">
          <Field label={texts.taxYear}>
            <Choice
              value={String(taxYear)}
              options={taxYears.map((year) => ({ value: String(year), label: String(year) }))}
              disabled={isSaving}
              onChange={(year) => chooseYear(Number(year))}
            />
          </Field>
          <Field label={texts.legalName} error={errorOf('legal_name')} hint={theirsIn('legal_name')}>
            <Input
              required
              autoComplete="organization"
              value={values.legal_name}
              onChange={({ target }) => change({ legal_name: target.value })}
            />
          </Field>
          <Field label={texts.country} error={errorOf('owner_country')} hint={theirsIn('owner_country')}>
            <Input
              required
              minLength={2}
              maxLength={2}
              autoComplete="off"
              value={values.owner_country}
              onChange={({ target }) => change({ owner_country: target.value.toUpperCase() })}
            />
          </Field>
          <Field label={texts.ein} hint={theirsIn('ein_status')}>
            <Choice
              value={values.ein_status}
              options={einStatuses.map(([value, name]) => ({ value, label: texts[name] }))}
              onChange={(ein_status) => change({ ein_status })}
            />
          </Field>
        </div>
        {box('has_related_party_transactions', inYear('related', 'relatedIn'))}
        {box('has_us_source_income', inYear('source', 'sourceIn'))}
        {values.has_related_party_transactions && (
          <Field
            label={texts.transactionRows}
            error={errorOf('rows')}
            hint={
              errorOf('rows') ? <code className="break-words">{texts.transactionPlaceholder}</code> : theirsIn('rows')
            }
          >
            <Textarea
              rows={4}
              spellCheck={false}
              className="font-mono text-xs"
              placeholder={texts.transactionPlaceholder}
              value={values.rows}
              onChange={({ target }) => change({ rows: target.value })}
            />
          </Field>
        )}
        {fault && !fault.field && (
          <p role="alert" className="text-destructive text-sm">
            {errorOf()}
          </p>
        )}
        {failure !== null && <FailureNote title={texts.notSaved} failure={failure} />}
        <div className="flex flex-wrap items-center gap-2">
          <Button type="submit" disabled={isSaving}>
            {isSaving && <LoadingIndicator label={texts.saving} />}
            {texts.submit}
          </Button>
          <Button type="button" variant="outline" disabled={isSaving} onClick={reset}>
            {texts.reset}
          </Button>
          <span role="status" className="text-sm">
            {isSaving && <span className="text-muted-foreground">{texts.saving}</span>}
            {saveState === 'saved' && <span className="text-primary">{texts.saved}</span>}
          </span>
        </div>
      </form>
    </Card>
  )
}
