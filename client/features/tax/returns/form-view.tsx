/*
 * Draws one tax return as a table of line number, name and amount. ReturnFormView puts the heading
 * and the taxpayer's facts on top and makes a FormLine of each line of the form, passing the
 * remaining props through untouched. No state is kept here: typed text leaves through onChange and
 * comes back in entries. The amount cell takes one of three shapes: an input where the form is
 * editable and the line is open, plain text where only the line is closed, and a button that
 * copies where the form is not editable.
 */
import { copyText } from '#client/core/copy-text.ts'
import { theirHint } from '#client/shell/saved-by-others.ts'
import { AmountText } from '#client/ui/amount-cell.tsx'
import { AmountInput } from '#client/ui/amount-input.tsx'
import { cn } from '#client/ui/cn.ts'
import { Table, TableBody, TableCell, TableHead, TableHeader, TableRow } from '#client/ui/table.tsx'
import { formatAmount, formatYuan, toCents } from '#domain/money.ts'
import type { Theirs } from '#domain/seen.ts'
import { lineOf, type TaxFilingFormData } from '#domain/tax/returns/forms.ts'
import type { ReturnForm } from '#domain/tax/returns/kind.ts'
import { isOpenIn, labelOf, type ReturnLine } from '#domain/tax/returns/lines.ts'

/**
 * The three records share one key, the field of a line. A line that is missing from one of them
 * has nothing typed, no colleague's figure to tell of, or no book figure to compare.
 */
interface FormLinesProps {
  data: TaxFilingFormData
  /** What has been typed and not saved yet, by line. */
  entries: Readonly<Record<string, string>>
  /** What others have saved meanwhile in lines that are being typed in. */
  theirs: Theirs
  /** What the books say of corrected lines. */
  bookFigures: Readonly<Record<string, string>>
  /**
   * Takes the field of the line, which is also its key in entries, and not its label or number.
   */
  onChange: (line: string, text: string) => void
  isEditable: boolean
}

/**
 * The texts double as React keys in the heading, so they must differ. Their prefixes see to that
 * even when name and period are both missing and both show a dash.
 */
const taxpayerOf = ({ taxpayer_name, filing_period }: TaxFilingFormData) => [
  `纳税人: ${taxpayer_name || '-'}`,
  `所属期: ${filing_period || '-'}`,
]

interface ReturnFormViewProps extends FormLinesProps {
  /**
   * Its lines are drawn in the order given here and numbered by place from 1, so moving a line
   * renumbers those after it.
   */
  form: ReturnForm
}

/** People copy the figures into the authority's own form, so each line tells its number there too. */
export const ReturnFormView = ({ form, data, ...given }: ReturnFormViewProps) => (
  <section aria-label={form.heading} className="grid min-w-0 gap-2">
    <div className="grid gap-1">
      <h3 className="font-semibold text-sm">{form.heading}</h3>
      <p className="flex flex-wrap gap-x-4 gap-y-0.5 text-muted-foreground text-xs">
        {[...taxpayerOf(data), ...(form.tells ? [form.tells(data)] : [])].map((text) => (
          <span key={text}>{text}</span>
        ))}
      </p>
    </div>
    <Table aria-label={form.heading} className="max-md:min-w-0 max-md:[&_td]:whitespace-normal">
      <TableHeader>
        <TableRow>
          <TableHead className="w-12 max-md:w-8">行次</TableHead>
          <TableHead>
            <span className={nameAndNumber}>
              项目
              <span className="font-normal text-xs max-md:hidden">税局行次</span>
            </span>
          </TableHead>
          <TableHead className="w-44 text-right max-md:w-38">{form.amountHead ?? '金额'}</TableHead>
        </TableRow>
      </TableHeader>
      <TableBody>
        {form.lines.map((line, place) => (
          <FormLine key={line.field} line={line} number={place + 1} data={data} {...given} />
        ))}
      </TableBody>
    </Table>
  </section>
)

/** Beside each other, or one below the other on phones. */
const nameAndNumber = 'flex items-baseline justify-between gap-x-3 max-md:flex-col'

/**
 * By the look of a line, with plain for lines that name none. A due line also gets a larger
 * amount, which FormLine decides apart from these classes.
 */
const looks = { plain: '', strong: 'font-semibold', due: 'bg-muted font-semibold' }

