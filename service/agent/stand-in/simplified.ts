import { Converter } from 'opencc-js/t2cn'

const convert = Converter({ from: 'hk', to: 'cn' })

/** What people in Hong Kong and Macau write, as rules and the knowledge base have it. */
export const inSimplified = (text: string): string => convert(text).replaceAll('合约', '合同')

/** A part of the converted text as it was typed: records have the characters of whoever entered them. */
export function asTyped(part: string, typed: string): string {
  if (typed.includes(part)) return part
  for (let start = 0; start + part.length <= typed.length; start++) {
    const written = typed.slice(start, start + part.length)
    if (inSimplified(written) === part) return written
  }
  return part
}
