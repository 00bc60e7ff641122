/*
 * Enters a new VAT invoice or corrects an existing one in the same form. What is typed runs
 * through `Typed`, which works out tax and total and has `NewVatInvoice` check the whole; then a
 * new invoice is sent without its empty fields and a correction with its changes alone. Some
 * fields are watched because others hang on them: the day decides which rates are offered, the
 * format which number fields appear, and amount and rate which totals are shown. After saving, the
 * form hands over to `onClose` or empties itself and goes to the list.
 */
import { type ReactNode, useEffect } from 'react'
import type { Control } from 'react-hook-form'
import { useNavigate } from 'react-router'
import { z } from 'zod'
import { useToday } from '#client/core/today.ts'
import { useInvoiceRates } from '#client/features/workspaces/index.ts'
import { useSavedForm } from '#client/shell/use-saved-form.ts'
import { BackArrow } from '#client/ui/back-arrow.tsx'
import { Button } from '#client/ui/button.tsx'
import { Card, CardBar } from '#client/ui/card.tsx'
import { Field } from '#client/ui/field.tsx'
import { Form } from '#client/ui/form.tsx'
import { AmountField, ChoiceField, DayField, LongTextField, TextField } from '#client/ui/form-fields.tsx'
import { Input } from '#client/ui/input.tsx'
import { LoadingIndicator } from '#client/ui/loading-indicator.tsx'
import { Tabs, TabsList, TabsTrigger } from '#client/ui/tabs.tsx'
import { type BusinessVatInvoice, type InvoiceDirection, InvoiceTypeOptions } from '#domain/banking/invoices/invoice.ts'
import { issueDayProblem, NewVatInvoice, vatAmountsOf } from '#domain/banking/invoices/invoice-form.ts'
import { type Day, isDay } from '#domain/dates.ts'
import type { FormStart } from '#domain/inputs.ts'
import { formatFigure } from '#domain/money.ts'
import type { Option } from '#domain/options.ts'
import { changesIn, isRecounted, type TypedInvoice, typedOf } from './invoice-changes.ts'
import { useChangeBusinessVatInvoice, useCreateBusinessVatInvoice } from './invoice-data.ts'

const formats = [
  { value: 'legacy', label: '旧版发票（代码 + 号码）' },
  { value: 'fully_digital', label: '数电票（完整 20 位号码）' },
]

/**
 * The order matters: tax and total are put in first, so that `NewVatInvoice` can demand them
 * although nobody types them. `z.custom` without a check lets every value through, so the checking
 * is left to the piped schema.
 */
const Typed = z
  .custom<TypedInvoice>()
  .transform((typed) => ({ ...typed, ...vatAmountsOf(typed.amount_excl_tax, typed.tax_rate) }))
  .pipe(NewVatInvoice)

/**
 * A function and not a constant, because the day of issue is judged against today.
 */
const typedOn = (today: Day) =>
  Typed.superRefine(({ issue_date }, context) => {
    // The path ties the message to the date field, where the user can mend it.
    const message = issueDayProblem(issue_date, today)
    if (message) context.addIssue({ code: 'custom', path: ['issue_date'], message })
  })

/** Files bring others, which a correction must not lose. */
const withRate = (rates: readonly Option[], rate = ''): readonly Option[] =>
  !rate || rates.some(({ value }) => value === rate) ? rates : [...rates, { value: rate, label: `${rate}%` }]

/**
 * The day is left out of the type because it depends on today; both places that use this add it.
 * The rate is only a beginning: the effect in `InvoiceEntryForm` replaces it when the day's rates
 * do not include it.
 */
const emptyForm: Omit<FormStart<TypedInvoice>, 'issue_date'> = {
  direction: 'output',
  invoice_type: 'vat_special',
  invoice_format: 'legacy',
  invoice_code: '',
  invoice_number: '',
  buyer_name: '',
  buyer_tax_number: '',
  buyer_address: '',
  buyer_bank: '',
  seller_name: '',
  seller_tax_number: '',
  seller_address: '',
  seller_bank: '',
  amount_excl_tax: '',
  tax_rate: '13',
  remarks: '',
}

/**
 * Fields left blank hold '' in the form and are dropped here, so a new invoice is sent without
 * them. Nothing but '' is dropped; null or 0 would stay. Corrections do not pass through here,
 * since an emptied field must still reach the service to clear the old value.
 */
const withoutEmpty = <Sent extends object>(invoice: Sent): Sent =>
  Object.fromEntries(Object.entries(invoice).filter(([, value]) => value !== '')) as Sent

interface InvoiceEntryFormProps {
  /** To be corrected; without one a new invoice is entered. */
  invoice?: BusinessVatInvoice
  /**
   * When given, it is called at the end instead of emptying the form and going to the list.
   */
  onClose?: () => void
}

