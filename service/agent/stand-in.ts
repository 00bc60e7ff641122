/*
 * Plays the part of a chat model with regular expressions. `answerTo` gathers what the person has
 * sent for the matter at hand and tries invoices, bookings, other files and plain questions in
 * this order; it returns a text or one tool call. Nothing is remembered between turns: a reply
 * that contains `asking` keeps the matter open, and the next request is read together with the
 * earlier ones. What a tool returns is passed on as it stands.
 */
import { addDays, type Day, isDay } from '#domain/dates.ts'
import type { ChatModel, ModelMessage, ModelRequest, ToolCall } from '../ai/index.ts'
import { pageMark } from './prompt.ts'
import { aboutFiles, entryOf, fileIn, inWords } from './stand-in-files.ts'

/** Begins each of its answers, so that nobody takes it for a model. */
const introduction = '（尚未配置 AI 模型，以下由内置规则助手回答。）\n\n'
/**
 * Used twice: it opens a reply that lacks facts, and `matter` recognises such replies by it. A
 * settled reply that contained it would keep its matter open.
 */
const asking = '请补充：'

/**
 * Both sides are account codes. `expenseFor` also uses this list and takes a debit that begins
 * with 56 for an expense.
 */
interface Booking {
  pattern: RegExp
  debit: string
  credit: string
}

/** Of the usual payments and receipts, the accounts of the default chart. The first that fits counts. */
const bookings: Booking[] = [
  { pattern: /提现|取现|备用金/, debit: '1001', credit: '1002' },
  { pattern: /存现|现金存入|存入银行/, debit: '1002', credit: '1001' },
  { pattern: /投资款|注资|实收资本/, debit: '1002', credit: '3001' },
  { pattern: /收到.*(货款|回款|欠款|账款)|收回/, debit: '1002', credit: '1122' },
  { pattern: /(支付|付|还).*(货款|欠款|账款|采购款)/, debit: '2202', credit: '1002' },
  { pattern: /工资|薪资|薪酬/, debit: '2211', credit: '1002' },
  { pattern: /(缴纳|缴|交|支付).*税/, debit: '2221', credit: '1002' },
  { pattern: /手续费|利息/, debit: '5603', credit: '1002' },
  { pattern: /广告|推广|快递|运费|物流|展会|样品/, debit: '5601', credit: '1002' },
  {
    pattern: /办公|房租|租金|水费|电费|水电|物业|差旅|招待|餐费|交通|打车|话费|通讯|网络|维修|培训|会议|保险|咨询|审计/,
    debit: '5602',
    credit: '1002',
  },
]

/** Understands the commonest requests by rules, through the same tools that a model gets. */
export const standIn: ChatModel = async function* answer(request) {
  const last = request.messages.at(-1)
  // Ends the exchange after one call, without reading the tool's text as a new question.
  if (last?.role === 'tool') return yield { text: last.content }
  const said = answerTo(request)
  if (typeof said === 'string') yield { text: introduction + said }
  else {
    // This text lacks `asking`, so as a message in later requests it closes the matter.
    yield { text: introduction }
    yield { call: said }
  }
}

