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
    if (part === 'start' && !opening.startsWith(held.trimStart())) {
      const isThinking = held.trimStart().startsWith(opening)
      part = isThinking ? 'thoughts' : 'answer'
      if (isThinking) held = held.trimStart().slice(opening.length)
    }
    if (part === 'thoughts') {
      const end = held.indexOf(closing)
      const known = end < 0 ? Math.max(held.length - closing.length, 0) : end
      if (known > 0) yield { reasoning: held.slice(0, known) }
      held = held.slice(known)
      if (end >= 0) {
        part = 'answer'
        held = held.slice(closing.length).trimStart()
      }
    }
    if (part === 'answer' && held) {
      yield { text: held }
      held = ''
    }
  }
  if (held) yield part === 'thoughts' ? { reasoning: held } : { text: held }
}
