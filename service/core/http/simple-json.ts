/** Parsing takes any depth, but whoever copies or stores such a value runs out of stack. */
const deepest = 100
/** An import of ten thousand rows has as many. */
const mostValues = 150_000
/** Different ones: each of them costs as much as fifty values under a name that has come before. */
const mostNames = 2000

const [quote, backslash, colon, comma] = [34, 92, 58, 44]
const isOpening = (sign: number): boolean => sign === 123 || sign === 91
const isClosing = (sign: number): boolean => sign === 125 || sign === 93

/** Where the text that begins at `start` ends. */
function endOfText(json: string, start: number): number {
  for (let end = json.indexOf('"', start + 1); end > 0; end = json.indexOf('"', end + 1)) {
    let before = end
    while (json.charCodeAt(before - 1) === backslash) before--
    if ((end - before) % 2 === 0) return end
  }
  return json.length
}

/** Whether it can be parsed in a moment, which its length alone doesn't tell. */
export function isSimpleJson(json: string): boolean {
  const names = new Set<string>()
  let [depth, values, text] = [0, 1, '']
  for (let at = 0; at < json.length; at++) {
    const sign = json.charCodeAt(at)
    if (sign === quote) {
      const end = endOfText(json, at)
      text = json.slice(at, end)
      at = end
    } else if (sign === colon) names.add(text)
    else if (sign === comma) values++
    else if (isOpening(sign)) {
      values++
      depth++
    } else if (isClosing(sign)) depth--
    if (depth > deepest || values > mostValues || names.size > mostNames) return false
  }
  return true
}
