import { AccountCodes } from '#domain/bookkeeping/chart-roles.ts'
import { newClaim } from '#domain/expenses/claim.ts'
import { dayIn, type Heard, isQuery, type NotedVoucher, type Said } from '../../agent/index.ts'
import { otherAmountThan, voucherOf } from './invoice-vouchers.ts'
import { type Line, paidBy } from './spoken-accounts.ts'
import {
  isAnswer,
  isConsent,
  isOrder,
  isRevision,
  isSale,
  isUnknownPayment,
  linesWith,
  piecesIn,
  revised,
  saleIn,
  spelledOut,
  unfinished,
  vouchersIn,
} from './spoken-vouchers.ts'
import { unreadIn } from './unread.ts'

interface Drafts<Its extends object = object> {
  draftSessionId?: string
  vouchers: (Omit<NotedVoucher, 'id' | 'lines'> & { id?: string; lines: Its[] })[]
}
type SpokenDrafts = Drafts<Line>

const unknownPayment =
  '没有看懂这是哪一类收支，所以没有准备凭证。请写明已经发生的收付和用途，例如“支付办公费 300 元”，或在“新建凭证”页面填写。'

/** A total alone doesn't tell how much of it is tax. */
const unknownTax =
  '销售收入要和税额分开记账，只有总额还不能准备凭证。请上传这笔销售的电子发票（XML 文件），或在“新建凭证”页面填写。'

const toConfirm = '助手不会替您确认。请核对上面的方案，然后点击“确认记账”；方案已过期或被取代时，请回复“重新生成”。'

/** What one sentence asks to be booked: as one voucher, or as several. */
const askedFor =
  (isMeant: (vouchers: number) => boolean, inputOf: (drafts: Drafts) => object) =>
  (said: Said): Heard | string | undefined => {
    if (newClaim.test(said.matter)) return undefined
    const drafts = said.invoices.length > 0 ? draftFrom(said) : draftsFrom(said)
    if (!drafts || (typeof drafts !== 'string' && !isMeant(drafts.vouchers.length))) return undefined
    if (typeof drafts === 'string' || said.invoices.length > 0 || said.form) {
      said.sentence.takeAllBut([])
      return typeof drafts === 'string' ? drafts : { input: inputOf(drafts) }
    }
    const { figures, days, accounts } = unreadIn(said.sentence.text, said.facts.today)
    said.sentence.takeAllBut([...figures, ...days, ...accounts])
    const vouchers = drafts.vouchers.map((voucher) => ({
      ...voucher,
      ...(figures.length > 0 && { lines: [] }),
      ...(days.length > 0 && { entryDate: undefined }),
    }))
    return { input: inputOf({ ...drafts, vouchers }), isOpen: accounts.length === 0 }
  }

const itemsOf = ({ vouchers }: Drafts) =>
  vouchers.map(({ id, entryNumber: _, ...input }) => ({ ...(id && { sourceEntryIds: [id] }), input }))

export const voucherAsked = askedFor(
  (vouchers) => vouchers === 1,
  (drafts) => {
    const [{ input, ...ids } = { input: {} }] = itemsOf(drafts)
    return { draftSessionId: drafts.draftSessionId, ...ids, ...input }
  },
)
export const vouchersAsked = askedFor(
  (vouchers) => vouchers > 1,
  (drafts) => ({ draftSessionId: drafts.draftSessionId, items: itemsOf(drafts) }),
)

/** No account is called by more. */
const longestName = 40
/** "已交税金" names an account, and tells of no payment. */
const isNewMatter = (said: string): boolean =>
  isRevision(said) ||
  isQuery(said) ||
  isOrder(said.replace(/[已未应预]交/g, '')) ||
  isUnknownPayment(said) ||
  /流水|余额|明细|报表|利润/.test(said)

const isDivided = ({ accountCode, accountName }: Line) => accountCode === AccountCodes.bank && !accountName

/** Gives a voucher the bank account that is known. */
const paidFrom = <Voucher extends { lines: Line[] }>(voucher: Voucher, accountCode: string): Voucher => ({
  ...voucher,
  lines: voucher.lines.map((line) => (isDivided(line) ? { ...line, accountCode } : line)),
})

/** The same for whatever was asked about: each account finds its part in the answer. Cash is none of the bank's. */
const withParts = <Voucher extends { lines: Line[] }>(voucher: Voucher, said: string): Voucher => ({
  ...voucher,
  lines: paidBy(said, voucher.lines).map((line) => ({ ...line, accountName: line.accountName ?? said })),
})

/** "1002.01" names an account there, and no amount. */
const withoutCodes = (said: string, vouchers: readonly { lines: Line[] }[]): string =>
  vouchers
    .flatMap(({ lines }) => lines.map(({ accountCode }) => accountCode.slice(0, 4)))
    .reduce(
      (text, code) => text.replace(new RegExp(`(?<![\\d.])${code}(?:\\.\\d{2})+(?![\\d.]|\\s*[元块])`, 'g'), ' '),
      said,
    )

