import { type Cents, parseAmount, toDecimal } from './money.ts'

const digits = '零一二三四五六七八九'
const units = { 亿: 8, 万: 4, 千: 3, 百: 2, 十: 1 }

/** Those of receipts and everyday speech, and what they stand for. */
const [others, plain] = ['〇两壹贰叁肆伍陆柒捌玖拾佰仟', '零二一二三四五六七八九十百千']
const inPlain = (text: string): string =>
  text.replace(/\s/g, '').replace(new RegExp(`[${others}]`, 'g'), (sign) => plain[others.indexOf(sign)] ?? '')

/** Followed by as many zeros. */
function figureOf(text: string, zeros: number): Cents | undefined {
  const figure = text.length === 1 && digits.includes(text) ? String(digits.indexOf(text)) : text.replaceAll(',', '')
  return /^\d/.test(figure) ? parseAmount(String(Number(`${figure}e${zeros}`))) : undefined
}

/** No amount takes more signs. */
const longest = 40

function worthOf(text: string, zeros = 0): Cents | undefined {
  if (text.length > longest) return undefined
  const [unit, its] = Object.entries(units).find(([sign]) => text.includes(sign)) ?? []
  if (!unit || !its) return figureOf(text, zeros)
  const at = text.indexOf(unit)
  const [many, rest] = [text.slice(0, at), text.slice(at + 1)]
  // 三万五 is 35,000, but 三万零五 is 30,005.
  const isShort = /^[一二三四五六七八九1-9]$/.test(rest)
  const whole = its < 4 ? figureOf(many || (unit === '十' ? '一' : ''), zeros + its) : worthOf(many, zeros + its)
  const more = rest ? worthOf(rest.replace(/^零/, ''), isShort ? zeros + its - 1 : zeros) : 0n
  if (whole === undefined || more === undefined || more >= 100n * 10n ** BigInt(zeros + its)) return undefined
  return whole + more
}

/** How many: "12", "十二", "两". */
export const countOf = (text: string): number => Number(worthOf(inPlain(text)) ?? -100n) / 100

const digit = `[${digits}〇两壹贰叁肆伍陆柒捌玖]`
const number = String.raw`(?:\d[\d,]*(?:\.\d+)?|${digit})`
const unit = '[十百千万亿拾佰仟]'
/** "房租三万一张发票" has one paper. */
const counted = String.raw`[\d.]|,\d|\s?[张笔个条份次天年月日号人台件]`
const composed = new RegExp(
  `(?<![\\d,.月第之]|${digit})(?:${number}\\s?)?${unit}+(?:\\s?零?${number}\\s?${unit}+)*(?:零?${number}(?!${counted}))?` +
    `|(?<!${digit})${digit}(?=\\s?(?:元|圆|块钱))`,
  'g',
)
/** "15块5" is 15.5. */
const unsaidTenths = new RegExp(String.raw`(?<=\d\s?块)(\d|${digit})(?!${counted})(?=[\s,，。;；、]|$)`, 'g')
const coins = new RegExp(
  String.raw`(?<![\d,.])(\d[\d,]*)\s?(?:元|圆|块)\s?(?:(\d|${digit})\s?[角毛])?(?:\s?(\d|${digit})\s?分)?`,
  'g',
)

/**
 * Amounts in words as figures: "3万5千元" becomes "35000元", "一千二百" 1200. What counts or weighs something else, or is
 * only about right, stays as it is.
 */
export const inFigures = (text: string): string =>
  text
    .replace(composed, (written, place: number) => {
      const next = text.slice(place + written.length)
      const isMoney = /[百佰千仟万亿]/.test(written) || /^\s?(?:元|圆|块)|^(?:[\s,，。;；、!！]|$)/.test(next)
      const value = isMoney && !/^[克米瓦多几余来]/.test(next) ? worthOf(inPlain(written)) : undefined
      return value === undefined ? written : toDecimal(value).replace(/\.00$/, '')
    })
    .replace(unsaidTenths, '$1角')
    .replace(coins, (written, yuan: string, tenths?: string, hundredths?: string) =>
      tenths || hundredths ? `${yuan}.${countOf(tenths ?? '零')}${countOf(hundredths ?? '零')}元` : written,
    )
