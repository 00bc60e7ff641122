import { countOf, inFigures } from '#domain/numerals.ts'
import { type Side, sideNames } from '../../reading/roles.ts'

const sign = '[零一二三四五六七八九十百两壹贰叁肆伍陆柒捌玖拾佰〇]'
/** Begins where no other sign stands before it, or a row of them would be tried from each anew. */
const numeral = `(?<!${sign})${sign}+`
const parts = { 百: 100, 千: 1000, 万: 10_000 } as const
const percent = (figure: string, of: keyof typeof parts) => {
  const count = /^[\d.]+$/.test(figure) ? Number(figure) : countOf(figure)
  return `${Number(((count * 100) / parts[of]).toPrecision(6))}%`
}

/**
 * A sentence as rules read it: who is 甲方 and who 乙方, all numbers in figures, shares in percent. People are shown the
 * words of the contract instead.
 */
export function inPlainWords(sentence: string, names: ReadonlyMap<string, Side>): string {
  let text = sentence.normalize('NFKC').replace(/\s/g, '').replaceAll('(', '（').replaceAll(')', '）')
  for (const [name, side] of names) text = text.replaceAll(name, sideNames[side])
  return inFigures(
    text
      .replace(/([百千万])分之([\d.]+|[零一二三四五六七八九十百两]+)/g, (_, of, figure) => percent(figure, of))
      .replace(/(?<![\d.])([\d.]+)‰/g, (_, figure) => percent(figure, '千'))
      // "三十（30）日"
      .replace(new RegExp(`${numeral}（(\\d+)）`, 'g'), '$1')
      .replace(new RegExp(`(${numeral})(?=个?(?:工作日|自然日|日|天|月|年|倍|小时))`, 'g'), (written) =>
        String(countOf(written)),
      ),
  )
}

/** Each with its end, as it stands in the contract. A heading is none. */
export function sentencesOf(text: string): string[] {
  const [first = '', ...others] = text.split('\n')
  const isHeading = others.length > 0 && first.length < 24 && !/[。；;：:，]/.test(first)
  return (isHeading ? others : [first, ...others])
    .flatMap((paragraph) => paragraph.match(/[^。；;]+[。；;]?["”』」]?/g) ?? [])
    .map((sentence) => sentence.trim())
    .filter(Boolean)
}
