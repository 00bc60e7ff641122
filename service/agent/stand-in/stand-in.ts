import type { AgentQuestion } from '#domain/agent/api.ts'
import type { ChatModel, ModelMessage, ModelRequest, ToolCall } from '../../ai/index.ts'
import type { Contents, ElectronicInvoice } from '../../file-formats/index.ts'
import type { ChatModule } from '../chat-module.ts'
import { draftIn, draftMark, type NotedVoucher } from './draft-notes.ts'
import { type Facts, factsMark, pageMark } from './facts.ts'
import { inBookCurrency } from './spoken-currency.ts'
import { dayIn, daysIn, periodIn } from './spoken-days.ts'
import {
  expenseFor,
  isAnswer,
  isConsent,
  isOrder,
  isQuery,
  isRevision,
  piecesIn,
  revised,
  spelledOut,
  unfinished,
  vouchersIn,
} from './spoken-vouchers.ts'
import { areaReadingFor, pageFor } from './stand-in-areas.ts'
import { aboutFiles, fileIn, invoicesIn, inWords, otherAmountThan, unreadIn, voucherOf } from './stand-in-files.ts'

/** Begins each of its answers, so that nobody takes it for a model. */
const introduction = '（尚未配置 AI 模型，以下由内置规则助手回答。）\n\n'
const asking = '请补充'

/** Understands the commonest requests by rules, through the same tools that a model gets. */
export const standIn: ChatModel = async function* answer(request) {
  const last = request.messages.at(-1)
  if (last?.role === 'tool') return yield { text: last.content }
  const said = answerTo(request)
  if (typeof said === 'string') yield { text: introduction + said }
  else {
    yield { text: introduction + unreadIn(filesIn(request.messages)) }
    yield { call: said }
  }
}

/** A module says what is missing, and the way by hand, unless it has rules of its own. */
export const withoutModel = (
  { withoutModel: told }: ChatModule,
  question: AgentQuestion,
  sent: readonly Contents[],
): ChatModel =>
  async function* answer({ messages }) {
    const last = messages.at(-1)
    if (last?.role === 'tool') return yield { text: last.content }
    const ruled = typeof told === 'function' ? told(question, sent) : told
    if (typeof ruled === 'string') yield { text: `（尚未配置 AI 模型。）\n\n${ruled}` }
    else yield { call: { id: 'rule', name: ruled.tool, arguments: JSON.stringify(ruled.input) } }
  }

function answerTo({ messages, tools }: ModelRequest): ToolCall | string {
  const question = inBookCurrency(textOf(messages.at(-1)), factsIn(messages).currency)
  const call = (name: string, given: object, what: string): ToolCall | string =>
    tools.some((tool) => tool.name === name)
      ? { id: `rule-${messages.length}`, name, arguments: JSON.stringify(given) }
      : `您的角色没有${what}的权限，请联系管理员。`
  const files = filesIn(messages)
  const invoices = invoicesIn(files)
  const drafts = invoices.length > 0 ? draftFrom(invoices, question, messages) : draftsFrom(question, messages)
  if (typeof drafts === 'string') return drafts
  if (drafts) {
    const told = invoices.map(inWords).join('\n')
    if (factsIn(messages).mode === 'ask') return [told, otherMode].filter(Boolean).join('\n\n')
    return call(...proposalOf(drafts), '记账')
  }
  if (files.length > 0) return aboutFiles(files)
  if (/页面|这里|本页/.test(question)) return pageIn(messages)
  if (/(帮我|请|执行|进行|去).{0,8}(结账|关账)/.test(question) && !/反结账/.test(question) && !isQuery(question)) {
    return factsIn(messages).mode === 'ask' ? otherMode : call('accounting_periods.close', {}, '结账')
  }
  const reading = readingFor(question, factsIn(messages))
  if (reading) return call(...reading)
  return (
    pageFor(question) ??
    [
      '我可以查询科目余额和明细、凭证、会计期间、利润和财务比率、银行流水、发票、纳税申报表和报销单，也可以把一句话变成凭证方案，例如“支付办公费 300 元”。',
      '图片识别、法律和税务判断需要配置 AI 模型，目前请在相应页面手工处理。',
    ].join('\n')
  )
}

/** The tool that knows what is asked, and the right that it takes in words. */
function readingFor(question: string, facts: Facts): [tool: string, given: object, act: string] | undefined {
  const { today } = facts
  const report = reportTools.find(([words]) => words.test(question))
  if (report) return [report[1], { period: periodIn(question, today) }, '查看报表']
  const area = areaReadingFor(question, facts)
  if (area) return area
  const days = daysIn(question, today)
  const account =
    /明细|流水/.test(question) && (/\d{4}(\.\d{2})*(?!\s*年)/.exec(question)?.[0] ?? question.replace(besides, ''))
  if (account) return ['ledger.query_account_detail', { account, ...days }, '查看账簿']
  if (/期间|结账|关账/.test(question)) return ['accounting_periods.query', {}, '查看会计期间']
  const search = /[一-鿿]-\d{6}-\d+/.exec(question)?.[0]
  if (search || /凭证|审核|草稿/.test(question)) {
    const status = /待审|审核/.test(question) ? 'pending_review' : /草稿/.test(question) ? 'draft' : undefined
    return ['journal_entries.query', search ? { search } : { status, ...days }, '查看凭证']
  }
  // Accounts know no names; the page of partners does.
  if (question.includes('欠')) return undefined
  if (/余额|多少钱|存款|现金|应收|应付|科目/.test(question)) {
    return ['accounts.query', { search: /银行|存款|现金|应收|应付|税|工资|库存/.exec(question)?.[0] }, '查看科目']
  }
  return undefined
}

