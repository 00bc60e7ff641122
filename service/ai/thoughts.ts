import type { ModelPiece } from './chat-model.ts'

const opening = '<think>'
const closing = '</think>'

/** Some models think aloud at the beginning of their answer; a person shall read only what they concluded. */
export async function* withThoughtsApart(pieces: AsyncIterable<ModelPiece>): AsyncIterable<ModelPiece> {
  let part: 'start' | 'thoughts' | 'answer' = 'start'
  // What may turn out to be the beginning of a mark.
  let held = ''
  for await (const piece of pieces) {
    if (part === 'answer' || !('text' in piece)) {
      yield piece
      continue
    }
    held += piece.text
    if (part === 'start') {
      const begun = held.trimStart()
      if (opening.startsWith(begun)) continue
      part = begun.startsWith(opening) ? 'thoughts' : 'answer'
      if (part === 'answer') {
        yield { text: held }
        held = ''
        continue
      }
      held = begun.slice(opening.length)
    }
    const end = held.indexOf(closing)
    const known = end < 0 ? held.length - closing.length : end
    if (known > 0) yield { reasoning: held.slice(0, known) }
    held = held.slice(Math.max(known, 0))
    if (end < 0) continue
    part = 'answer'
    const answer = held.slice(closing.length).trimStart()
    if (answer) yield { text: answer }
    held = ''
  }
  if (held) yield part === 'thoughts' ? { reasoning: held } : { text: held }
}
