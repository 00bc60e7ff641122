/*
 * Checks the values typed into a contract template and sets them into its text. `faultsIn` gives
 * the messages for wrong fields, while `contractLines` works with unfinished values too, so that a
 * draft can be shown early. Lines are made of plain strings and of named pieces for values;
 * `textOfLines` joins them and puts a blank where a value is empty.
 */
import { isDay } from '../../dates.ts'
import { parseAmount } from '../../money.ts'
import { type Piece, withClausesCounted, writtenAmount, writtenDay } from '../../paper/words.ts'
import { oneLine } from '../../text.ts'
import type { ContractClause, ContractTemplate, ContractTemplateVariable, ContractValues } from './template.ts'

/**
 * Null, a missing value and a boolean all come out empty, so a required text field that holds
 * `true` counts as not filled in.
 */
const typedText = (value: ContractValues[string] | undefined): string =>
  typeof value === 'boolean' ? '' : oneLine(String(value ?? ''))

function faultOf({ label, type, required, options, most }: ContractTemplateVariable, text: string): string | undefined {
  // An empty optional field ends here, before the checks below could complain about it. A switch
  // is never demanded: unset means off.
  if (!text) return required && type !== 'boolean' ? `请填写${label}` : undefined
  if (options && !options.includes(text)) return `${label}：请从列表中选择`
  if (type === 'date' && !isDay(text)) return `${label}：请选择有效的日期`
  // Other types get 1n so that they pass the two checks for numbers that follow.
  const amount = type === 'number' ? parseAmount(text) : 1n
  if (amount === undefined) return `${label}应为数字，最多两位小数`
  if (amount <= 0n) return `${label}应大于零`
  // The amount is in cents and the limit in whole units: with a limit of 20, "20.01" is 2001n
  // against 2000n. The limit must be a whole number, as `BigInt` throws on a fraction.
  return most !== undefined && amount > BigInt(most) * 100n ? `${label}不能超过 ${most}` : undefined
}

/** Terms run from "begins" to "ends" in every template. */
function orderFault({ variables }: Pick<ContractTemplate, 'variables'>, { begins, ends }: ContractValues): string[] {
  const end = variables.find(({ name }) => name === 'ends')
  // Days written as "2027-01-31" sort as text in the order of the calendar. The same day for both
  // is allowed.
  return end && begins && ends && ends < begins ? [`${end.label}不能早于合同开始的日子`] : []
}

/** One text for each field that is wrong, with the field's label in it. */
export const faultsIn = (template: Pick<ContractTemplate, 'variables'>, values: ContractValues): string[] => [
  ...template.variables.flatMap((variable) => faultOf(variable, typedText(values[variable.name])) ?? []),
  ...orderFault(template, values),
]

/**
 * The lookbehind leaves decimals alone: "1234.5000" becomes "1,234.5000", not "1,234.5,000".
 */
const grouped = (text: string) => text.replace(/\B(?=(\d{3})+(?!\d))(?<!\.\d*)/g, ',')

/** As the paper has it: "2027年1月13日", "1,200". What can't be read yet stands as it was typed. */
function written({ type }: ContractTemplateVariable, text: string, form: string | undefined): string {
  if (type === 'date') return isDay(text) ? writtenDay(text) : text
  const amount = type === 'number' ? parseAmount(text) : undefined
  if (amount === undefined) return text
  return form === 'amount' ? writtenAmount(amount) : grouped(text.replaceAll(',', ''))
}

/**
 * The groups are the name, the form after a colon, and the two texts of a switch. `matchAll`
 * throws without the `g` flag.
 */
const places = /\{\{(\w+)(?::(\w+)|\?([^|}]*)\|([^}]*))?\}\}/g

/** In one pass, so that braces that somebody typed stay text. */
function piecesOf(line: string, { variables }: ContractTemplate, values: ContractValues): Piece[] {
  const pieces: Piece[] = []
  let end = 0
  for (const found of line.matchAll(places)) {
    const [whole, name = '', form, yes, no] = found
    pieces.push(line.slice(end, found.index))
    end = found.index + whole.length
    const variable = variables.find((one) => one.name === name)
    // A mistake in the template, not in the values. A `{{clauses}}` without a line break after it
    // ends here too, since `contractLines` replaces only the one that has it.
    if (!variable) throw new Error(`the template has no variable ${name}`)
    // Only `true` itself picks the first text; null, a missing value or the string "true" picks
    // the second.
    if (variable.type === 'boolean') pieces.push((values[name] === true ? yes : no) ?? '')
    else pieces.push({ name, label: variable.label, value: written(variable, typedText(values[name]), form) })
  }
  // Only empty strings go. A variable without a value stays as a piece, which later becomes the
  // blank.
  return [...pieces, line.slice(end)].filter((piece) => piece !== '')
}

/**
 * Clauses join the template before it is cut into lines, so places in them are filled as well and
 * must name variables of that template.
 */
const added = ({ name, content }: ContractClause) => `## ${name}\n　　${content}\n`

/** The contract line by line, whether all is filled in or not. */
export const contractLines = (
  template: ContractTemplate,
  values: ContractValues,
  clauses: readonly ContractClause[],
): Piece[][] =>
  withClausesCounted(template.content.replace('{{clauses}}\n', () => clauses.map(added).join('')))
    .split('\n')
    .map((line) => piecesOf(line, template, values))

/** To be filled in by hand. */
const blank = '________________'

export const textOfLines = (lines: readonly (readonly Piece[])[]): string =>
  lines
    .map((pieces) => pieces.map((piece) => (typeof piece === 'string' ? piece : piece.value || blank)).join(''))
    .join('\n')
