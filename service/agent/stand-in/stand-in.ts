/*
 * Answers a chat request by rules in place of a model, yielding text and at most one tool call.
 * standIn hands the conversation to answerTo, where meantBy lets every tool listen to the question
 * and picks the one that leaves the fewest characters unexplained. What follows depends on that
 * tool: it speaks itself, is called, or is held back because words are left or the mode only
 * allows asking. Nothing is remembered between requests: facts, drafts, files and the matter at
 * hand are read from the messages each time, found by marks at their start or by fixed phrases in
 * earlier answers.
 */
import type { AgentQuestion } from '#domain/agent/api.ts'
import { objectiveIn } from '#domain/agent/conversations/goal-continuation.ts'
import { continueWorkflow, switchWorkflow } from '#domain/agent/conversations/page-sentences.ts'
import { formFactsIn } from '#domain/agent/drafts/form-sentences.ts'
import type { ChatModel, ModelMessage, ModelRequest, ToolCall } from '../../ai/index.ts'
import type { Whose } from '../../core/fair-turns.ts'
import type { Contents } from '../../file-formats/index.ts'
import type { ChatModule } from '../chat-module.ts'
import { offerMode } from '../plans/offer-mode.ts'
import type { AgentTool, Toolbox } from '../tool.ts'
import { draftMark, draftsIn } from './draft-notes.ts'
import { type Facts, factsMark, pageMark } from './facts.ts'
import { isQuery, Sentence } from './sentence.ts'
import { inSimplified } from './simplified.ts'
import { inBookCurrency, withPartedFigures } from './spoken-currency.ts'
import { aboutFiles, fileIn, invoicesIn, inWords, unreadIn } from './stand-in-files.ts'
import type { Heard, Said } from './understanding.ts'

/** Begins each of its answers, so that nobody takes it for a model. */
const introduction = '（尚未配置 AI 模型，以下由内置规则助手回答。）\n\n'
/**
 * An answer with this phrase keeps the matter open: matter() and isAwaited look for it in the
 * conversation, so questions to the person have to contain it.
 */
const asking = '请补充'

/** Understands the commonest requests by rules, through the same tools that a model gets. */
export const standIn = ({ tools }: Toolbox): ChatModel =>
  async function* answer(request) {
    const last = request.messages.at(-1)
    // After a call the tool's result comes back as the last message and is the whole answer.
    // Without this it would be read as a new question.
    if (last?.role === 'tool') return yield { text: last.content }
    const { text = '', call, readsFiles } = answerTo([...tools.values()], request)
    // That files stay unread is worth saying only when something is called, and not when the tool
    // has taken them into account itself.
    yield { text: introduction + (call && !readsFiles ? unreadIn(filesIn(request.messages)) : '') + text }
    if (call) yield { call }
  }

/** A module says what is missing, and the way by hand, unless it has rules of its own. */
export const withoutModel = (
  { withoutModel: told = '' }: ChatModule,
  question: AgentQuestion,
  sent: readonly Contents[],
  whose: Whose,
): ChatModel =>
  async function* answer({ messages }) {
    const last = messages.at(-1)
    if (last?.role === 'tool') return yield { text: last.content }
    // A module gives either a fixed text or a function that decides from the question and the
    // files. A string is spoken; anything else names a tool and its input.
    const ruled = typeof told === 'function' ? await told(question, sent, whose) : told
    if (typeof ruled === 'string') yield { text: `（尚未配置 AI 模型。）\n\n${ruled}` }
    else yield { call: { id: 'rule', name: ruled.tool, arguments: JSON.stringify(ruled.input) } }
  }

/** No tool makes something of every word, unless it takes a word for a name. */
export function isBeyondRules({ tools }: Toolbox, messages: readonly ModelMessage[]): boolean {
  const question = inBookCurrency(askedIn(messages), factsIn(messages).currency)
  if (filesIn(messages).length > 0) return false
  const meant = meantBy([...tools.values()], question, messages)
  if (!meant) return true
  // A tool that answers in words or asks about the rest itself has the matter in hand. Otherwise
  // leftover words or a guessed name mean that the rules don't suffice.
  return typeof meant.heard !== 'string' && !meant.heard.isOpen && (meant.left.length > 0 || meant.isGuess)
}

interface Answer {
  text?: string
  call?: ToolCall
  readsFiles?: boolean | undefined
}