export function InvoiceEntryForm({ invoice, onClose }: InvoiceEntryFormProps) {
  const navigate = useNavigate()
  const today = useToday()
  const creating = useCreateBusinessVatInvoice()
  const changing = useChangeBusinessVatInvoice()
  const form = useSavedForm({
    schema: typedOn(today),
    start: invoice ? typedOf(invoice) : { ...emptyForm, issue_date: today },
    // `sent` is what the schema put out, so it has tax and total as well. When only the remarks of
    // an invoice are corrected, `changesIn` leaves out all four amount fields and the stored
    // figures stay untouched.
    save: (sent) =>
      invoice
        ? changing.mutateAsync({ params: { id: invoice.id }, body: changesIn(invoice, sent) })
        : creating.mutateAsync({ body: withoutEmpty(sent) }),
    // By then somebody may be on another page, and stays there.
    onSaved: () => finish({ replace: true }),
  })
  /** The page stays behind its tab, so it must be ready for the next invoice. */
  const finish = ({ replace = false } = {}) => {
    // Both saving and leaving end here. A caller with `onClose` takes over entirely: the form is
    // neither reset nor moved to another page.
    if (onClose) return onClose()
    form.reset({ ...emptyForm, issue_date: today })
    // After a save `replace` is true, so the list takes the form's place in the history and Back
    // does not return to a form already sent.
    void navigate('/invoices', { replace })
  }
  const { control, setValue, isSaving } = form
  const [direction, format, amount, rate, issued] = form.watch([
    'direction',
    'invoice_format',
    'amount_excl_tax',
    'tax_rate',
    'issue_date',
  ])
  // The field can hold an unfinished day while somebody types, so only a real one is passed on.
  const rates = useInvoiceRates(isDay(issued) ? issued : undefined)
  // The first rate in the list serves as the default for its day.
  const [usual] = rates
  // A correction always counts as offered, so opening an old invoice or changing its day never
  // replaces its rate behind the user's back.
  const isOffered = !!invoice || rates.some(({ value }) => value === rate)
  // Suppose the form holds 13 and the chosen day offers 17 and 11: 13 is not among them, so 17 is
  // set. Once it is, `isOffered` turns true and the effect rests. With an empty list there is no
  // `usual`, and the rate stays as it is.
  useEffect(() => {
    // The law has other rates on that day.
    if (!isOffered && usual) setValue('tax_rate', usual.value)
  }, [isOffered, usual, setValue])
  const isDigital = format === 'fully_digital'
  // Serves the label and `maxLength`. That limit caps typing but lets a shorter number through,
  // which leaves the rest to the schema.
  const digits = isDigital ? 20 : 8
  const leave = () => form.leave(finish)
  return (
    <Form {...form}>
      <form noValidate onSubmit={form.submit}>
        <fieldset disabled={isSaving} className="grid min-w-0 gap-3">
          <Card>
            <CardBar
              title={
                <span className="flex items-center gap-1.5">
                  <BackArrow
                    label={invoice ? '返回发票详情' : '返回发票台账'}
                    className="-ml-1.5 size-button-icon-small"
                    onClick={leave}
                  />
                  发票方向
                </span>
              }
              note="选择这是销项发票还是进项发票"
            />
            <DirectionTabs
              value={direction}
              onChange={(chosen) => setValue('direction', chosen, { shouldDirty: true })}
            />
          </Card>
          <Section title="基本信息">
            <ChoiceField control={control} name="invoice_type" label="发票类型" options={InvoiceTypeOptions} />
            <DayField control={control} name="issue_date" label="开票日期" isRequired />
            <ChoiceField
              control={control}
              name="invoice_format"
              label="票据格式"
              isRequired
              options={formats}
              onChosen={() => {
                // A code or number of one format does not fit the other, so both are emptied on a
                // switch. The code's field also disappears for `fully_digital`, and a value left
                // in it would be sent unseen.
                setValue('invoice_code', '')
                setValue('invoice_number', '')
                // The messages belong to the values just removed, and `setValue` does not check
                // again unless told to.
                form.clearErrors(['invoice_code', 'invoice_number'])
              }}
            />
            {!isDigital && (
              <TextField
                control={control}
                name="invoice_code"
                label="发票代码（12位）"
                isRequired
                inputMode="numeric"
                maxLength={12}
                placeholder="012345678901"
              />
            )}
            <TextField
              control={control}
              name="invoice_number"
              label={`发票号码（${digits}位）`}
              isRequired
              inputMode="numeric"
              maxLength={digits}
              placeholder={isDigital ? '24442000000012345678' : '12345678'}
            />
          </Section>
          <Section title="购销双方信息">
            <PartyFields control={control} party="buyer" name="购方" />
            <PartyFields control={control} party="seller" name="销方" />
          </Section>
          <Section title="金额信息" note="输入不含税金额和税率，系统自动计算税额和价税合计">
            <AmountField control={control} name="amount_excl_tax" label="不含税金额" isRequired placeholder="0.00" />
            <ChoiceField
              control={control}
              name="tax_rate"
              label="税率"
              isRequired
              options={withRate(rates, invoice && form.formState.defaultValues?.tax_rate)}
            />
            {invoice && !isRecounted(invoice, { amount_excl_tax: amount || '0', tax_rate: rate }) ? (
              <Amounts tax={invoice.tax_amount} total={invoice.amount_incl_tax} />
            ) : (
              <ComputedAmounts amount={amount} rate={rate} />
            )}
          </Section>
          <Section title="其他信息">
            <LongTextField
              control={control}
              name="remarks"
              label="备注"
              rows={3}
              placeholder="备注信息（可选）"
              className="col-span-full"
            />
          </Section>
          <div className="flex justify-end gap-2">
            <Button type="button" variant="outline" onClick={leave}>
              取消
            </Button>
            <Button type="submit">
              {isSaving && <LoadingIndicator label="正在保存" />}
              {invoice ? '保存更正' : '保存发票记录'}
            </Button>
          </div>
        </fieldset>
      </form>
      {form.question}
    </Form>
  )
}

