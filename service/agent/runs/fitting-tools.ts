import type { AgentQuestion } from '#domain/agent/api.ts'
import { type ModelMessage, nameForModel, type ToolCall, type ToolDescription } from '../../ai/index.ts'
import { inSimplified } from '../stand-in/simplified.ts'
import { type AgentTool, schemaOf } from '../tool.ts'
import type { ToolResult } from './answer-parts.ts'
import { isMaterial } from './guarding.ts'
import { openPages } from './open-pages.ts'

const described = new WeakMap<AgentTool, ToolDescription>()

/** Writing out a schema takes long, and a model is told of its tools in each round. */
export function describe(tool: AgentTool): ToolDescription {
  const { name, description } = tool
  const known = described.get(tool) ?? { name, description, parameters: schemaOf(tool) }
  described.set(tool, known)
  return known
}

/** A word in more titles than this, such as "查询", calls for none of them. */
const mostSharing = 12

/** Chinese has no blanks between its words, and most of them have two signs. */
const wordsIn = (text: string): Set<string> =>
  new Set([...text.matchAll(/(?=(\p{Script=Han}{2}))/gu)].map(([, word = '']) => word))

interface Asked {
  question: AgentQuestion
  /** All that a model reads before its first word. */
  messages: readonly ModelMessage[]
}

/** The newest of what the person has written: an answer to our question goes on with the one before. */
const recent = 3

function fitting(all: readonly AgentTool[], { question, messages }: Asked): AgentTool[] {
  const contentOf = (wanted: ModelMessage['role']) =>
    messages.filter((one) => one.role === wanted && !isMaterial(one)).map(({ content }) => content)
  const said = inSimplified(contentOf('user').slice(-recent).join('\n'))
  // Skills name the tools that they need.
  const instructions = contentOf('system').join('\n')
  const titles = new Map(all.map((tool) => [tool, wordsIn(tool.title)]))
  const asked = wordsIn(said)
  const isTelling = (word: string) =>
    asked.has(word) && [...titles.values()].filter((words) => words.has(word)).length <= mostSharing
  const { front, others } = openPages(question)
  const onPages = new Set(
    [front, ...others].flatMap((page) => [...(page?.capabilities ?? []), ...(page?.actions ?? [])]),
  )
  return all.filter(
    (tool) =>
      tool.isBasic ||
      onPages.has(tool.name) ||
      instructions.includes(tool.name) ||
      [...(titles.get(tool) ?? [])].some(isTelling),
  )
}

const moreTools = 'more_tools'

/**
 * All tools together would cost more than the rest of a question. So a model is told of those that fit it, and by name
 * of the others, which it can ask for.
 */
export class FittingTools {
  #told: readonly AgentTool[]

  /** Where nobody says what was asked, all of them fit. */
  constructor(
    readonly all: readonly AgentTool[],
    asked?: Asked,
  ) {
    this.#told = asked ? fitting(all, asked) : all
  }

  get descriptions(): ToolDescription[] {
    const others = this.all.filter((tool) => !this.#told.includes(tool))
    const told = this.#told.map(describe)
    if (others.length === 0) return told
    const names = others.map(({ name, title }) => `${nameForModel(name)}：${title}`)
    const description = `还有以下工具。需要其中的工具时先调用本工具，随后即可使用；在说做不到之前先看这里。\n${names.join('\n')}`
    const parameters = {
      type: 'object',
      properties: { names: { type: 'array', items: { type: 'string' } } },
      required: ['names'],
    }
    return [...told, { name: moreTools, description, parameters }]
  }

  /** Where that is what a call asks for. */
  answerTo({ name, arguments: given }: ToolCall): ToolResult | undefined {
    if (name !== moreTools) return undefined
    const found = this.all.filter(
      (tool) => given.includes(`"${nameForModel(tool.name)}"`) || given.includes(`"${tool.name}"`),
    )
    this.#told = this.all.filter((tool) => this.#told.includes(tool) || found.includes(tool))
    const text = found.length > 0 ? `现在可以使用：${found.map(({ title }) => title).join('、')}。` : '没有这些工具。'
    return { content: text, text }
  }
}