function answerTo(all: readonly AgentTool[], { messages, tools }: ModelRequest): Answer {
  const facts = factsIn(messages)
  const { mode, currency } = facts
  const question = inBookCurrency(askedIn(messages), currency)
  // If a new question was interrupted by asking which voucher to go on with, the switch isn't
  // answered here: the tools hear it together with that question, passed as interrupting.
  if (isSwitch(question) && !interruptingIn(messages)) return { text: newMatter }
  const files = filesIn(messages)
  const invoices = invoicesIn(files)
  if (invoices.length > 0 && isQuery(question)) return { text: invoices.map(inWords).join('\n') }
  // The tools are searched in full but called only if the request offers them, so a sentence that
  // is understood yet not permitted gets a refusal naming the tool's title.
  const callOf = ({ name, title }: Pick<AgentTool, 'name' | 'title'>, input: object): Answer =>
    tools.some((tool) => tool.name === name)
      ? { call: { id: `rule-${messages.length}`, name, arguments: JSON.stringify(input) } }
      : { text: `您的角色没有“${title}”的权限，请联系管理员。` }
  const understood = meantBy(all, question, messages)
  const isUnclear = !understood || (understood.tool.risk === 'read' && understood.left.length > 0)
  // A second hearing with isByHand set takes place only when the first found nothing, or found a
  // reading tool with words left over, and no files were sent. If it brings nothing either, the
  // first meaning stands.
  const meant = (isUnclear && files.length === 0 && meantBy(all, question, messages, true)) || understood
  // Files and the page come in only where no writing tool was meant, so “支付办公费 300 元” sent with a
  // file still leads to a voucher.
  if (!meant || meant.tool.risk === 'read') {
    if (files.length > 0) return { text: aboutFiles(files) }
    if (/页面|这里|本页/.test(question)) return { text: pageIn(messages) }
  }
  if (!meant) return { text: question === continueWorkflow ? nothingOpen : abilitiesFor(facts) }
  const { tool, heard, left } = meant
  if (typeof heard === 'string') return { text: heard }
  const unread = left.length > 0 ? `没有看懂${left.map((stretch) => `“${stretch}”`).join('、')}` : ''
  // Leftover words stop the call, for they might change its sense: “银行存款 500 元” leaves “500 元”,
  // and no balance is looked up. Where heard.isOpen is set the tool goes on, as it asks about the
  // rest itself.
  if (unread && !heard.isOpen) return { text: `${unread}，所以没有${tool.title}。请换一种说法，或去掉这部分再发送。` }
  // Comes after the check for leftovers, so a change of mode is offered only for something that
  // could then be done.
  if (tool.risk !== 'read' && mode === 'ask') {
    const told = invoices.map((invoice) => `${inWords(invoice)}\n\n`)
    // The call is spread last: if it turns into a refusal, that text replaces the one before it.
    // The same holds for the note below.
    return { text: told.join(''), ...callOf(offerMode, {}) }
  }
  const { input, note, readsFiles } = heard
  return { ...(note && { text: `${note}\n\n` }), ...callOf(tool, input), readsFiles }
}

interface Meaning {
  tool: AgentTool
  heard: Heard | string
  left: readonly string[]
  /** It searches by a name that may be none. */
  isGuess: boolean
}

/** Of all tools that hear something in the sentence, the first of those that understand most of it. */
function meantBy(
  all: readonly AgentTool[],
  question: string,
  messages: readonly ModelMessage[],
  isByHand = false,
): Meaning | undefined {
  const facts = factsIn(messages)
  // All that tools may need beside the sentence, the same for each of them. It is gathered once,
  // before the loop.
  const context: Omit<Said, 'sentence'> = {
    facts,
    matter: inBookCurrency(requestIn(messages), facts.currency),
    drafts: draftsIn(sinceSwitch(messages)),
    isAwaited: messages.findLast(({ role }) => role === 'assistant')?.content.includes(asking) === true,
    told: toldSinceDraft(messages),
    interrupting: inBookCurrency(interruptingIn(messages), facts.currency),
    invoices: invoicesIn(filesIn(messages)),
    form: formFactsIn(messages.at(-1)?.content ?? ''),
    isByHand,
  }
  const meanings = all.flatMap((tool): Meaning[] => {
    // Each tool gets a sentence of its own, so what one has understood doesn't count for the next.
    // It also gets the text as typed, before it is put into simplified characters.
    const sentence = new Sentence(question, facts.today, typedIn(messages.at(-1)))
    const heard = tool.asked?.({ ...context, sentence })
    // Has to be read after asked() has run. For tools that change something, denied parts count as
    // not understood too, which keeps them from acting on a negated sentence.
    const left = tool.risk === 'read' ? sentence.left : [...sentence.left, ...sentence.denied]
    return heard ? [{ tool, heard, left, isGuess: sentence.hasGuessed }] : []
  })
  const lengthOf = ({ left }: Meaning): number => left.join('').length
  const guessOf = ({ isGuess }: Meaning): number => Number(isGuess)
  // Characters are counted, not stretches: “500 元” weighs 5. At equal length a meaning without a
  // guess wins, and after that the tool that comes first, since sorting is stable. With no meaning
  // at all the result is undefined.
  return meanings.sort((one, other) => lengthOf(one) - lengthOf(other) || guessOf(one) - guessOf(other))[0]
}

const newMatter = '好的，之前没有完成的内容先放下，不会记账。请说明新的业务，例如“支付办公费 300 元”。'
const nothingOpen = '当前没有进行中的流程。请直接说明要处理的业务，例如“支付办公费 300 元”。'