interface SectionProps {
  title: string
  note?: string
  children: ReactNode
}

/**
 * The grid has two columns from the `sm` width on; a child that needs the whole row asks for it
 * with `col-span-full`.
 */
const Section = ({ title, note, children }: SectionProps) => (
  <Card>
    <CardBar title={title} note={note} />
    <div className="grid gap-4 px-table-cell-x py-4 sm:grid-cols-2">{children}</div>
  </Card>
)

interface DirectionTabsProps {
  value: InvoiceDirection
  onChange: (direction: InvoiceDirection) => void
}

/**
 * Tabs serve here as a choice between two values and have no panels, so `aria-controls` is taken
 * off lest it point at an element that does not exist. The cast holds as long as the triggers
 * carry no values but those of `InvoiceDirection`.
 */
const DirectionTabs = ({ value, onChange }: DirectionTabsProps) => (
  <Tabs value={value} onValueChange={(chosen) => onChange(chosen as InvoiceDirection)} className="px-table-cell-x py-4">
    <TabsList aria-label="发票方向" className="grid w-full grid-cols-1 sm:grid-cols-2">
      <TabsTrigger value="output" aria-controls={undefined}>
        销项发票（我方开具给客户）
      </TabsTrigger>
      <TabsTrigger value="input" aria-controls={undefined}>
        进项发票（供应商开具给我方）
      </TabsTrigger>
    </TabsList>
  </Tabs>
)

interface PartyFieldsProps {
  /**
   * Names both the typed and the put-out shape, because they differ: tax and total exist only in
   * the latter.
   */
  control: Control<TypedInvoice, unknown, z.output<typeof Typed>>
  party: 'buyer' | 'seller'
  name: string
}

/**
 * `party` builds the field names, so 'buyer' gives `buyer_name` and `buyer_tax_number`, while
 * `name` is just the word shown in the labels. Both parties must therefore keep the same set of
 * suffixes in the schema.
 */
const PartyFields = ({ control, party, name }: PartyFieldsProps) => (
  <>
    <h3 className="col-span-full font-medium text-muted-foreground text-sm">{name}信息</h3>
    <TextField
      control={control}
      name={`${party}_name`}
      label={`${name}名称`}
      isRequired
      placeholder={`${name}单位名称`}
      className="col-span-full"
    />
    <TextField control={control} name={`${party}_tax_number`} label={`${name}税号`} placeholder="统一社会信用代码" />
    <TextField control={control} name={`${party}_address`} label={`${name}地址电话`} placeholder="地址 电话" />
    <TextField
      control={control}
      name={`${party}_bank`}
      label={`${name}开户行账号`}
      placeholder="开户行名称 账号"
      className="col-span-full"
    />
  </>
)

/**
 * Used for new invoices and for corrections that change the amount or rate. `vatAmountsOf` runs on
 * every render, even for a blank or half-typed amount, so it must bear such text without throwing.
 * A blank amount leaves both figures empty.
 */
function ComputedAmounts({ amount, rate }: { amount: string; rate: string }) {
  const { tax_amount, amount_incl_tax } = vatAmountsOf(amount, rate)
  return amount.trim() ? <Amounts tax={tax_amount} total={amount_incl_tax} /> : <Amounts />
}

function Amounts({ tax, total }: { tax?: string; total?: string }) {
  // A missing or empty figure stays blank. A zero such as '0.00' is text that is not empty, so it
  // is still formatted and shown.
  const shown = (figure?: string) => (figure ? formatFigure(figure) : '')
  const look = 'bg-muted text-right tabular-nums'
  return (
    <>
      <Field label="税额（自动计算）">
        <Input readOnly className={look} value={shown(tax)} />
      </Field>
      <Field label="价税合计（自动计算）">
        <Input readOnly className={look} value={shown(total)} />
      </Field>
    </>
  )
}
