import { z } from 'zod'
import type { AgentQuestion } from '#domain/agent/api.ts'
import { beginningOf, oneLine } from '#domain/text.ts'
import { tokensIn } from '../conversations/statistics.ts'
import { pageMark } from '../stand-in/facts.ts'

const Line = z.string().transform((text) => beginningOf(oneLine(text), 200))
const Lines = z.array(Line).catch([])

/** What a client tells of a page is a hint: whatever isn't as expected is missing. */
const Page = z.object({
  routeKey: Line.catch(''),
  tabId: Line.optional().catch(undefined),
  title: Line.catch(''),
  pathname: Line.catch(''),
  resourceId: Line.catch(''),
  params: z.record(Line, Line).catch({}),
  selection: Lines,
  capabilities: Lines,
  actions: Lines,
  pageSnapshot: z
    .object({ text: z.string().catch(''), controls: z.array(z.object({ label: Line })).catch([]) })
    .catch({ text: '', controls: [] }),
})
type Page = z.output<typeof Page>

const isShared = ({ page_context: page, context_envelope: envelope }: AgentQuestion): boolean =>
  envelope ? envelope.enabled_slots.includes('page') : !!page

/** Clients tell of open pages even where the person has switched that off: then nothing of it is kept. */
export const withoutHiddenPages = (question: AgentQuestion): AgentQuestion =>
  isShared(question)
    ? question
    : {
        ...question,
        page_context: null,
        runtime_context: question.runtime_context && {
          ...question.runtime_context,
          page_context: null,
          page_contexts: [],
        },
      }

/** The page in front, if any, and those in other tabs. */
export function openPages({ page_context: given, runtime_context: context }: AgentQuestion): {
  front: Page | undefined
  others: Page[]
} {
  const all = z.array(Page).catch([]).parse(context?.page_contexts)
  // On its own page the assistant is told of the tabs alone, the active one first.
  const front = given ? Page.parse(given) : all[0]
  const isFront = ({ tabId, pathname }: Page) => (tabId ? tabId === front?.tabId : pathname === front?.pathname)
  return { front, others: all.filter((page) => !isFront(page)) }
}

const usualBudget = 6000

/** Told as material. The text comes right below the title, where the rules without a model look for it. */
export function pageNotes(question: AgentQuestion): string {
  const { front, others } = openPages(question)
  if (!front) return ''
  const { title, routeKey, pathname, resourceId, params, selection, pageSnapshot } = front
  const told = [
    ['地址', pathname],
    [
      '参数',
      Object.entries(params)
        .map((pair) => pair.join('='))
        .join('，'),
    ],
    ['所示记录', resourceId],
    ['选中的记录', selection.join('，')],
    ['按钮和字段', pageSnapshot.controls.map(({ label }) => label).join('、')],
    [
      '其他标签页',
      others
        .slice(0, 20)
        .map((page) => `${page.title || page.routeKey}（${page.pathname}）`)
        .join('、'),
    ],
  ].flatMap(([label, value]) => (value ? `${label}：${value}` : []))
  const notes = told.join('\n')
  const budget = Math.min(question.context_profile?.maxTokens ?? usualBudget, usualBudget) - tokensIn(notes)
  return [pageMark + (title || routeKey), within(oneLine(pageSnapshot.text), budget), notes].join('\n')
}

/** As much of a text as takes so many tokens. */
const within = (text: string, tokens: number): string => {
  const share = Math.max(0, tokens) / Math.max(1, tokensIn(text))
  return share >= 1 ? text : beginningOf(text, Math.floor(text.length * share))
}