function answerTo({ messages, tools }: ModelRequest): ToolCall | string {
  // Only the last message, whereas `request` below joins all those of the matter. After "支付办公费 300
  // 元" and then "今天，无附件", the booking is found in the first and the date in the second.
  const question = textOf(messages.at(-1))
  // Only tools that the request offers are called; for the rest the person hears that their role
  // lacks the right.
  const call = (name: string, given: object, what: string): ToolCall | string =>
    tools.some((tool) => tool.name === name)
      ? { id: `rule-${messages.length}`, name, arguments: JSON.stringify(given) }
      : `您的角色没有${what}的权限，请联系管理员。`
  const request = requestIn(messages)
  const files = filesIn(messages)
  const invoices = files.flatMap(({ invoice }) => invoice ?? [])
  const canPropose = tools.some(({ name }) => name === 'propose_journal_entry')
  if (invoices.length > 0) {
    const told = invoices.map(inWords).join('\n')
    if (isQuery(question)) return told
    if (!canPropose) return `${told}\n\n${otherMode}`
    const entry = entryOf(invoices, { ...companyIn(messages), words: request, expenseFor })
    if (typeof entry === 'string') return asking + entry
    const { issueDate, ...rest } = entry
    // What the person says goes before the invoice's own date. Likewise a stated number of
    // attachments goes before the number of files, even when it is 0.
    const entryDate = dayIn(request, todayIn(messages)) ?? issueDate
    const attachmentCount = attachmentsIn(request) ?? files.length
    return call('propose_journal_entry', { ...rest, entryDate, attachmentCount }, '记账')
  }
  const booking = bookings.find(({ pattern }) => pattern.test(request))
  // The subject alone isn't enough: "办公费" without a verb such as 支付 falls through to the questions
  // below.
  if (booking && isOrder(request)) {
    if (!canPropose) return otherMode
    const known = { today: todayIn(messages), papers: files.length }
    return entryFrom(request, booking, known, (given) => call('propose_journal_entry', given, '记账'))
  }
  // Reached only when no file held an invoice and the words gave no booking.
  if (files.length > 0) return aboutFiles(files)
  if (/页面|这里|本页/.test(question)) return pageIn(messages)
  if (/期间|结账|关账/.test(question)) return call('accounting_periods.query', {}, '查看会计期间')
  if (/凭证|审核|草稿/.test(question)) {
    // 审核 is asked before 草稿, so a question with both looks for `pending_review`. An undefined
    // status disappears in `JSON.stringify`, and the query goes out without one.
    const status = /待审|审核/.test(question) ? 'pending_review' : /草稿/.test(question) ? 'draft' : undefined
    return call('journal_entries.query', { status }, '查看凭证')
  }
  if (/余额|多少钱|存款|现金|应收|应付|科目/.test(question)) {
    // The term that stands first in the question is searched for: "应收和银行余额" looks for 应收. With
    // none of them `search` is left out.
    const search = /银行|存款|现金|应收|应付|税|工资|库存/.exec(question)?.[0]
    return call('accounts.query', { search }, '查看科目')
  }
  return [
    '我可以查询科目余额、凭证和会计期间，也可以把一句话变成凭证方案，例如“支付办公费 300 元”。',
    '图片识别、法律和税务判断需要配置 AI 模型，目前请在相应页面手工处理。',
  ].join('\n')
}

const otherMode = '当前是“询问”方式，只能查询。请把工作方式切换到“规划”或“执行”后再发送，我会准备好凭证方案供您确认。'

/**
 * Brings full-width digits and punctuation to their plain forms, on which the patterns for amounts
 * and the splitting into clauses rely.
 */
const textOf = (message: ModelMessage | undefined): string => (message?.content ?? '').normalize('NFKC')

/** What was asked together with the answers to our own questions about it. */
const requestIn = (messages: readonly ModelMessage[]): string =>
  matter(messages)
    .filter((message) => !message.content.startsWith(pageMark) && !fileIn(message))
    .map(textOf)
    .join(' ')

const filesIn = (messages: readonly ModelMessage[]) => matter(messages).flatMap((message) => fileIn(message) ?? [])

/** What the person has sent for the matter at hand. */
function matter(messages: readonly ModelMessage[]): ModelMessage[] {
  // Compares the raw content, because normalizing would change the full-width colon in `asking`.
  // If no reply has settled anything, the index is -1 and the slice begins at 0.
  const last = messages.findLastIndex(({ role, content }) => role === 'assistant' && !content.includes(asking))
  return messages.slice(last + 1).filter(({ role }) => role === 'user')
}

/**
 * Both facts are read from the wording of the system message, so these patterns have to follow
 * when that wording changes.
 */
function companyIn([system]: readonly ModelMessage[]) {
  const text = system?.content ?? ''
  return { company: /为“(.*?)”工作/.exec(text)?.[1] ?? '', isGeneralTaxpayer: text.includes('一般纳税人') }
}

/**
 * 快递 gives 5601 and 差旅 gives 5602, which is also the answer where nothing fits.
 */
const expenseFor = (text: string): string =>
  bookings.find(({ pattern, debit }) => debit.startsWith('56') && pattern.test(text))?.debit ?? '5602'

/**
 * A full date fills groups 1 to 3, a month with a day groups 4 and 5; `dayIn` depends on this
 * numbering.
 */
const day = /(\d{4})[-年/.](\d{1,2})[-月/.](\d{1,2})日?|(\d{1,2})月(\d{1,2})[日号]/g
const pieces = /(\d+)\s*张/g
const figure = String.raw`\d[\d,]*(?:\.\d{1,2})?`
const priced = new RegExp(`[¥￥]\\s*(${figure})|(${figure})\\s*(?:元|块|圆)`, 'g')
/**
 * A number before a unit such as 张 is no amount. The `[\d.]` keeps the pattern from settling for a
 * shorter part: without it "300张" would yield 30.
 */
const bare = new RegExp(`(${figure})(?![\\d.]|\\s*(?:年|月|日|号|张|%|个|台|人))`, 'g')

