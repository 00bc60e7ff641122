/*
 * Turns what was said, typed or sent as files into plans for journal vouchers, and books them
 * after the user confirms. Both tools pass their input to one shared check, which builds drafts,
 * leaves out what is already booked, and returns either a question or complete vouchers with
 * warnings; the question key tells the two apart. The input returned by a preview is the payload
 * that card, reply and apply read later. The draft's id and its entry ids travel along from start
 * to end, because bookings are found by them.
 */
import { eq } from 'drizzle-orm'
import { z } from 'zod'
import { ChosenId } from '#domain/bookkeeping/inputs.ts'
import type { StoredFile } from '#domain/files.ts'
import { Day } from '#domain/inputs.ts'
import { formatAmount, sumOf } from '#domain/money.ts'
import { choosing, forRules, type Lacking, type Proposal, papersOf, tool, type Working } from '../agent/index.ts'
import { bookCurrencyOf } from '../core/companies/book-currency.ts'
import { companyDay } from '../core/companies/company-day.ts'
import type { Db } from '../core/database/database.ts'
import { announce } from '../core/events.ts'
import { openFileOf } from '../core/files/files.ts'
import { newId } from '../core/ids.ts'
import { Refusal, refuse } from '../core/refusal.ts'
import { alreadyBooked, book, bookAll, bookingsOf, holdDraft, notInitialized } from './book-drafts.ts'
import { bookedTwice, invoicesBookedBefore } from './booked-invoices.ts'
import {
  choicesFor,
  type Draft,
  type Heard,
  inWords,
  lackingSlots,
  namesOf,
  PlannedVoucher,
  replyOf,
  Sources,
  slotOrder,
  slotQuestions,
  totalOf,
} from './drafts.ts'
import { vouchersProposed } from './events.ts'
import { checkProgress } from './goal-progress.ts'
import { accountsNamed, lineOf, ProposedLine, Summary } from './proposed-lines.ts'
import { repeatedPayments } from './repeated-payments.ts'
import { voucherAsked, vouchersAsked } from './spoken/asked-vouchers.ts'
import { hear } from './spoken/names.ts'
import { vouchers } from './tables.ts'
import { checkVoucher } from './voucher-content.ts'

/**
 * The pieces that rules have picked out of a sentence. When present, listen makes the voucher's
 * lines from them, unless lines were given as well.
 */
const Said = z.object({
  text: z.string().max(5000),
  amount: z.string().max(50).optional(),
  way: z.enum(['in', 'out']).optional(),
  account: z.string().max(200).optional(),
  bank: z.string().max(5000).optional(),
  owedOn: z.string().max(50).optional(),
  asksTax: z.boolean().optional(),
  tax: z.string().max(50).optional(),
  isAsked: z.boolean().optional(),
})

/** A draft may lack what only the person knows. Then it is asked for, never made up. */
const ProposedVoucher = z.object({
  entryDate: Day.nullish().describe('用户说出的日期；没有说就留空'),
  description: Summary,
  attachmentCount: z
    .number('请填写附件张数')
    .int()
    .min(0)
    .max(10_000)
    .nullish()
    .describe('用户说出的原始凭证张数；没有说就留空'),
  lines: z.array(ProposedLine).max(200).default([]).describe('借贷分录；还不知道金额时留空'),
  attachmentUrls: z
    .array(z.string().max(2000))
    .max(50)
    .nullish()
    .describe('几张凭证分用户发来的文件时，写属于这一张的文件名'),
  source: z.enum(Sources).nullish().describe('依据：一句话、发票或银行回单'),
  said: Said.optional().meta(forRules),
})

const DraftId = z.string().min(1).max(200)
const SessionId = z.string().max(200).nullish()

/** Ours is kept. Some models make one up, and in two conversations the same: the second one's voucher would count as booked. */
const draftNamed = (id: string | null | undefined): string => ChosenId.safeParse(id).data ?? newId()