/** By the page's button, or in a word. */
const isSwitch = (text: string): boolean => text === switchWorkflow || /^切换[^,，。]{0,6}$/.test(text.trim())

/** What was put aside is no longer gone on with. */
const sinceSwitch = (messages: readonly ModelMessage[]): readonly ModelMessage[] =>
  messages.slice(messages.findLastIndex(({ role, content }) => role === 'user' && isSwitch(content)) + 1)

/** Ends the question with which voucher to go on. */
export const choosing = '请选择继续还是切换。'

/** What was typed before we asked that, and waits for the choice. */
function interruptingIn(messages: readonly ModelMessage[]): string {
  const last = messages.findLastIndex(({ role }) => role === 'assistant')
  // Also covers a conversation without any answer yet, where the index is -1 and no message is
  // found.
  if (!messages[last]?.content.includes(choosing)) return ''
  return textOf(messages.slice(0, last).findLast((message) => isTyped(message)))
}

const toldSinceDraft = (messages: readonly ModelMessage[]): string =>
  messages
    .slice(messages.findLastIndex(({ content }) => content.startsWith(draftMark)) + 1)
    .map(({ role, content }) => (role === 'assistant' ? content : ''))
    .join('\n')

/**
 * Outside the mainland both pieces are empty, so the sentences close up without the subjects that
 * exist only there.
 */
function abilitiesFor({ jurisdiction }: Facts): string {
  const [ofMainland, example] =
    jurisdiction === 'CN' ? ['发票、纳税申报表、报税更正任务、', '，例如“试用期最长多久”'] : ['', '']
  return [
    `我可以查询科目余额和明细、往来欠款、凭证、会计期间、利润和财务比率、银行流水、${ofMainland}合同和报销单，也可以把一句话变成凭证方案，例如“支付办公费 300 元”，或提交草稿凭证审核。`,
    `法律、税务和劳动方面的常见问题按知识库回答${example}。图片识别和其他判断需要配置 AI 模型，目前请在相应页面手工处理。`,
  ].join('\n')
}

/** Rules read sentences. Whole documents would hold up everybody else. */
const longest = 2000

/** What a goal sends by itself asks for the goal. */
const askedIn = (messages: readonly ModelMessage[]): string => {
  // Where the last message carries a goal, its objective takes the place of the content; any other
  // message is read as it stands.
  const last = messages.at(-1)
  const content = objectiveIn(last?.content ?? '')
  return textOf(last && content ? { ...last, content } : last)
}

/**
 * Cut before anything else is done, so the length also bounds the work of the steps that follow.
 * No message gives an empty text.
 */
const typedIn = (message: ModelMessage | undefined): string =>
  withPartedFigures((message?.content ?? '').slice(0, longest))

const textOf = (message: ModelMessage | undefined): string => inSimplified(typedIn(message))

/**
 * Facts, page and drafts travel as user messages too, so the role alone doesn't show what a person
 * typed.
 */
const marks = [factsMark, pageMark, draftMark]
const isTyped = (message: ModelMessage): boolean =>
  message.role === 'user' && !marks.some((mark) => message.content.startsWith(mark)) && !fileIn(message)

/** What was asked together with the answers to our own questions about it. */
const requestIn = (messages: readonly ModelMessage[]): string => matter(messages).filter(isTyped).map(textOf).join(' ')

const filesIn = (messages: readonly ModelMessage[]) => matter(messages).flatMap((message) => fileIn(message) ?? [])

/** What the person has sent for the matter at hand. */
function matter(messages: readonly ModelMessage[]): ModelMessage[] {
  // The last answer that asked for nothing closes the matter before it. After “支付房租 3000 元”, an
  // answer with 请补充 and then “今天”, both user messages belong together and requestIn joins them
  // into one request.
  const last = messages.findLastIndex(({ role, content }) => role === 'assistant' && !content.includes(asking))
  return messages.slice(last + 1).filter(({ role }) => role === 'user')
}

/** The desktop tells none where a question needs none. */
const factsIn = ([, told]: readonly ModelMessage[]): Facts =>
  told?.content.startsWith(factsMark)
    ? JSON.parse(told.content.slice(factsMark.length))
    : { company: '', jurisdiction: 'CN', isGeneralTaxpayer: false, today: '', currency: 'CNY', mode: 'ask' }

function pageIn(messages: readonly ModelMessage[]): string {
  // The latest page counts, as the person may have moved on since the first question.
  const page = messages.findLast(({ content }) => content.startsWith(pageMark))?.content
  if (!page) return '没有附带页面内容。请在需要说明的页面上打开助手后再问。'
  // The first line is the title and the second the text, of which at most 300 characters are
  // repeated.
  const [title = '', text = ''] = page.slice(pageMark.length).split('\n')
  return `您正在查看“${title}”。页面上的内容：${text.slice(0, 300)}`
}
