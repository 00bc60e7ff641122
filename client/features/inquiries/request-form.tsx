/*
 * Draws the form for a new inquiry and leaves checking, sending and state to its caller. Values
 * live in the form object passed in: the type cards are registered on it directly, while the other
 * fields reach it through `control`. Submitting calls form.submit, and the outcome comes back as
 * props, either as isSaving, which locks the fields, or as a failure text, which is shown above
 * the button.
 */
import { ArrowRightIcon } from '@phosphor-icons/react/ArrowRight'
import type { Control } from 'react-hook-form'
import type { z } from 'zod'
import type { SavedForm } from '#client/shell/use-saved-form.ts'
import { Alert } from '#client/ui/alert.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardDescription, CardHeader } from '#client/ui/card.tsx'
import { Checkbox } from '#client/ui/checkbox.tsx'
import { OptionalChoice } from '#client/ui/choice.tsx'
import { Form, FormControl, FormField, FormItem, FormMessage } from '#client/ui/form.tsx'
import { BoundField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { Label } from '#client/ui/label.tsx'
import type { NewInquiry } from '#domain/inquiries/new-inquiry.ts'
import { BudgetRangeOptions, ProjectStageOptions, StartTimingOptions } from '#domain/inquiries/options.ts'
import type { Option } from '#domain/options.ts'
import { TypeChoice } from './type-choice.tsx'

/**
 * What the fields hold before the schema has parsed them, so an untouched choice is '' here. The
 * page also checks its start values against this type.
 */
export type TypedInquiry = z.input<typeof NewInquiry>
/**
 * What the schema gives after parsing. Control and SavedForm carry both types, because the two
 * sides of a schema can differ.
 */
type SentInquiry = z.output<typeof NewInquiry>

interface Bound {
  control: Control<TypedInquiry, unknown, SentInquiry>
}

/**
 * The names are limited to the three optional choices, so a required text field can't be passed by
 * mistake.
 */
interface SelectionProps extends Bound {
  name: 'start_timing' | 'project_stage' | 'budget_range'
  label: string
  options: readonly Option[]
}

/**
 * Clearing the choice can hand back no value, which is stored as '' again. That is the value these
 * fields start with, so a cleared field equals an untouched one and stays a string. While it is ''
 * the text is muted like a placeholder.
 */
const Selection = ({ options, ...texts }: SelectionProps) => (
  <BoundField {...texts}>
    {({ value, onChange, ...bound }) => (
      <OptionalChoice
        {...bound}
        value={value}
        className={value ? undefined : 'text-muted-foreground'}
        options={options}
        onChange={(chosen) => onChange(chosen ?? '')}
      />
    )}
  </BoundField>
)

/**
 * Checkbox works with `checked` and `onCheckedChange`, so value and onChange are taken out of the
 * field and passed under those names. The rest, such as name, ref and onBlur, is spread as it is.
 * The label wraps the box, so a press on the sentence ticks it as well.
 */
const Consent = ({ control }: Bound) => (
  <FormField
    control={control}
    name="contact_consent"
    render={({ field: { value, onChange, ...bound } }) => (
      <FormItem className="flex flex-wrap items-center gap-x-3 gap-y-1">
        <Label className="flex items-center gap-2">
          <FormControl>
            <Checkbox {...bound} checked={value} onCheckedChange={onChange} />
          </FormControl>
          <span>
            我同意Zelmora 联系我沟通本次合作需求<span className="text-destructive"> *</span>
          </span>
        </Label>
        <FormMessage />
      </FormItem>
    )}
  />
)

/**
 * The failure stands apart from the messages at the fields: it concerns the whole try, and an
 * empty string means that there is none.
 */
interface RequestFormProps {
  form: SavedForm<TypedInquiry, SentInquiry>
  /** Why the last try has failed. */
  failure: string
}

/**
 * noValidate turns off the browser's own bubbles, so that a wrong e-mail or a missing name reaches
 * the schema and is reported at its field. The alert comes after the consent in the markup, but
 * order-first places it ahead of the consent and the button.
 */
export function RequestForm({ form, failure }: RequestFormProps) {
  // While isSaving holds, the disabled fieldset blocks every control in it, the submit button
  // included, so a second press can't send again and the text can't change under a running
  // request.
  const { control, isSaving } = form
  return (
    <Card>
      <CardHeader className="pb-4">
        <h2 className="font-semibold text-lg leading-snug tracking-tight">提交合作需求</h2>
        <CardDescription>留下基本信息，我们会根据你的目标给出合适的下一步建议。</CardDescription>
      </CardHeader>
      <Form {...form}>
        <form noValidate onSubmit={form.submit} className="p-card pt-0">
          <fieldset disabled={isSaving} className="grid min-w-0 gap-4">
            <TypeChoice field={form.register('inquiry_type')} />
            <div className="grid gap-4 sm:grid-cols-2">
              <TextField control={control} name="contact_name" label="联系人姓名" isRequired autoComplete="name" />
              <TextField
                control={control}
                name="company_name"
                label="公司名称"
                isRequired
                autoComplete="organization"
              />
              <TextField
                control={control}
                name="contact_phone"
                label="联系电话"
                isRequired
                type="tel"
                autoComplete="tel"
              />
              <TextField
                control={control}
                name="contact_email"
                label="邮箱（可选）"
                type="email"
                autoComplete="email"
              />
              <TextField
                control={control}
                name="contact_channel"
                label="其他联系渠道（可选）"
                placeholder="微信 / 企业微信 / 飞书"
              />
              <Selection control={control} name="start_timing" label="预计启动时间" options={StartTimingOptions} />
              <Selection control={control} name="project_stage" label="项目阶段" options={ProjectStageOptions} />
              <Selection control={control} name="budget_range" label="预算范围" options={BudgetRangeOptions} />
            </div>
            <LongTextField
              control={control}
              name="description"
              label="需求描述"
              isRequired
              rows={5}
              placeholder="你想解决什么问题？目前有哪些系统、数据或团队约束？"
            />
            <div className="flex flex-wrap items-center justify-between gap-3">
              <Consent control={control} />
              {failure && (
                <Alert variant="destructive" className="order-first">
                  {failure}
                </Alert>
              )}
              <Button type="submit" size="lg" className="max-md:w-full">
                {isSaving ? '提交中…' : '提交合作需求'}
                {!isSaving && <ArrowRightIcon aria-hidden />}
              </Button>
            </div>
          </fieldset>
        </form>
      </Form>
      {form.question}
    </Card>
  )
}