/**
 * The words of another payment said in between. When it is set, propose ends in a question and
 * makes no plan.
 */
const InterruptedBy = z.string().max(1000).optional().meta(forRules)

const sessionHelp = '补全或修改已有草稿时填它的 draftSessionId，新业务留空'
const EntryIds = z.array(DraftId).min(1).max(200).nullish().describe('补全或修改已有草稿时填它的 id，新业务留空')

/**
 * Used in the schema, its message and the tool's description, so the three can't drift apart.
 */
const mostVouchers = 200

/**
 * The shape in which both tools hand vouchers to propose. Several sourceEntryIds mean that these
 * entries of the draft become one voucher together.
 */
interface Wanted {
  id?: string | null | undefined
  sourceEntryIds?: string[] | null | undefined
  input: z.output<typeof ProposedVoucher>
}

export const proposeVoucher = tool({
  name: 'propose_journal_entry',
  title: '准备凭证方案',
  description:
    '为一笔业务准备记账凭证，或补全、修改以前的草稿。不会写入账簿，用户确认后才保存为草稿凭证。同时有几笔业务时用 propose_journal_entry_batch。',
  permission: ['entries:create', 'entries:edit'],
  isBasic: true,
  risk: 'write',
  plan: 'apply_journal_entry',
  input: ProposedVoucher.extend({
    draftSessionId: SessionId.describe(sessionHelp),
    sourceEntryIds: EntryIds,
    interruptedBy: InterruptedBy,
  }),
  asked: voucherAsked,
  payload: PlannedVoucher.extend({ draft_session_id: z.string() }),
  preview: async (call) => {
    const { draftSessionId, sourceEntryIds, interruptedBy, ...input } = call.input
    const wanted = { vouchers: [{ sourceEntryIds, input }], interruptedBy }
    // A single voucher goes through the same check as a batch of one. With isBatch false, a locked
    // or closed period refuses it instead of giving a warning.
    const proposal = await propose(call, draftNamed(draftSessionId), wanted, false)
    if ('question' in proposal) return proposal
    const { draft, vouchers, ...told } = proposal
    // The first voucher always exists here: when nothing is left open, propose answers with a
    // question instead.
    return { ...told, input: { draft_session_id: draft, ...vouchers[0] } }
  },
  card: async ({ db, input }) => (await inWords(db, [input]))(input),
  reply: ({ draft_session_id: draft, ...voucher }) => replyOf(draft, [voucher]),
  apply: async ({ input: { draft_session_id: draft, ...voucher }, ...working }) => {
    // The draft is held before anything is booked. Two plans for the same entries may be confirmed
    // at the same moment, and only one may become a voucher.
    await holdDraft(working, draft, [voucher])
    const { id: journalId, entry_number: entryNumber } = await book(working, draft, voucher)
    return { status: 'completed', journalId, entryNumber }
  },
})