/** Of several amounts none can be the one: the person has to say. */
function amountIn(text: string): string | undefined {
  // Dates go first, or the figures in "2024-03-05" would count as amounts.
  const plain = text.replace(day, ' ')
  const named = [...plain.matchAll(priced)]
  const found = named.length > 0 ? named : [...plain.matchAll(bare)]
  const [match] = found
  // The matches are counted, so even the same amount named twice is unclear. Commas go, including
  // one caught from the punctuation after the number.
  return found.length === 1 ? (match?.[1] ?? match?.[2])?.replaceAll(',', '') : undefined
}

const isQuery = (text: string) => /多少|余额|查/.test(text)
/**
 * A question about a payment, such as "支付了多少", is no order.
 */
const isOrder = (text: string) => /支付|付款|付了|收到|报销|缴|提现|存入|记账|记一笔|发放/.test(text) && !isQuery(text)

const todayIn = (messages: readonly ModelMessage[]): Day =>
  (/今天是 (\d{4}-\d{2}-\d{2})/.exec(textOf(messages[0]))?.[1] ?? '') as Day

function dayIn(text: string, today: Day): Day | undefined {
  // The last date counts, so a later message can correct an earlier one.
  const found = [...text.matchAll(day)].at(-1)
  if (found) {
    // For "3月5日" the first three groups are undefined and the defaults step in: with today at
    // 2024-06-01 this gives 2024-03-05.
    const [, year = today.slice(0, 4), month = found[4] ?? '', date = found[5] ?? ''] = found
    const named = `${year}-${month.padStart(2, '0')}-${date.padStart(2, '0')}`
    // An impossible date such as 2月30日 gives nothing, even if 今天 is also there, and the person is
    // asked.
    return isDay(named) ? named : undefined
  }
  if (text.includes('前天')) return addDays(today, -2)
  if (text.includes('昨天')) return addDays(today, -1)
  return /今天|今日|当天/.test(text) ? today : undefined
}

/**
 * Zero means that the person said there are none; undefined means that they said nothing about it.
 */
const attachmentsIn = (text: string): number | undefined => {
  const told = [...text.matchAll(pieces)].at(-1)?.[1]
  if (told) return Number(told)
  return /(无|没有|不附|没)附件|没有(发票|单据)/.test(text) ? 0 : undefined
}

function entryFrom(
  request: string,
  { debit, credit }: Booking,
  { today, papers }: { today: Day; papers: number },
  propose: (given: object) => ToolCall | string,
) {
  const entryDate = dayIn(request, today)
  // No files is no statement, so 0 papers becomes undefined and leads to a question, while a
  // spoken 0 stays.
  const attachmentCount = attachmentsIn(request) ?? (papers || undefined)
  const value = amountIn(request)
  // Everything that is missing goes into one reply, so the person can supply it all at once.
  const missing = [
    value === undefined && '一个明确的金额（如“300 元”）',
    entryDate === undefined && '记账日期（如“今天”）',
    attachmentCount === undefined && '附件张数（没有请说“无附件”）',
  ]
  if (missing.some(Boolean)) return `${asking}${missing.filter(Boolean).join('、')}。`
  // 现金 moves the payment from 1002 to 1001. Where 1001 is the debit, as for 提现, it stays, or both
  // lines would name the same account.
  const paidFrom = credit === '1002' && /现金/.test(request) && debit !== '1001' ? '1001' : credit
  return propose({
    entryDate,
    attachmentCount,
    description: descriptionIn(request),
    lines: [
      { accountCode: debit, debitAmount: value, creditAmount: '0' },
      { accountCode: paidFrom, debitAmount: '0', creditAmount: value },
    ],
  })
}

/** The first clause, without what the voucher says in fields of its own. */
function descriptionIn(request: string): string {
  // "今天支付办公费 300 元, 无附件" becomes "支付办公费": the date word and the amount turn into spaces, and the
  // text is split at punctuation or wider gaps.
  const clauses = request
    .replace(day, ' ')
    .replace(priced, ' ')
    .replace(/今天|今日|当天|昨天|前天/g, ' ')
    .split(/[，,。；;\n]+|\s{2,}/)
  return (
    clauses
      .map((clause) => clause.trim())
      .find(Boolean)
      ?.slice(0, 100) ?? '日常收支'
  )
}

function pageIn(messages: readonly ModelMessage[]): string {
  // The latest page counts, as the person may have moved on since an earlier one.
  const page = messages.findLast(({ content }) => content.startsWith(pageMark))?.content
  if (!page) return '没有附带页面内容。请在需要说明的页面上打开助手后再问。'
  // The first line after the mark is the title; of the rest only the second line is shown, up to
  // 300 characters.
  const [title = '', text = ''] = page.slice(pageMark.length).split('\n')
  return `您正在查看“${title}”。页面上的内容：${text.slice(0, 300)}`
}
