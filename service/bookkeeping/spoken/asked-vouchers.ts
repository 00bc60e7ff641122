/*
 * Turns a sentence, or the invoices at hand, into the input of a tool that books one voucher or of
 * one that books several. Both go through askedFor, which takes the drafts from draftsAsked and
 * leaves them alone unless their number fits. Where something is lacking, the drafts are a text
 * instead, which is handed back as the reply. Invoices take precedence over a payment told in
 * words.
 */
import { newClaim } from '#domain/expenses/claim.ts'
import { dayIn, type Heard, isQuery, type Said } from '../../agent/index.ts'
import { type Drafts, draftsFrom } from './drafts-said.ts'
import { amountsIn, piecesIn } from './figures.ts'
import { otherAmountThan, voucherOf } from './invoice-vouchers.ts'
import { paymentIn } from './payment.ts'

interface Asked {
  drafts: Drafts | string | undefined
  unread: readonly string[]
  besides: string
}

/** Two tools ask about the same sentence, one after the other. */
const heard = new WeakMap<Said['facts'], Asked>()

/**
 * Remembered by the identity of the facts object, not by the text, so facts must not be reused for
 * another sentence.
 */
function draftsAsked(said: Said): Asked {
  const known = heard.get(said.facts)
  if (known) return known
  const { sentence, facts, form, invoices } = said
  const besides = form ? '' : besidesIn(sentence.text)
  const drafts = invoices.length > 0 ? draftFrom(said) : draftsFrom(said, besides)
  // Drafts made from an invoice have no words of their own and so add nothing unread.
  const open = typeof drafts === 'object' ? drafts.vouchers.flatMap((one) => one.said ?? []) : []
  const unread = open.flatMap(({ text, isAsked }) => (isAsked ? [] : (paymentIn(text, facts.today)?.unread ?? [])))
  const asked = { drafts, unread, besides }
  heard.set(facts, asked)
  return asked
}

/** What one sentence asks to be booked: as one voucher, or as several. */
const askedFor =
  (isMeant: (vouchers: number) => boolean, inputOf: (drafts: Drafts) => object) =>
  (said: Said): Heard | string | undefined => {
    if (newClaim.test(said.matter)) return undefined
    const { drafts, unread, besides } = draftsAsked(said)
    // A text passes whatever the number, as it belongs to no voucher yet. This has to come before
    // takeAllBut, so that a tool whose number doesn't fit takes nothing from the sentence.
    if (!drafts || (typeof drafts !== 'string' && !isMeant(drafts.vouchers.length))) return undefined
    said.sentence.takeAllBut(unread)
    if (typeof drafts === 'string') return drafts
    return { input: inputOf(drafts), isOpen: true, ...(besides && { note: `“${besides}”没有处理，请另外发送。` }) }
  }

/** Another request, which speaks of no payment. */
const besidesIn = (text: string): string =>
  text.match(/(?:顺便|顺带|另外)[^,。;]*/g)?.find((request) => amountsIn(request).length === 0) ?? ''

/**
 * The id of a draft moves out of the input to sourceEntryIds; one that is just being said has
 * none.
 */
const itemsOf = ({ vouchers }: Drafts) =>
  vouchers.map(({ id, entryNumber: _, ...input }) => ({ ...(id && { sourceEntryIds: [id] }), input }))

export const voucherAsked = askedFor(
  (vouchers) => vouchers === 1,
  (drafts) => {
    // Exactly one voucher has been let through, so the default only satisfies the type.
    const [{ input, ...ids } = { input: {} }] = itemsOf(drafts)
    return { draftSessionId: drafts.draftSessionId, interruptedBy: drafts.interruptedBy, ...ids, ...input }
  },
)
export const vouchersAsked = askedFor(
  (vouchers) => vouchers > 1,
  (drafts) => ({
    draftSessionId: drafts.draftSessionId,
    interruptedBy: drafts.interruptedBy,
    items: itemsOf(drafts),
  }),
)

/** What the invoices at hand say, unless they are only asked about. */
function draftFrom({ sentence, invoices, facts, matter: words }: Said): Drafts | string | undefined {
  if (isQuery(sentence.text)) return undefined
  const entry = voucherOf(invoices, { ...facts, words })
  const lacking = typeof entry === 'string' ? entry : otherAmountThan(invoices, words)
  // Either the invoices yield no voucher, or the words name another amount; both end in the same
  // request.
  if (typeof entry === 'string' || lacking) return `请补充：${lacking}`
  const { issueDate, ...rest } = entry
  const attachmentCount = piecesIn(words)
  // A day in the words wins over the date of issue.
  const entryDate = dayIn(words, facts.today) ?? issueDate
  // An unknown count is left out, while a count of 0 is kept as an answer.
  return { vouchers: [{ ...rest, entryDate, ...(attachmentCount !== undefined && { attachmentCount }) }] }
}