export const proposeVouchers = tool({
  name: 'propose_journal_entry_batch',
  title: '准备批量凭证方案',
  description: `为几笔业务各准备一张记账凭证，由用户一次确认。修改其中一张时，把草稿中尚未记账的凭证全部重新给出。一次最多 ${mostVouchers} 张。`,
  permission: ['entries:create', 'entries:edit'],
  isBasic: true,
  risk: 'write',
  plan: 'apply_journal_entry_batch',
  input: z.object({
    draftSessionId: SessionId.describe(sessionHelp),
    strategy: z.string().max(50).nullish(),
    interruptedBy: InterruptedBy,
    items: z
      .array(z.object({ id: DraftId.nullish(), sourceEntryIds: EntryIds, input: ProposedVoucher }))
      .min(1, '请至少给出一张凭证')
      .max(mostVouchers, `一次最多 ${mostVouchers} 张凭证，请分批处理`),
  }),
  asked: vouchersAsked,
  payload: z.object({
    draft_session_id: z.string(),
    items: z.array(PlannedVoucher),
    /** Those of the draft that are vouchers already. */
    booked: z.array(z.string()).default([]),
  }),
  preview: async (call) => {
    const { draftSessionId, items, strategy, interruptedBy } = call.input
    const wanted = { vouchers: items, interruptedBy }
    const proposal = await propose(call, draftNamed(draftSessionId), wanted, true)
    if ('question' in proposal) return proposal
    const { draft, vouchers, entryDate, booked, ...told } = proposal
    // The entry_date is the one propose has chosen: the first date whose books aren't open yet, or
    // else the first voucher's date.
    const head = { draft_session_id: draft, strategy: strategy ?? 'separate', entry_date: entryDate }
    return { ...told, input: { ...head, items: vouchers, booked } }
  },
  card: async ({ db, input: { items, booked } }) => {
    // The total covers only what is still to be booked; vouchers that exist already are listed
    // below by number.
    const total = formatAmount(sumOf(items.map(totalOf)), await bookCurrencyOf(db))
    return {
      title: `${items.length} 张凭证，合计 ${total}`,
      fields: [
        { label: '凭证', entries: items.map(await inWords(db, items)) },
        ...(booked.length > 0 ? [{ label: '已记账，不再重复', value: booked.join('、') }] : []),
      ],
    }
  },
  reply: ({ draft_session_id: draft, items }) => replyOf(draft, items),
  // The list of booked numbers is for display and isn't passed on; bookAll gets just the draft and
  // its items.
  apply: ({ input: { draft_session_id: draft, items }, ...working }) => bookAll(working, draft, items),
})

/**
 * A proposal without its input, because the single and the batch tool each build a payload of
 * their own from these parts.
 */
type Checked = Omit<Proposal, 'input'> & {
  draft: string
  vouchers: PlannedVoucher[]
  entryDate: string
  booked: string[]
}

