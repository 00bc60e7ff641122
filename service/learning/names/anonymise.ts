import { plainName } from '#domain/text.ts'

const hidden = '…'

const numerals = '零〇一二两三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖拾佰仟'
/** After which a single numeral is one: 三月, but 三方. */
export const units = '元圆块角年月日号季期笔件份张个名人位台套批箱吨米天周折倍'

/**
 * In this order: an address or a company's name is gone before its digits could tear it apart. Each looks only so far, or
 * a text without any gap would hold up the service.
 */
const telling = [
  /[^\s@]{1,254}@[^\s@]+/g,
  // What stands before "给" is the business: 支付布置费给某公司.
  /(?<=[给向])[\p{L}()（）]{1,80}?(?:公司|集团|商行|事务所|合作社|工作室|经营部)/gu,
  /[\p{L}()（）]{1,80}?(?:公司|集团|商行|事务所|合作社|工作室|经营部)/gu,
  /(?:\p{Lu}[\p{L}&.'-]{0,40}\s+){1,12}(?:Ltd|Limited|Inc|LLC|Corp|Co)\b\.?/gu,
  new RegExp(`[${numerals}]{2,}|(?<=[第之])[${numerals}]|[${numerals}](?=[${units}])`, 'g'),
  /(?<![\p{Script=Latin}\p{N}_#/.,:-])[\p{Script=Latin}\p{N}_#/.,:-]*\p{N}[\p{Script=Latin}\p{N}_#/.,:-]*/gu,
]

const alike: Readonly<Record<string, string>> = { '(': '[(（]', ')': '[)）]' }

/** However it is written: with blanks between its letters, or with brackets of another width. */
const patternOf = (name: string): RegExp => {
  const signs = [...plainName(name)].map((sign) => alike[sign] ?? sign.replace(/[\\^$.*+?[\]{}|]/, '\\$&'))
  return new RegExp(signs.join('\\s*'), 'giu')
}

/** Hides the names given, and whatever looks like an amount, a number, an address or the name of a company. */
export function anonymise(text: string, names: readonly string[]): string {
  const known = names.toSorted((one, other) => other.length - one.length).map(patternOf)
  return [...known, ...telling]
    .reduce((left, pattern) => left.replace(pattern, hidden), text)
    .replace(/…[…\s]*…/g, hidden)
}
