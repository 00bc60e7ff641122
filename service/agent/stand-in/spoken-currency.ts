import { inFigures } from '#domain/numerals.ts'

/** As people write the currencies in which books are kept. */
const names: Record<string, string> = {
  CNY: '¥|人民币|RMB|CNY',
  HKD: String.raw`HK\$|HKD|港[币元]|(?<![A-Z])\$`,
  MOP: String.raw`MOP\$?|澳门[币元]`,
  USD: String.raw`US\$|USD|美[元金]|(?<![A-Z])\$`,
}

export const currencies = `(?:${Object.values(names).join('|')}|欧元|日元|英镑|澳[元币]|[$€£]|EUR|GBP|JPY)`

const amount = String.raw`(\d(?:,?\d)*(?:\.\d+)?)(?![\d.]|\s*[多几余])\s*(?:元|块|圆)?`

/** A comma holds thousands together, and parts all else: "¥3000,1张". The one of Chinese texts always parts. */
export const withPartedFigures = (text: string): string =>
  text
    .replace(/，(?=[\d０-９])/g, '， ')
    .normalize('NFKC')
    .replace(/\d[\d,]*\d/g, (figures) =>
      /^\d{1,3}(?:,\d{3})*$/.test(figures) ? figures : figures.replaceAll(',', ', '),
    )

/** Amounts in the currency of the books are plain ones; the others keep theirs, since nobody has said what they are worth. */
export function inBookCurrency(text: string, currency: string): string {
  const own = `(?:${names[currency] ?? currency})`
  if (!new RegExp(own, 'i').test(text)) return text
  return inFigures(text)
    .replace(new RegExp(String.raw`${own}\s*${amount}`, 'gi'), '$1元')
    .replace(new RegExp(String.raw`${amount}\s*${own}`, 'gi'), '$1元')
}