/** Checks every voucher of a draft. Of several, one that can't be booked as things stand doesn't hold up the others. */
async function propose(
  working: Working,
  draft: string,
  { vouchers: wanted, interruptedBy }: { vouchers: readonly Wanted[]; interruptedBy: string | undefined },
  isBatch: boolean,
): Promise<Lacking | Checked> {
  const { db, now, run } = working
  // True only if zero attachments were stated for each voucher. An unanswered count is null and
  // doesn't pass for none.
  const hasNone = wanted.every(({ input }) => input.attachmentCount === 0)
  const papers = run ? await papersOf(db, run, hasNone) : []
  const drafts = await draftsOf(db, wanted, papers, now)
  // Entry ids have to be unique before bookings are looked up, since everything below tells
  // vouchers apart by them.
  checkEntryIds(drafts)
  await checkPapers(working, drafts, papers)
  const booked = await bookingsOf(db, draft)
  // The numbers of the vouchers that a draft's entries have already become; an empty list means it
  // is still open.
  const numbersOf = ({ source_entry_ids: ids }: Draft) => ids.flatMap((id) => booked.get(id) ?? [])
  const open = drafts.filter((one) => numbersOf(one).length === 0)
  // Some of its entries are booked and some aren't. With entries one and two and a voucher for
  // one, the length is 1 of 2, and booking both together would book one twice.
  const isTorn = (one: Draft) => numbersOf(one).length > 0 && numbersOf(one).length < one.source_entry_ids.length
  // A torn draft stops the whole proposal. Otherwise it ends here only if nothing is open: three
  // booked drafts sent again are refused, but with a fourth, new one that one goes on.
  const stuck = drafts.find(isTorn) ?? (open.length === 0 && drafts[0])
  if (stuck) return toldAsBooked(db, numbersOf(stuck)[0])

  const lacking = questionAbout(open)
  // An interruption asks even when nothing is missing, then with no slots and only the choice as
  // its text.
  if (lacking || interruptedBy) {
    const { question, slots } = lacking ?? { question: '', slots: [] }
    const asked = { question, reply: { ...replyOf(draft, open), pending_slots: slots } }
    return interruptedBy ? withChoice(asked, interruptedBy) : asked
  }
  // The cast holds because questionAbout found no slot lacking. A new required field of a planned
  // voucher must therefore also be known to lackingSlots. What was heard isn't part of the
  // payload.
  const vouchers = open.map(({ heard: _, ...voucher }) => voucher as PlannedVoucher)
  await checkProgress(working, vouchers)
  const { warnings, toOpen } = await obstaclesTo(db, vouchers, isBatch, now)
  // Files that were sent but that no voucher lists. With several vouchers nobody has said where
  // they belong, so they are mentioned and not attached by guesswork.
  const unused = papers.filter(({ url }) => !vouchers.some((voucher) => voucher.attachment_urls.includes(url)))
  if (unused.length > 0) warnings.push(`未说明 ${namesOf(unused)} 属于哪张凭证，这些文件不会成为附件`)
  const bookedBefore = await invoicesBookedBefore(working, vouchers)
  warnings.push(
    ...bookedBefore.map(bookedTwice),
    ...(await repeatedPayments(
      working,
      draft,
      vouchers,
      bookedBefore.flatMap((one) => one.vouchers),
    )),
  )
  const { userId, member } = working
  // Comes after the last warning has been added, so that the remarks passed on are the same as
  // those returned below.
  await announce(db, vouchersProposed, { workspaceId: member.workspaceId, userId, vouchers, remarks: warnings })
  // The subjects name each entry, so entries one and two of draft D give "draft D one" and "draft
  // D two". Booked numbers go through a Set, as entries merged into one voucher share its number.
  return {
    draft,
    vouchers: vouchers.map((voucher) => ({
      ...voucher,
      booked_before: bookedBefore.flatMap(({ vouchers: numbers }) => numbers),
    })),
    // The year that is offered for opening is read from here.
    entryDate: toOpen ?? vouchers[0]?.entry_date ?? '',
    warnings,
    subjects: vouchers.flatMap(({ source_entry_ids: ids }) => ids.map((id) => `draft ${draft} ${id}`)),
    booked: [...new Set(drafts.flatMap(numbersOf))],
  }
}

/** Somebody has turned to another payment: either may be gone on with, and nothing that was typed is lost. */
const withChoice = ({ question, reply }: Lacking, interruptedBy: string): Lacking => ({
  question: [
    `上一张凭证还没有完成，您又说了“${interruptedBy}”。继续时两张一起处理，切换时只处理“${interruptedBy}”。${choosing}`,
    question,
  ]
    .filter(Boolean)
    .join('\n\n'),
  reply: {
    ...reply,
    workflow_action: 'clarify',
    pending_switch: { intent: 'data_operations', confidence: 1 },
  },
})

/** Shown beside the answer too: a model might keep to itself that nothing is booked twice. */
async function toldAsBooked(db: Db, number = ''): Promise<Lacking> {
  const question = alreadyBooked(number).message
  const [voucher] = await db.select({ id: vouchers.id }).from(vouchers).where(eq(vouchers.entryNumber, number))
  // Without a voucher of that number there is nothing to link to, and the sentence stands alone.
  if (!voucher) return { question, reply: {} }
  const href = `/journal-entries?${new URLSearchParams({ id: voucher.id })}`
  const card = { kind: 'query_result' as const, id: voucher.id, title: '没有重复记账', summary: question, href }
  return { question, reply: { result_cards: [card] } }
}

/** An entry becomes one voucher: the second one would be refused once the plan is confirmed. */
function checkEntryIds(drafts: readonly Draft[]): void {
  const seen = new Set<string>()
  const ids = drafts.flatMap(({ source_entry_ids: entryIds }) => entryIds)
  // The left side is read before add runs, so equal sizes mean that the id was there already. For
  // a, b, a the pairs are 0 and 1, 1 and 2, 2 and 2, and the last a is found.
  const repeated = ids.find((id) => seen.size === seen.add(id).size)
  if (repeated === undefined) return
  throw refuse(422, 'DRAFT_ENTRY_REPEATED', `草稿 ${repeated} 出现在两张凭证里，请给每张凭证自己的 id，或合并为一张`)
}

