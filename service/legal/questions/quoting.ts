/** How documents are named: 《劳动合同法》, 第十九条, 人社部发〔2025〕2号, and addresses. */
const quotes =
  /《[^《》]*(?:法|典|条例|规定|办法|解释|通知|决定|意见|指引|公告|细则|准则)[^《》]*》|第[零〇一二三四五六七八九十百千\d]+条|〔\d{4}〕\s*\d+\s*号|公告\s*\d{4}\s*年第?\s*\d+\s*号|https?:\/\/[^\s)）]+/g

const plainly = (text: string): string => text.replace(/中华人民共和国|\s/g, '')

/** Whether a text names no law, article or address that its sources don't name. */
export function quotesOnly(text: string, sources: readonly string[]): boolean {
  const known = plainly(sources.join('\n'))
  return (text.match(quotes) ?? []).every((quote) => known.includes(plainly(quote)))
}