interface FormLineProps extends FormLinesProps {
  line: ReturnLine
  /**
   * Place in this form; the authority's own number is line.official and need not agree with it.
   */
  number: number
}

/**
 * Gives one table row, or two when the line opens a section and its title goes above, hence the
 * fragment.
 */
function FormLine({ line, number, data, entries, theirs, bookFigures, onChange, isEditable }: FormLineProps) {
  const { field, official, section, doubt, look = 'plain' } = line
  const label = labelOf(line, data)
  // The saved figure. In the input, typed text goes before it, and since ?? passes over undefined
  // but not over an empty text, a field that was cleared stays clear instead of jumping back to
  // this.
  const amount = lineOf(data, field)
  const booked = bookFigures[field]
  // Read from the field that the doubt names, and undefined for a line without doubt. The warning
  // needs more than zero: 70.00 is put in place of {} in the doubt's text, while 0.00 shows
  // nothing.
  const doubted = doubt && lineOf(data, doubt.figure)
  return (
    <>
      {section && (
        <TableRow className="bg-muted/40">
          <TableCell colSpan={3} className="font-medium">
            {section}
          </TableCell>
        </TableRow>
      )}
      <TableRow className={looks[look]}>
        <TableCell className="text-muted-foreground tabular-nums">{number}</TableCell>
        <TableCell isRowName>
          <span className={nameAndNumber}>
            <span>
              {label}
              {booked !== undefined && (
                <span className="font-normal text-muted-foreground text-xs max-md:block md:ml-2">
                  账簿 {formatAmount(booked)}
                </span>
              )}
            </span>
            <span className="font-normal text-muted-foreground text-xs tabular-nums">
              <span className="md:sr-only">税局 </span>
              {official}
            </span>
          </span>
          <BookedAndInvoiced data={data} field={field} />
          {field in theirs && (
            <p role="status" className="whitespace-normal font-normal text-warning text-xs">
              {theirHint(theirs, field)}
            </p>
          )}
          {doubted && toCents(doubted) > 0n && (
            <p className="mt-1 whitespace-normal font-normal text-warning text-xs">
              {doubt.text.replace('{}', formatAmount(doubted))}
            </p>
          )}
        </TableCell>
        <TableCell className="text-right">
          {isEditable && isOpenIn(line, data) ? (
            <AmountInput
              aria-label={label}
              className="-my-1 h-7 max-md:my-0 max-md:h-control"
              value={entries[field] ?? amount}
              onChange={(text) => onChange(field, text)}
            />
          ) : isEditable ? (
            <AmountText amount={formatAmount(amount)} className={cn(look === 'due' && 'text-base')} />
          ) : (
            <CopiedAmount label={label} amount={amount} isLarge={look === 'due'} />
          )}
        </TableCell>
      </TableRow>
    </>
  )
}

/** Of output tax: what the books have, and what is only invoiced yet, or was counted with an earlier invoice. */
function BookedAndInvoiced({ data, field }: { data: TaxFilingFormData; field: string }) {
  // The two parts lie in the form data beside the line itself, under its field with _booked and
  // _invoiced added. Unless both are there and the invoiced part is other than zero, there is
  // nothing to explain.
  const [booked, invoiced] = ['booked', 'invoiced'].map((part) => lineOf(data, `${field}_${part}`))
  if (!booked || !invoiced || toCents(invoiced) === 0n) return null
  // The sign picks both the operator and the words: 50.00 gives ＋ and 已开票未入账, while -50.00 gives －
  // and 已随以前月份的发票计算.
  const isEarlier = invoiced.startsWith('-')
  return (
    <p className="whitespace-normal font-normal text-muted-foreground text-xs tabular-nums">
      账簿 {formatAmount(booked)} {isEarlier ? '－' : '＋'}
      {isEarlier ? '已随以前月份的发票计算' : '已开票未入账'} {formatYuan(invoiced)}
    </p>
  )
}

/** Plain digits, which the tax portal takes. */
const CopiedAmount = ({ label, amount, isLarge }: { label: string; amount: string; isLarge: boolean }) => (
  <button
    type="button"
    title="点击复制金额"
    aria-label={`复制${label} ${amount}`}
    className="focus-ring rounded-button underline-offset-4 hover:underline"
    onClick={() => void copyText(amount, `已复制${label}：${amount}`)}
  >
    <AmountText amount={formatAmount(amount)} className={cn(isLarge && 'text-base')} />
  </button>
)
