/** A character's width as a share of the font's size. */
export type CharacterWidth = (character: string) => number

export const millimetresOfPoint = 0.3528

const opening = '（〔【《〈「『“‘([{¥￥$'
const closing = String.raw`，。、；：？！）〕】》〉」』”’…—·,.;:?!)\]}%％‰℃`
/** What no line's end may part: a word or an amount, or else one character, with the punctuation around it. */
const pieces = new RegExp(String.raw`\s+|[${opening}]*(?:[\p{Script=Latin}\p{Nd}_@&+/#'.,:-]+|.)[${closing}]*`, 'gsu')

export const widthOfText = (text: string, widthOf: CharacterWidth): number =>
  [...text].reduce((sum, character) => sum + widthOf(character), 0)

/** A paragraph in lines no wider than `width` millimetres. None begins with a comma or ends with an opening bracket. */
export function linesOf(text: string, size: number, width: number, widthOf: CharacterWidth): string[] {
  const room = width / (size * millimetresOfPoint)
  const lines: string[] = []
  let line = ''
  let used = 0
  const add = (piece: string) => {
    const isSpace = !piece.trim()
    const needed = widthOfText(piece, widthOf)
    if (line && !isSpace && used + needed > room) {
      lines.push(line.trimEnd())
      line = ''
      used = 0
    }
    // Blanks count where a paragraph is indented by them, not where a line goes on.
    if (isSpace && !line && lines.length > 0) return
    line += piece
    used += needed
  }
  for (const piece of text.match(pieces) ?? []) {
    const isTooLong = widthOfText(piece, widthOf) > room
    for (const part of isTooLong ? piece : [piece]) add(part)
  }
  return [...lines, line.trimEnd()]
}
