/** As much of a text as has room. Cut anywhere, it could end with half an emoji, which neither databases nor models take. */
export const beginningOf = (text: string, longest: number): string =>
  text.slice(0, longest).replace(/[\uD800-\uDBFF]$/, '')

/** As databases take it: without zero bytes, and with a sign in place of half an emoji. */
export const storable = (text: string): string => text.replaceAll('\0', '').toWellFormed()

/** Copied text may consist of signs that no screen shows. */
export const hasVisibleSigns = (text: string): boolean => /[^\p{C}\p{Z}]/u.test(text)

/** Without line breaks and signs that turn the order of others, by which a text could pass for something beside it. */
export const oneLine = (text: string): string => text.replace(/[\s\p{Cc}\p{Bidi_Control}]+/gu, ' ').trim()

/** A company's name as it is compared: 禾木（杭州） and 禾木 (杭州) are one. The database says the same by its own `plainName`. */
export const plainName = (name: string): string => name.normalize('NFKC').replace(/\s/g, '')

/** Each two neighbouring signs of a text: texts that share many of them are alike. */
export function pairsOf(text: string): Set<string> {
  const signs = [...plainName(text)]
  return new Set(signs.slice(1).map((sign, place) => `${signs[place]}${sign}`))
}

/** Also what only looks like one: mail programs turn `example.com` into a link by themselves. */
export const holdsWebAddress = (text: string): boolean =>
  /:\/\/|[\p{L}\d][.。｡](?:\p{L}{2}|xn--)|\d+(?:\.\d+){3}/iu.test(text.normalize('NFKC'))
