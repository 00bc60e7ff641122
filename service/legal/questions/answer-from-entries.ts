/*
 * Builds an answer by quoting knowledge entries as they are, without a model. A message with
 * several questions is split and each part looked up through the `find` that the caller passes;
 * answers come first, gaps after. Otherwise the best entry already found for the whole message is
 * told, and an empty text says that there is none.
 */
import { speaksOf } from '#domain/legal/questions/asked.ts'
import { questionsIn } from '#domain/legal/questions/messages.ts'
import type { Found } from './search.ts'

interface EntriesAnswer {
  text: string
  used: Found[]
  /** Something else was asked as well, of which no entry speaks. */
  isPartial: boolean
}

const told = ({ item }: Found) => `知识库中与此最接近的问题是“${item.question}”\n\n${item.answer}`
const entryOf = ({ item }: Found) => `${item.question}\n${item.answer}`

/** Which entry answers which of several questions; one may answer others as well. */
async function findEach(questions: readonly string[], find: (question: string) => Promise<Found[]>) {
  const answered = new Map<string, Found>()
  const isTold = (question: string) => [...answered.values()].some((found) => speaksOf(entryOf(found), question))
  const open: string[] = []
  for (const question of questions) {
    if (isTold(question)) continue
    const [best] = await find(question)
    // Where the best entry was already taken for another question, this one is neither answered
    // again nor left open.
    if (!best) open.push(question)
    else if (![...answered.values()].some(({ item }) => item.id === best.item.id)) answered.set(question, best)
  }
  // A question left open early may be covered by an entry accepted later, so the open ones are
  // checked once more.
  return { answered, open: open.filter((question) => !isTold(question)) }
}

function tellEach(answered: ReadonlyMap<string, Found>, open: readonly string[]): EntriesAnswer {
  const answers = [...answered].map(([question, found]) => `**${question}**\n\n${told(found)}`)
  const gaps = open.map(
    (question) => `**${question}**\n\n知识库中没有找到足够可靠的依据，因此不作具体判断。可以换一种说法单独再问。`,
  )
  return { text: [...answers, ...gaps].join('\n\n'), used: [...answered.values()], isPartial: open.length > 0 }
}

/** Entries as they stand, each under its own question: whoever asked sees whether it is theirs. */
export async function answerFromEntries(
  message: string,
  found: readonly Found[],
  find: (question: string) => Promise<Found[]>,
): Promise<EntriesAnswer> {
  const questions = questionsIn(message)
  if (questions.length > 1) {
    const { answered, open } = await findEach(questions, find)
    // Two questions covered by one entry give 1 + 0, which makes no list: the entry found for the
    // whole message is then told without headings.
    if (answered.size > 0 && answered.size + open.length > 1) return tellEach(answered, open)
  }
  const [best] = found
  return best ? { text: told(best), used: [best], isPartial: false } : { text: '', used: [], isPartial: false }
}