/** Who has said once from which bank account the money goes isn't asked again in this conversation. */
const usualBank = (drafts: Said['drafts']): string | undefined =>
  drafts
    .flatMap(({ vouchers }) => vouchers.flatMap(({ lines }) => lines))
    .findLast(({ accountCode }) => accountCode.startsWith(`${AccountCodes.bank}.`))?.accountCode

/** What the invoices at hand say, unless they are only asked about. */
function draftFrom({ sentence, invoices, facts, matter: words }: Said): Drafts | string | undefined {
  if (isQuery(sentence.text)) return undefined
  const entry = voucherOf(invoices, { ...facts, words })
  const lacking = typeof entry === 'string' ? entry : otherAmountThan(invoices, words)
  if (typeof entry === 'string' || lacking) return `请补充：${lacking}`
  const { issueDate, ...rest } = entry
  const attachmentCount = piecesIn(words)
  const entryDate = dayIn(words, facts.today) ?? issueDate
  return { vouchers: [{ ...rest, entryDate, ...(attachmentCount !== undefined && { attachmentCount }) }] }
}

/** What a form says of a draft needs no understanding: each fact bears its name. */
function filled(vouchers: readonly NotedVoucher[], form: NonNullable<Said['form']>): NotedVoucher[] {
  const { entry_date: entryDate, description, attachment_count: count, amount } = form
  const parts = [form.payment_method, form.bank_account, form.account].filter(Boolean).join(' ')
  const open = vouchers.filter(({ entryNumber }) => !entryNumber)
  const isOne = open.length === 1
  return open.map((voucher) => {
    const lacksCount = isOne || voucher.attachmentCount === undefined
    const lines = isOne || voucher.lines.length === 0 ? linesWith(voucher, amount) : voucher.lines
    const next = {
      ...voucher,
      ...(entryDate && (isOne || !voucher.entryDate) && { entryDate }),
      ...(description && (isOne || !voucher.description) && { description }),
      ...(count && lacksCount && { attachmentCount: Number(count) }),
      lines: lines.length > 0 || !description ? lines : linesWith({ ...voucher, description }, amount),
    }
    return parts ? withParts(next, parts) : next
  })
}

/** New vouchers, or those of an earlier answer as they stand after what was said now. */
function draftsFrom(heard: Said): Drafts | string | undefined {
  const drafts = draftsSaid(heard)
  const bank = usualBank(heard.drafts)
  if (!drafts || typeof drafts === 'string' || !bank) return drafts
  return { ...drafts, vouchers: drafts.vouchers.map((one) => paidFrom(one, bank)) }
}

/** "更正" and "确认" are said of a filed return too, whatever draft is open. */
const aboutReturn =
  /更正任务|(?:报税|申报|年报|汇算清缴)[^,。;]*更正|更正[^,。;]*(?:报税|申报|年报|汇算清缴)|(?:绑定|确认|空白).{0,6}底稿|底稿.{0,6}(?:绑定|确认)/

function draftsSaid({
  sentence,
  facts: { today, currency, vatRate },
  drafts,
  isAwaited,
  form,
}: Said): SpokenDrafts | string | undefined {
  if (aboutReturn.test(sentence.text)) return undefined
  const draft = drafts.at(-1)
  if (form && draft?.vouchers.some(({ entryNumber }) => !entryNumber)) {
    return { ...draft, vouchers: filled(draft.vouchers, form) }
  }
  const said = spelledOut(sentence.text, draft?.vouchers ?? [])
  const lacksPart = isAwaited && draft?.lacking?.some((slot) => slot === 'bank_account' || slot === 'account')
  if (draft && lacksPart && said.length <= longestName && !isNewMatter(said)) {
    const rest = withoutCodes(said, draft.vouchers)
    const answered = isAnswer(rest, draft.vouchers, today) ? revised(draft.vouchers, rest, today) : draft.vouchers
    return typeof answered === 'string' ? answered : { ...draft, vouchers: answered.map((one) => withParts(one, said)) }
  }
  if (draft && (isRevision(said) || isAnswer(said, draft.vouchers, today))) {
    const vouchers = revised(draft.vouchers, said, today)
    return typeof vouchers === 'string' ? vouchers : { ...draft, vouchers }
  }
  const left = draft && lacksPart ? draft.vouchers : unfinished(draft?.vouchers ?? [])
  const isReady = left.length === 0 && draft?.vouchers.some(({ entryNumber }) => !entryNumber)
  if (isReady && isConsent(said)) return toConfirm
  if (isSale(said)) {
    if (currency !== 'CNY') return unknownPayment
    const sale = vatRate === undefined ? undefined : saleIn(said, today, vatRate)
    return sale ? { vouchers: [sale] } : unknownTax
  }
  if (!isOrder(said)) return isUnknownPayment(said) ? unknownPayment : undefined
  const vouchers = vouchersIn(said, today)
  // Nobody has dropped what was asked about a moment ago.
  return isAwaited && left.length > 0 ? { ...draft, vouchers: [...left, ...vouchers] } : { vouchers }
}
