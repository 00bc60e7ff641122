import type { ModelMessage } from '../../ai/index.ts'
import type { ChatModule } from '../chat-module.ts'
import type { Composing } from '../composing.ts'
import { fileMark } from '../conversations/attachments.ts'
import { factsMark, pageMark } from '../stand-in/facts.ts'
import type { ToolResult } from './answer-parts.ts'

const materials = [factsMark, pageMark, fileMark]

/** What came with a question, in nobody's words. */
export const isMaterial = ({ content }: ModelMessage): boolean => materials.some((mark) => content.startsWith(mark))

const doubt = '\n\n请查证：'

/** What somebody has typed proves nothing, nor does an answer that was in doubt itself. */
const isProof = (message: ModelMessage): boolean =>
  message.role === 'user' ? isMaterial(message) : !message.content.includes(doubt)

/** Holds what a model says to what a module vouches for, where it speaks of the module's subject. */
export class Guarding {
  readonly #opening: readonly ModelMessage[]

  constructor(
    readonly module: ChatModule & Required<Pick<ChatModule, 'guard' | 'compose'>>,
    opening: readonly ModelMessage[],
    /** The question itself is the module's. */
    readonly isAsked: boolean,
  ) {
    this.#opening = [...opening]
  }

  readonly #isOwn = ({ reply }: ToolResult): boolean => reply !== undefined && this.module.hasPartIn?.(reply) === true

  /** While the answer is on the module's subject, nobody hears a word of it before it has been checked. */
  isOnSubject = (results: readonly ToolResult[]): boolean => this.isAsked || results.some(this.#isOwn)

  /** The answer as it may stand, with what it rests on. */
  async check(
    text: string,
    results: readonly ToolResult[],
    composing: Omit<Composing, 'messages' | 'model'>,
  ): Promise<{ text: string; results: readonly ToolResult[] }> {
    const { guard, compose } = this.module
    const others = results.filter((one) => !this.#isOwn(one))
    const read = [...this.#opening.filter(isProof), ...others].map(({ content }) => content)
    const question = this.#opening.at(-1)?.content ?? ''
    if (!this.isOnSubject(results)) {
      const doubts = guard.doubtsIn(text, [...read, question])
      return { text: doubts.length > 0 ? `${text}${doubt}${doubts.join('、')} 未经知识库核对。` : text, results }
    }
    const found = results.filter(this.#isOwn).map(({ content }) => content)
    const reply = await guard.vouch({ ...composing, text, question, found, read })
    if (reply) return { text, results: [...results, { content: '', text: '', reply }] }
    const composed = await compose({ ...composing, messages: this.#opening, model: undefined })
    const { intent, ...rest } = composed.reply
    return {
      text: [...others, composed].map((one) => one.text).join('\n\n'),
      // Beside it may stand what the model has proposed.
      results: [...others, { content: '', text: composed.text, reply: others.length > 0 ? rest : composed.reply }],
    }
  }
}
