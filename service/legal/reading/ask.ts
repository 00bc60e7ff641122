import type { ChatModel } from '../../ai/index.ts'

const patience = 170_000

/** All that a model says to a single question. It gets no tools: whatever it reads, it can only answer. */
export async function wordsOf(
  model: ChatModel,
  system: string,
  content: string,
  images: string[] = [],
): Promise<string> {
  const messages = [
    { role: 'system' as const, content: system },
    { role: 'user' as const, content, ...(images.length > 0 && { images }) },
  ]
  let words = ''
  for await (const piece of model({ messages, tools: [], signal: AbortSignal.timeout(patience) })) {
    if ('text' in piece) words += piece.text
  }
  return words
}

const atOnce = 4

/** A long contract means many questions; a few at a time leave the model to others as well. */
export async function askForEach<Asked, Answer>(
  all: readonly Asked[],
  ask: (asked: Asked) => Promise<Answer>,
): Promise<Answer[]> {
  const answers: Answer[] = []
  for (let start = 0; start < all.length; start += atOnce) {
    answers.push(...(await Promise.all(all.slice(start, start + atOnce).map(ask))))
  }
  return answers
}