async function checkPapers({ db, userId, member }: Working, drafts: readonly Draft[], papers: readonly StoredFile[]) {
  const known = new Set(papers.map(({ url }) => url))
  for (const url of new Set(drafts.flatMap(({ attachment_urls: urls }) => urls))) {
    // Files of this run are known already. Any other must be one that this user can open. A file
    // name that matched nothing in draftsOf also ends up here and is refused under that name.
    if (known.has(url) || (await openFileOf(db, { user: { id: userId }, member }, url))) continue
    throw refuse(422, 'ATTACHMENT_NOT_FOUND', `没有找到附件“${url}”，请重新上传，或改用已发来的文件名`)
  }
}

/** Asks once for all that is missing, and says whose it is where others are complete. */
function questionAbout(drafts: readonly Draft[]): { question: string; slots: string[] } | undefined {
  const incomplete = drafts.filter((one) => lackingSlots(one).length > 0)
  const quoted = (words: readonly string[]) => [...new Set(words)].map((word) => `“${word}”`).join('、')
  // Words that weren't understood are quoted once each, even if several drafts contain them.
  const strange = quoted(drafts.flatMap(({ heard }) => heard?.unread ?? []))
  const mixed = quoted(drafts.flatMap(({ heard }) => heard?.mixed ?? []))
  const unread = [
    strange && `没有看懂${strange}。\n\n`,
    mixed && `${mixed}只有一个金额。如果是几笔业务，请分别写明金额，例如“房租 3000 元，水电费 500 元”。\n\n`,
  ]
    .filter(Boolean)
    .join('')
  // Complete drafts are still held back if some words weren't understood. The person is asked to
  // check them, and no slot is named as missing.
  if (incomplete.length === 0) return unread ? { question: unread + toCheck, slots: [] } : undefined
  const names = new Set(incomplete.flatMap(lackingSlots))
  // The order comes from slotOrder, not from the draft that happened to lack something first.
  const slots = slotOrder.filter((slot) => names.has(slot))
  const whose = incomplete.map(({ description }) => description ?? '未命名业务').join('、')
  // With one of three drafts incomplete its description is named. When all are incomplete the
  // names would add nothing.
  const named = incomplete.length < drafts.length ? `（${whose}）` : ''
  const asked = slots.map((slot) => {
    const choices = new Set(incomplete.flatMap((one) => choicesFor(one, slot)))
    // One number wouldn't say which voucher it belongs to, so the question shows how to answer for
    // each.
    if (slot === 'attachment_count' && incomplete.length > 1)
      return '每张凭证的原始凭证张数（如“各 1 张”，没有请说“无附件”）'
    // With no candidates to offer, the question says that a code or a name will do.
    const isFree = slot === 'account' && choices.size === 0
    return slotQuestions[slot] + (isFree ? '（编码或名称）' : choices.size > 0 ? `（${[...choices].join('、')}）` : '')
  })
  return { question: `${unread}请补充${named}：${asked.join('、')}。`, slots }
}

const toCheck = '请核对下面的凭证草稿：没有问题时点击或回复“重新校验”，有出入时请补充说明。'

