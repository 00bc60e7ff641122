/** Spreadsheet programs would run a cell that begins like a formula, Chinese ones also in wide signs. */
export const guardCsvCell = (text: string): string => (/^[=+\-@\t\r\n＝＋－＠]/.test(text) ? `\t${text}` : text)

/** By which spreadsheet programs know that a file is in UTF-8. */
export const csvMark = '\uFEFF'

const isNumber = (text: string): boolean => /^-?\d+(\.\d+)?$/.test(text)

function csvCell(value: string | number | null): string {
  const plain = String(value ?? '')
  const text = isNumber(plain) ? plain : guardCsvCell(plain)
  return /[",\n\r]/.test(text) ? `"${text.replaceAll('"', '""')}"` : text
}

export const csvLine = (cells: readonly (string | number | null)[]): string => `${cells.map(csvCell).join(',')}\r\n`

const quotedCell = (text: string): string => `"${guardCsvCell(text).replaceAll('"', '""')}"`

/** Every cell below the heading in quotes, so that spreadsheet programs leave numbers and days of people as they are. */
export const quotedCsv = ([heading = [], ...rows]: readonly (readonly string[])[], lineEnd = '\r\n'): string =>
  [heading.join(','), ...rows.map((cells) => cells.map(quotedCell).join(','))].join(lineEnd)