/** What a question about an account says besides its name. */
const besides =
  /请|帮我|给我|我要|查询|查看|查|看|一下|(?:\d{4}年)?\d{1,2}月(?:\d{1,2}[日号])?|本月|这个月|当月|上个?月|今天|昨天|的|明细账?|流水账?|有哪些|[,。?!\s]/g

const reportTools = [
  [/比率|财务分析|负债率|净利率|毛利率|ROE/i, 'reports.financial_ratios'],
  [/^(?!.*(明细|科目|余额)).*(利润|盈利|赚|亏|收入.*多少|多少收入)/, 'reports.financial_ratios'],
  [/导出.*报表|报表.*导出/, 'reports.prepare_export'],
  [/账.*异常|异常.*账|试算/, 'reports.review_anomalies'],
] as const

const otherMode = '当前是“询问”方式，只能查询。请把工作方式切换到“规划”或“执行”后再发送，我会准备好方案供您确认。'

const toConfirm = '助手不会替您确认。请核对上面的方案，然后点击“确认记账”；方案已过期或被取代时，请回复“重新生成”。'

/** Rules read sentences. Whole documents would hold up everybody else. */
const longest = 2000

const textOf = (message: ModelMessage | undefined): string =>
  (message?.content ?? '').slice(0, longest).normalize('NFKC')

const marks = [factsMark, pageMark, draftMark]

/** What was asked together with the answers to our own questions about it. */
const requestIn = (messages: readonly ModelMessage[]): string =>
  matter(messages)
    .filter((message) => !marks.some((mark) => message.content.startsWith(mark)) && !fileIn(message))
    .map(textOf)
    .join(' ')

const filesIn = (messages: readonly ModelMessage[]) => matter(messages).flatMap((message) => fileIn(message) ?? [])

/** What the person has sent for the matter at hand. */
function matter(messages: readonly ModelMessage[]): ModelMessage[] {
  const last = messages.findLastIndex(({ role, content }) => role === 'assistant' && !content.includes(asking))
  return messages.slice(last + 1).filter(({ role }) => role === 'user')
}

/** The desktop tells none where a question needs none. */
const factsIn = ([, told]: readonly ModelMessage[]): Facts =>
  told?.content.startsWith(factsMark)
    ? JSON.parse(told.content.slice(factsMark.length))
    : { company: '', isGeneralTaxpayer: false, today: '', currency: 'CNY', mode: 'ask' }

interface Drafts {
  draftSessionId?: string
  vouchers: (Omit<NotedVoucher, 'id' | 'lines'> & { id?: string; lines: object[] })[]
}

/** What the invoices at hand say, unless they are only asked about. */
function draftFrom(
  invoices: readonly ElectronicInvoice[],
  question: string,
  messages: readonly ModelMessage[],
): Drafts | string {
  if (isQuery(question)) return invoices.map(inWords).join('\n')
  const { today, currency, ...company } = factsIn(messages)
  const words = inBookCurrency(requestIn(messages), currency)
  const entry = voucherOf(invoices, { ...company, words, expenseFor })
  const lacking = typeof entry === 'string' ? entry : otherAmountThan(invoices, words)
  if (typeof entry === 'string' || lacking) return `${asking}：${lacking}`
  const { issueDate, ...rest } = entry
  const attachmentCount = piecesIn(words)
  const entryDate = dayIn(words, today) ?? issueDate
  return { vouchers: [{ ...rest, entryDate, ...(attachmentCount !== undefined && { attachmentCount }) }] }
}

/** New vouchers, or those of an earlier answer as they stand after what was said now. */
function draftsFrom(question: string, messages: readonly ModelMessage[]): Drafts | string | undefined {
  const { today } = factsIn(messages)
  const earlier = draftIn(messages)
  const said = spelledOut(question, earlier?.vouchers ?? [])
  if (earlier && (isRevision(said) || isAnswer(said, earlier.vouchers, today))) {
    const vouchers = revised(earlier.vouchers, said, today)
    return typeof vouchers === 'string' ? vouchers : { ...earlier, vouchers }
  }
  const left = unfinished(earlier?.vouchers ?? [])
  const isReady = left.length === 0 && earlier?.vouchers.some(({ entryNumber }) => !entryNumber)
  if (isReady && isConsent(said)) return toConfirm
  if (!isOrder(said)) return undefined
  const vouchers = vouchersIn(said, today)
  // Nobody has dropped what was asked about a moment ago.
  const isOpen = messages.findLast(({ role }) => role === 'assistant')?.content.includes(asking)
  return isOpen && left.length > 0 ? { ...earlier, vouchers: [...left, ...vouchers] } : { vouchers }
}

function proposalOf({ draftSessionId, vouchers }: Drafts): [name: string, given: object] {
  const items = vouchers.map(({ id, entryNumber: _, ...input }) => ({ ...(id && { sourceEntryIds: [id] }), input }))
  const [{ input, ...ids } = { input: {} }] = items
  return items.length === 1
    ? ['propose_journal_entry', { draftSessionId, ...ids, ...input }]
    : ['propose_journal_entry_batch', { draftSessionId, items }]
}

function pageIn(messages: readonly ModelMessage[]): string {
  const page = messages.findLast(({ content }) => content.startsWith(pageMark))?.content
  if (!page) return '没有附带页面内容。请在需要说明的页面上打开助手后再问。'
  const [title = '', text = ''] = page.slice(pageMark.length).split('\n')
  return `您正在查看“${title}”。页面上的内容：${text.slice(0, 300)}`
}
