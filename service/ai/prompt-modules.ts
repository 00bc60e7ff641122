import { asc, desc, eq } from 'drizzle-orm'
import type { Db } from '../core/database/database.ts'
import type { ModelMessage } from './asking/chat-model.ts'
import { promptModules } from './tables.ts'

/** The operators' modules for a question: core ones always, others where it holds a keyword. */
async function modulesFor(db: Db, question: string): Promise<string[]> {
  const active = await db
    .select()
    .from(promptModules)
    .where(eq(promptModules.isActive, true))
    .orderBy(desc(promptModules.priority), asc(promptModules.id))
  const asked = question.toLowerCase()
  return active
    .filter(({ isCore, keywords }) => isCore || keywords.some((word) => asked.includes(word.toLowerCase())))
    .map(({ content }) => content)
}

/** Adds what operators say to our own instructions, which hold the answer's form and the guard against hidden orders. */
export async function withOperatorsWords(
  db: Db,
  messages: readonly ModelMessage[],
  systemPrompt: string | null,
): Promise<ModelMessage[]> {
  const question = messages.findLast(({ role }) => role === 'user')?.content ?? ''
  const words = [systemPrompt, ...(await modulesFor(db, question))].filter(Boolean)
  if (words.length === 0) return [...messages]
  const [first, ...others] = messages
  const own = first?.role === 'system' ? first : undefined
  const content = [own?.content, ...words].filter(Boolean).join('\n\n')
  return [{ role: 'system', content }, ...(own ? others : messages)]
}
