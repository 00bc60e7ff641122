const hidden = '…'

/** In this order: an address or a company's name is gone before its digits could tear it apart. */
const telling = [
  /[^\s@]+@[^\s@]+/g,
  /[\p{L}()（）]+?(?:公司|集团|商行|事务所|合作社|工作室|经营部)/gu,
  /(?:\p{Lu}[\p{L}&.'-]*\s+)+(?:Ltd|Limited|Inc|LLC|Corp|Co)\b\.?/gu,
  /[零〇一二两三四五六七八九十百千万亿壹贰叁肆伍陆柒捌玖拾佰仟]+(?=[元圆块])/g,
  /[\p{Script=Latin}\p{N}_#/.,:-]*\p{N}[\p{Script=Latin}\p{N}_#/.,:-]*/gu,
]

/** Hides the names given, and whatever looks like an amount, a number, an address or the name of a company. */
export function anonymise(text: string, names: readonly string[]): string {
  const known = names
    .toSorted((one, other) => other.length - one.length)
    .map((name) => new RegExp(name.replace(/[\\^$.*+?()[\]{}|]/g, '\\$&'), 'gi'))
  return [...known, ...telling]
    .reduce((left, pattern) => left.replace(pattern, hidden), text)
    .replace(/…[…\s]*…/g, hidden)
}