/** What stands in the way but can still be settled is told beside the plan; anything else refuses it. */
async function obstaclesTo(db: Db, vouchers: readonly PlannedVoucher[], isBatch: boolean, now: Date) {
  const warnings: string[] = []
  // The date of the first voucher whose books aren't open yet. Later ones don't replace it.
  let toOpen: string | undefined
  for (const [place, voucher] of vouchers.entries()) {
    const title = isBatch ? `凭证 ${place + 1}：` : ''
    try {
      await checkVoucher(db, { ...voucher, date: voucher.entry_date }, now)
    } catch (error) {
      // Only refusals are about the voucher. A failure of the database, for instance, must not
      // turn into a warning.
      if (!(error instanceof Refusal)) throw error
      const { code, message } = error.body
      // Books that aren't open yet only give a warning, for a single voucher too, because they can
      // be opened before confirming. Other period problems are passed over in a batch alone, and
      // anything else refuses the whole proposal, with the voucher's place in front of the
      // message.
      if (code === notInitialized) toOpen ??= voucher.entry_date
      else if (!isBatch || !periodProblems.has(code)) throw refuse(error.status, code, title + message)
      warnings.push(title + message)
    }
  }
  return { warnings, toOpen }
}

/**
 * Refusals that depend on the date. In a batch the voucher concerned may fail on confirming while
 * the others are booked.
 */
const periodProblems = new Set([
  'JOURNAL_ENTRY_PERIOD_LOCKED',
  'JOURNAL_ENTRY_PERIOD_CLOSED',
  'JOURNAL_ENTRY_BEFORE_OPENING',
])

type Listened = Wanted & { heard?: Heard }

/** Makes lines of what rules have heard, with the names that the books know. */
async function listen(db: Db, one: Wanted, today: string): Promise<Listened> {
  const { said, lines } = one.input
  if (!said) return one
  const { lines: made, ...heard } = await hear(db, said, today)
  // Lines that were given win over those made from the words. Nothing counts as open then, but the
  // unread words are still reported.
  if (lines.length > 0) return { ...one, heard: { ...heard, said, open: [] } }
  // Lines made by rules pass the same schema as lines from a model, so later steps needn't tell
  // them apart.
  return { ...one, input: { ...one.input, lines: ProposedLine.array().parse(made) }, heard: { ...heard, said } }
}

async function draftsOf(db: Db, asked: readonly Wanted[], papers: readonly StoredFile[], now: Date): Promise<Draft[]> {
  const today = await companyDay(db, now)
  const wanted: Listened[] = []
  // One after the other, which keeps the drafts in the order asked; warnings count vouchers by
  // their place.
  for (const one of asked) wanted.push(await listen(db, one, today))
  // The accounts of all vouchers are looked up together, once, after listening has added its
  // lines.
  const known = await accountsNamed(
    db,
    wanted.flatMap(({ input }) => input.lines),
  )
  return wanted.map(({ id, sourceEntryIds, input, heard }) => {
    // A file is given by its name and kept by its url. A name that fits none of the papers stays
    // as it is, for checkPapers to judge.
    const named = input.attachmentUrls?.map((name) => papers.find((paper) => paper.name === name)?.url ?? name)
    // A lone voucher that names no files gets all that were sent. An empty list is an answer and
    // stays empty; several vouchers get none by default.
    const urls = named ?? (wanted.length === 1 ? papers.map(({ url }) => url) : [])
    // Files can raise the stated count but not lower it: 1 stated with 3 files gives 3, and 5
    // stated gives 5. With neither a count nor files the field is left out below, and so it is
    // asked for.
    const count = Math.max(input.attachmentCount ?? 0, urls.length)
    // A voucher without source entries stands for itself, under its own id or a new one.
    const entryIds = sourceEntryIds ?? [id ?? newId()]
    // Date, description and count are set only when known. An absent key marks what still has to
    // be asked, while a stated 0 attachments is kept as an answer.
    return {
      id: id ?? entryIds[0] ?? '',
      source_entry_ids: entryIds,
      ...(input.entryDate && { entry_date: input.entryDate }),
      ...(input.description && { description: input.description }),
      ...((count > 0 || input.attachmentCount === 0) && { attachment_count: count }),
      attachment_urls: urls,
      source: input.source ?? (urls.length > 0 ? 'ocr_invoice' : 'ai_sentence'),
      lines: input.lines.map((line) => lineOf(line, known, input.description ?? '')),
      ...(heard && { heard }),
    }
  })
}
