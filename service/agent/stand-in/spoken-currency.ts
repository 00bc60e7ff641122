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

/** The Chinese comma parts amounts ("打车 30，100 元停车费"), unless thousands are all that follows: "3，500 元". */
const chineseThousands = /(?<![\d.,，])(\d{1,3})，(?=\d{3}(?:\.\d+)?\s?[元块圆]?(?:[，。;、!\n]|$))/g

/** Leaves a comma inside of figures only where it holds thousands together, not in "¥3000,1张". */
export const withPartedFigures = (text: string): string =>
  text
    .split('，')
    .map((part) => part.normalize('NFKC'))
    .join('，')
    .replace(chineseThousands, '$1,')
    .replace(/，(?=\d)/g, ', ')
    .replaceAll('，', ',')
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
