import { type Cents, toDecimal } from '../../money.ts'
import type { Option } from '../../options.ts'
import type { WithheldKind } from '../kinds.ts'

interface IncomeOption extends Option {
  /** In a list, where the whole label is long. */
  short?: string
}

export interface IncomeField {
  name: string
  label: string
  type:
    | 'text'
    | 'long'
    | 'idNumber'
    | 'amount'
    | 'number'
    | 'count'
    | 'day'
    | 'month'
    | 'year'
    | 'choice'
    | 'employee'
    | 'person'
    | 'switch'
  isRequired?: boolean
  /** Said when an entry is made, and not changed afterwards. */
  isFixed?: boolean
  /** Follows from what the list shows, so nobody types it. */
  isGiven?: boolean
  /** The list says it already. */
  isHidden?: boolean
  isWide?: boolean
  options?: readonly IncomeOption[]
  /** What it begins with; days and months begin with the present one. */
  start?: string
  placeholder?: string
  hint?: string
  longest?: number
  /** Where only some entries have it. */
  isAskedOf?: (entry: IncomeValues) => boolean
  /** Under which its meaning depends on the entry. */
  labelFor?: (entry: IncomeValues) => string
}

/** What an entry says, as text; an empty one says nothing. Only a switch is true or false. */
export type IncomeValues = Readonly<Record<string, string | boolean>>

type ValueOf<Field> = Field extends { type: 'switch' } ? boolean : string
type EntryOf<Fields extends readonly IncomeField[]> = {
  readonly [Field in Fields[number] as Field['name']]: ValueOf<Field>
}

export interface Figures {
  /** What is declared as income. */
  gross: Cents
  taxable: Cents
  tax: Cents
  net: Cents
  /** What else the register tells of the tax, amounts as decimal text. */
  details?: Readonly<Record<string, string>>
}

/** An entry of the same person and tax year whose tax has been worked out before. */
export interface Earlier<Entry = IncomeValues> {
  entry: Entry
  month: string
  figures: Figures
}

export interface IncomeColumn {
  title: string
  name: string
  type?: 'amount' | 'idNumber' | 'choice' | 'rate' | 'years' | 'count'
  /** Where there is little room, columns give way in this order; those without a number stay. */
  yields?: number
}

/** The payload's names of what all registers keep. */
interface IncomeNames {
  payee: string
  day: string
  gross: string
  taxable: string
  tax: string
  net: string
}
const usualNames: IncomeNames = {
  payee: 'payee_name',
  day: 'payment_date',
  gross: 'gross_amount',
  taxable: 'taxable_income',
  tax: 'withholding_tax',
  net: 'net_payment',
}

export type IncomeFilter = 'period' | 'recent_period' | 'year' | 'deduction_year' | 'employee_id'

/** A line of a preview or a question: what it is called, and what the entry says under that name. */
export type EntryLine = readonly [label: string, name: string]

/** What people see before they post, where that is more than a name. */
interface Posting {
  title: string
  facts: readonly EntryLine[]
  voucher: readonly EntryLine[]
  /** The day of payment is known only now. */
  asksForDay?: boolean
}

interface Texts {
  title: string
  /** How the tax is worked out. */
  hint?: string
  /** What an entry is called: "分红". */
  entry: string
  add: string
  newTitle: string
  /** Below the note that there is nothing. */
  about?: string
  /** Without it, drafts are deleted and made anew. */
  editTitle?: string
  created: string
  posted: string
  removed: string
  /** Of the filing's workbook, before month or year. */
  exportName: string
  /** Without it, nothing is imported. */
  importTitle?: string
}

/** Its entries as a file that can be filled in and imported again. */
interface IncomeFile {
  name: string
  /** The fields that it has, in its order. */
  fields: readonly string[]
  /** As a list of its own, or as what is filed in place of a workbook. */
  leavesAs?: 'list' | 'filing'
}

export interface IncomeRegister {
  kind: WithheldKind
  /** Below `/api/`. */
  path: string
  /** Under which an answer holds the entries. */
  rows: string
  /** Whose permissions open it. */
  rights: 'staff' | 'classified' | 'deduction'
  names: IncomeNames
  filters: readonly IncomeFilter[]
  /** Where its kind holds several types, the one that it shows. */
  type?: string
  fields: readonly IncomeField[]
  columns: readonly IncomeColumn[]
  texts: Texts
  file?: IncomeFile
  /** Shown while an entry is typed. */
  preview?: readonly EntryLine[]
  /** Where the tax of some entries can't be told before they are saved. */
  hasPreview?: (entry: IncomeValues) => boolean
  posting?: Posting
  /** What somebody was paid earlier in the year decides the tax, as a limit or by adding up. */
  isByYear?: boolean
  /** Counts in the year in which the employee's wages are taxed. */
  isInWages?: boolean
  /** What can be done with several at once. */
  batch?: 'delete' | 'post and delete'
  /** Of one employee at a time. */
  needsEmployee?: boolean
  /** Plain figures, where most registers write amounts with their sign. */
  hasPlainAmounts?: boolean
  /** What is wrong with fields that are right by themselves: the field, and what to do. */
  faultIn?: (entry: IncomeValues) => readonly [name: string, fault: string] | undefined
  /** The tax of an entry, after what the same person got earlier in the year. */
  assess: (entry: IncomeValues, month: string, earlier: readonly Earlier[]) => Figures
}

type Definition<Fields extends readonly IncomeField[]> = Omit<
  IncomeRegister,
  'names' | 'fields' | 'faultIn' | 'assess'
> & {
  names?: Partial<IncomeNames>
  fields: Fields
  faultIn?: (entry: EntryOf<Fields>) => ReturnType<NonNullable<IncomeRegister['faultIn']>>
  assess: (entry: EntryOf<Fields>, month: string, earlier: readonly Earlier<EntryOf<Fields>>[]) => Figures
}

/** Figures under the names that an entry has for them, as decimal text. */
export const namedFigures = ({ names }: IncomeRegister, figures: Figures): Record<string, string> => ({
  ...figures.details,
  [names.gross]: toDecimal(figures.gross),
  [names.taxable]: toDecimal(figures.taxable),
  [names.tax]: toDecimal(figures.tax),
  [names.net]: toDecimal(figures.net),
})

/** Checks that the tax is worked out from fields that there are. */
export const incomeRegister = <const Fields extends readonly IncomeField[]>(
  definition: Definition<Fields>,
): IncomeRegister => ({
  ...(definition as unknown as IncomeRegister),
  names: { ...usualNames, ...definition.names },
})

export const idNumberField = {
  name: 'id_card_no',
  label: '身份证号',
  type: 'idNumber',
  placeholder: '选填',
  longest: 18,
} as const satisfies IncomeField

export const remarkField = {
  name: 'remark',
  label: '备注',
  type: 'text',
  placeholder: '可选',
  longest: 500,
  isWide: true,
} as const satisfies IncomeField

export const longRemarkField = (placeholder: string) => ({ ...remarkField, type: 'long', placeholder }) as const

export const employeeField = {
  name: 'employee_id',
  label: '员工',
  type: 'employee',
  placeholder: '选择员工',
  isRequired: true,
} as const satisfies IncomeField
